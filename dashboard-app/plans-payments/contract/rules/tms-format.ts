import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { DISPLAY_TIME_ZONE, formatMoney } from "#app/runtime";

/** Where billing months begin and end. */
export const TMS_TIME_ZONE = DISPLAY_TIME_ZONE;

export const formatTmsMoney = (amountCents: number | bigint, currency: string, locale: string): string =>
  formatMoney(amountCents, currency.toUpperCase(), locale);

const toDate = (moment: Date | Timestamp): Date => (moment instanceof Date ? moment : timestampDate(moment));

export const formatTmsDate = (moment: Date | Timestamp, locale: string, style: "long" | "short"): string =>
  new Intl.DateTimeFormat(locale, {
    timeZone: TMS_TIME_ZONE,
    day: "numeric",
    month: style,
    ...(style === "long" && { year: "numeric" }),
  }).format(toDate(moment));

export const formatTmsMonth = (moment: Date | Timestamp, locale: string, style: "long" | "short" = "long"): string =>
  new Intl.DateTimeFormat(locale, { timeZone: TMS_TIME_ZONE, month: style, year: "numeric" }).format(toDate(moment));

/** The last moment before a time that no longer counts, so that a period's end is named by its last day. */
export const tmsDateOf = (end: Timestamp | undefined): Date | undefined =>
  end && new Date(timestampDate(end).getTime() - 1);
