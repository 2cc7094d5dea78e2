/** An amount as the platform sends it; parts may be missing. */
export type MoneyValue = { amountCents?: bigint | number; currency?: string };

export type MoneyFormatOptions = {
  /** `whole` leaves the decimals out, `auto` only where there are none; otherwise there are always two. */
  digits?: "whole" | "auto";
};

const formatters = new Map<string, Intl.NumberFormat>();

function moneyFormat(locale: string | undefined, currency: string, digits: number): Intl.NumberFormat {
  const key = `${locale ?? ""}|${currency}|${digits}`;
  let formatter = formatters.get(key);
  if (!formatter) {
    formatter = new Intl.NumberFormat(locale, {
      style: "currency",
      currency,
      minimumFractionDigits: digits,
      maximumFractionDigits: digits,
      // Nothing is saved by 0 €.
      signDisplay: "negative",
    });
    formatters.set(key, formatter);
  }
  return formatter;
}

export function moneyToCents(money: MoneyValue | null | undefined): number {
  return Number(money?.amountCents ?? 0);
}

export function formatMoney(
  cents: number | bigint,
  currency = "EUR",
  locale?: string,
  { digits }: MoneyFormatOptions = {},
): string {
  const amount = Number(cents) / 100;
  const isWhole = typeof cents === "bigint" ? cents % 100n === 0n : cents % 100 === 0;
  const decimals = digits === "whole" || (digits === "auto" && isWhole) ? 0 : 2;
  try {
    // Most languages write a hyphen where a minus sign belongs.
    return moneyFormat(locale, currency, decimals).format(amount).replace("-", "−");
  } catch {
    return `${currency} ${amount.toFixed(decimals)}`;
  }
}

/** An amount with a sign before its number, also where the currency stands on the other side of it. */
export function withSign(sign: "+" | "-" | "−", amount: string): string {
  return amount.startsWith("\u200f") ? `\u200f\u200e${sign}${amount.slice(1)}` : sign + amount;
}

export function formatMoneyValue(
  money: MoneyValue | null | undefined,
  locale?: string,
  fallback = "—",
  options?: MoneyFormatOptions,
): string {
  if (!money) return fallback;
  return formatMoney(money.amountCents ?? 0, money.currency?.trim() || "EUR", locale, options);
}
