export { useFormatter, useLocale, useTimeZone } from "use-intl";
export * from "./messages";
export * from "./surface";
export * from "./use-translations";
