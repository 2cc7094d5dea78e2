type DurationUnit = "hour" | "minute";

/** For locales whose unit format the platform does not have. */
const UNIT_WORDS: Record<string, Record<DurationUnit, string>> = {
  de: { hour: "Std.", minute: "Min." },
  en: { hour: "hr", minute: "min" },
};

type Formats = { plain: Intl.NumberFormat; withUnit?: Intl.NumberFormat };
const formats = new Map<string, Formats>();

const digitsOf = (text: string) => text.replace(/\P{Nd}/gu, "");

function formatsFor(locale: string, unit: DurationUnit): Formats {
  const key = `${locale}|${unit}`;
  let found = formats.get(key);
  if (!found) {
    const plain = new Intl.NumberFormat(locale);
    found = { plain, withUnit: unitFormat(locale, unit, plain) };
    formats.set(key, found);
  }
  return found;
}

/** Some platforms write numbers with a unit in other digits than the rest of the page. */
function unitFormat(locale: string, unit: DurationUnit, plain: Intl.NumberFormat): Intl.NumberFormat | undefined {
  try {
    const format = new Intl.NumberFormat(locale, { style: "unit", unit, unitDisplay: "short" });
    return digitsOf(format.format(7)) === digitsOf(plain.format(7)) ? format : undefined;
  } catch {
    return undefined;
  }
}

/** "2 hr", "45 Min." */
export function formatDurationWithUnit(value: number, unit: DurationUnit, locale: string): string {
  const { plain, withUnit } = formatsFor(locale, unit);
  const number = plain.format(value);
  const text = withUnit?.format(value);
  if (text && text !== number) return text;
  const language = locale.split("-")[0]?.toLowerCase() ?? "";
  return `${number} ${(UNIT_WORDS[language] ?? UNIT_WORDS.en)?.[unit] ?? unit}`;
}

export const formatMinutes = (minutes: number, locale: string): string =>
  formatDurationWithUnit(minutes, "minute", locale);

/** How late or early somebody was: "45 min", "2 hr 15 min". */
export function formatLatenessDuration(minutes: number, locale: string): string {
  if (minutes < 60) return formatMinutes(minutes, locale);
  const hours = formatDurationWithUnit(Math.floor(minutes / 60), "hour", locale);
  return minutes % 60 === 0 ? hours : `${hours} ${formatMinutes(minutes % 60, locale)}`;
}

/** A countdown as minutes and seconds; more than an hour stays in minutes. */
export function formatClock(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, "0")}`;
}
