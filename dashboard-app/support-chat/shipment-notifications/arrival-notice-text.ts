/*
 * Writes the arrival message in German or English and tells whether a text fits into one SMS. The
 * preview picks the language, cleans the names and joins sender, sentence and link; the time
 * phrase is worked out in the display time zone against the `now` passed in. If the result is too
 * long, it is written again and again with shorter names, while time and link stay whole.
 */
import { DISPLAY_TIME_ZONE, formatZonedDateKey, formatZonedTime, zonedDateParts } from "#app/runtime";
import type { StopKind } from "./arrival-rule";

const PLATFORM_NAME = "Trovela";

const GSM_CHARACTERS = new Set(
  "@£$¥èéùìòÇ\nØø\rÅåΔ_ΦΓΛΩΠΨΣΘΞÆæßÉ !\"#¤%&'()*+,-./0123456789:;<=>?¡ABCDEFGHIJKLMNOPQRSTUVWXYZÄÖÑÜ§¿abcdefghijklmnopqrstuvwxyzäöñüà",
);
/** These take the place of two. */
const GSM_EXTENSION = new Set("^{}\\[~]|€");
/**
 * A single character outside both GSM sets brings the limit for the whole text down from 160 to
 * 70.
 */
const GSM_LIMIT = 160;
const UNICODE_LIMIT = 70;

/** Whether a text goes out as one text message. */
export function fitsOneMessage(text: string): boolean {
  const characters = [...text];
  const isGsm = characters.every((character) => GSM_CHARACTERS.has(character) || GSM_EXTENSION.has(character));
  // `text.length` counts UTF-16 units, so an emoji outside the basic plane takes two of the 70.
  if (!isGsm) return text.length <= UNICODE_LIMIT;
  // Extension characters are counted a second time: 80 euro signs make exactly 160 and fit, 81
  // make 162 and do not.
  return characters.length + characters.filter((character) => GSM_EXTENSION.has(character)).length <= GSM_LIMIT;
}

/**
 * Sunday comes first because `getUTCDay` returns 0 for it.
 */
const weekdays = {
  de: ["So.", "Mo.", "Di.", "Mi.", "Do.", "Fr.", "Sa."],
  en: ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"],
};
const months = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];

export type ArrivalNoticeText = {
  locale: string;
  now: Date;
  stopKind: StopKind;
  timing: "eta" | "window" | "day";
  etaAt?: Date | undefined;
  windowStart?: Date | undefined;
  windowEnd?: Date | undefined;
  link?: string | undefined;
  senderName?: string | undefined;
  customerName?: string | undefined;
};

type Language = keyof typeof weekdays;

const clockOf = (moment: Date) => formatZonedTime(moment, DISPLAY_TIME_ZONE);

function dayOf(moment: Date, now: Date, language: Language): string {
  const key = (date: Date) => formatZonedDateKey(date, DISPLAY_TIME_ZONE);
  // Compares calendar days in the display zone, not hours: ten minutes across midnight count as 1,
  // and 30 December to 2 January as 3. Past days are negative and get the dated form.
  const inDays = Math.round((Date.parse(key(moment)) - Date.parse(key(now))) / 86_400_000);
  const isGerman = language === "de";
  if (inDays === 0) return isGerman ? "heute" : "today";
  if (inDays === 1) return isGerman ? "morgen" : "tomorrow";
  const { day, month } = zonedDateParts(moment, DISPLAY_TIME_ZONE);
  // The date key is parsed as UTC, so the weekday must be read in UTC too; a local reading could
  // slip to the day before.
  const weekday = weekdays[language][new Date(key(moment)).getUTCDay()];
  return isGerman ? `am ${weekday} ${day}.${month}.` : `on ${weekday} ${day} ${months[month - 1]}`;
}

function timePhrase(notice: ArrivalNoticeText, language: Language): string {
  // The defaults build on each other from left to right, so `etaAt` and `now` must be taken out
  // first. A missing start becomes the expected time or else now, a missing end becomes the start.
  const { timing, etaAt, now, windowStart = etaAt ?? now, windowEnd = windowStart } = notice;
  const isGerman = language === "de";
  if (timing === "eta") {
    const clock = clockOf(etaAt ?? now);
    return isGerman ? `heute gegen ${clock} Uhr` : `today at about ${clock}`;
  }
  const day = dayOf(windowStart, now, language);
  if (timing === "day") return day;
  const [from, until] = [clockOf(windowStart), clockOf(windowEnd)];
  return isGerman ? `${day} zwischen ${from} und ${until} Uhr` : `${day} between ${from} and ${until}`;
}

function sentence(notice: ArrivalNoticeText, language: Language, customer: string): string {
  const time = timePhrase(notice, language);
  if (language === "de") {
    if (notice.stopKind === "pickup") return `Ihre Sendung wird ${time} abgeholt.`;
    const text = `Ihre Lieferung${customer && ` von ${customer}`} kommt ${time}`;
    // A dated phrase such as "am Sa. 2.1." already ends with a full stop, "heute" does not.
    return text.endsWith(".") ? text : `${text}.`;
  }
  if (notice.stopKind === "pickup") return `Your shipment will be picked up ${time}.`;
  return `Your delivery${customer && ` from ${customer}`} arrives ${time}.`;
}

const linkLabels = {
  de: { eta: "Live verfolgen", other: "Sendung verfolgen" },
  en: { eta: "Track live", other: "Track shipment" },
};

/** What the people at a stop read on their phone. Names give way until it is one message. */
export function arrivalNoticePreviewText(notice: ArrivalNoticeText): string {
  const language: Language = notice.locale.startsWith("de") ? "de" : "en";
  // A name that would not fit into a message by itself is dropped, not shortened.
  const named = (name: string | undefined) => (name && fitsOneMessage(name.trim()) ? name.trim() : "");
  let sender = notice.senderName?.trim() === PLATFORM_NAME ? "" : named(notice.senderName);
  let customer = notice.stopKind === "pickup" ? "" : named(notice.customerName);
  const label = linkLabels[language][notice.timing === "eta" ? "eta" : "other"];
  const link = notice.link && ` ${label}: ${notice.link.replace(/^https?:\/\//, "")}`;
  const write = () => `${sender && `${sender}: `}${sentence(notice, language, customer)}${link ?? ""}`;
  // Cuts the longer name by one character per turn, the customer's on a tie, and trims so that no
  // double space is left. It stops once both are empty, even if sentence and link alone are too
  // long.
  while (!fitsOneMessage(write()) && (sender || customer)) {
    if (customer.length >= sender.length) customer = customer.slice(0, -1).trimEnd();
    else sender = sender.slice(0, -1).trimEnd();
  }
  return write();
}
