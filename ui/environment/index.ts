export { useFormatter, useLocale, useTimeZone, useTranslations } from "use-intl";
export * from "./messages";
export * from "./surface";
