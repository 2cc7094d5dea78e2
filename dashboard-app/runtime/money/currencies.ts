/**
 * Tells from the platform's Intl data whether a currency is known, how many decimals it has and
 * which symbol stands for it. The supported codes and the decimals found are kept for the life of
 * the module, and this table helps out when Intl yields no symbol.
 */
export const CURRENCY_SYMBOL_FALLBACKS: Readonly<Record<string, string>> = Object.freeze({
  CHF: "CHF",
  EUR: "€",
  GBP: "£",
  USD: "$",
});

const NOT_PART_OF_A_SYMBOL = /[\d\s.,'’\u061C\u200E\u200F]/gu;

/**
 * Undefined until first asked; null once the platform has turned out unable to list its
 * currencies, so that it is not asked again.
 */
let supportedCurrencies: ReadonlySet<string> | null | undefined;
const fractionDigits = new Map<string, number>();

/** Whether the platform knows a currency code; yes for all where it cannot tell. */
export function isSupportedCurrency(code: string): boolean {
  if (supportedCurrencies === undefined) {
    try {
      supportedCurrencies = new Set(Intl.supportedValuesOf("currency"));
    } catch {
      supportedCurrencies = null;
    }
  }
  return supportedCurrencies?.has(code) ?? true;
}

export function currencyFractionDigits(currency: string): number | null {
  const code = currency.trim().toUpperCase();
  // " eur " passes as "EUR", while "€" or an unknown code gives null.
  if (!/^[A-Z]{3}$/.test(code) || !isSupportedCurrency(code)) return null;
  const known = fractionDigits.get(code);
  // Compared with undefined because 0 decimals is a valid answer.
  if (known !== undefined) return known;
  try {
    const digits = new Intl.NumberFormat("en", { style: "currency", currency: code }).resolvedOptions()
      .maximumFractionDigits;
    if (digits === undefined) return null;
    fractionDigits.set(code, digits);
    return digits;
  } catch {
    return null;
  }
}

export function currencySymbol(currency = "EUR", locale?: string): string {
  try {
    const symbol = new Intl.NumberFormat(locale, { style: "currency", currency })
      .formatToParts(0)
      .find((part) => part.type === "currency")?.value;
    if (symbol) return symbol;
    const narrow = new Intl.NumberFormat(locale, { style: "currency", currency, currencyDisplay: "narrowSymbol" });
    // Strips digits, spaces, separators and direction marks from a formatted zero: "0,00 €" leaves
    // "€".
    const rest = narrow.format(0).replace(NOT_PART_OF_A_SYMBOL, "");
    if (rest) return rest;
  } catch {
    // No currency code: the table and the text itself are left.
  }
  // Reached when Intl refuses the code or gives no symbol. A text that the table lacks is returned
  // as it was passed.
  return CURRENCY_SYMBOL_FALLBACKS[currency.toUpperCase()] ?? currency;
}
