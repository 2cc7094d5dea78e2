/** Blanks and apostrophes between digits, the currency of a copied amount, marks that only turn the writing. */
const UNREAD = /[\s'’٬\p{Sc}\p{Cf}]/gu;

/** "80,-" is written for an amount without cents. */
const NO_CENTS = /(?<=\d)[.,][-–—]{1,2}$/;

const GROUPED =
  /^(?<minus>-?)(?<whole>[1-9]\d{0,2}(?<group>[.,])\d{3}(?:\k<group>\d{3})*)(?:(?!\k<group>)[.,](?<decimals>\d*))?$/;
const UNGROUPED = /^(?<minus>-?)(?<whole>\d*)(?:[.,](?<decimals>\d*))?$/;

function signOf(type: "group" | "decimal", locale: string): string | undefined {
  const parts = new Intl.NumberFormat(locale, { numberingSystem: "latn" }).formatToParts(10_000.5);
  return parts.find((part) => part.type === type)?.value;
}

/**
 * A number that somebody typed, as machines write it: "1.234,50" and "1,234.50" are "1234.50" in every language, and so
 * are "85,50" and "85.50" the same. What is no number is undefined.
 *
 * Only "1.200" can be read in two ways. It is a thousand where `thousands` says so, or the language that it names: in
 * German it is, in English it is a little more than one.
 */
export function plainNumber(typed: string, thousands: boolean | string): string | undefined {
  const text = typed
    .replace(UNREAD, "")
    .replace(NO_CENTS, "")
    .replace(/[٠-٩]/g, (digit) => String(digit.charCodeAt(0) % 16))
    .replace("٫", ".")
    .replace(/^[−–]/, "-");
  const ungrouped = UNGROUPED.exec(text)?.groups;
  const grouped = GROUPED.exec(text)?.groups;
  const areThousands = typeof thousands === "string" ? grouped?.group === signOf("group", thousands) : thousands;
  const { minus = "", whole = "", decimals = "" } = (areThousands && grouped) || ungrouped || grouped || {};
  if (!whole && !decimals) return undefined;
  return minus + (whole.replace(/[.,]/g, "") || "0") + (decimals && `.${decimals}`);
}

/** A number that is kept as text, with the decimal sign of the language. */
export const localNumber = (kept: string, locale: string): string =>
  kept.replace(/^(-?\d*)[.,](\d+)$/, `$1${signOf("decimal", locale)}$2`);
