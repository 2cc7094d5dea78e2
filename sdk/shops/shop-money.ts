/** The currencies in which shops can price deliveries. */
export const SHOP_CURRENCIES = ["EUR", "CHF", "PLN", "CZK", "DKK", "SEK"] as const;

export type ShopMoney = { amountCents: number; currency: string };

export const isShopCurrency = (value: unknown): value is string => SHOP_CURRENCIES.some((code) => code === value);

export const isCents = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0;

/** A stored amount; nothing for what is none. */
export function parseShopMoney(value: unknown): ShopMoney | null {
  if (typeof value !== "object" || value === null) return null;
  const { amountCents, currency } = value as Partial<ShopMoney>;
  return isCents(amountCents) && isShopCurrency(currency) ? { amountCents, currency } : null;
}

export type MoneyIssue = "required" | "invalid_format" | "out_of_range" | "must_be_positive";
type MoneyOptions = { required?: boolean; positive?: boolean };

const withPoint = (text: string) => text.trim().replace(",", ".");

/** What a merchant typed as an amount: "12,5" is 1250 cents. */
export function parseMoneyToCents(
  text: string,
  { required = false, positive = false }: MoneyOptions = {},
): { amountCents: number | null; issue: MoneyIssue | null } {
  const refused = (issue: MoneyIssue | null) => ({ amountCents: null, issue });
  const amount = withPoint(text);
  if (amount === "") return refused(required ? "required" : null);
  const [, units, fraction = ""] = /^(\d+)(?:\.(\d{1,2}))?$/.exec(amount) ?? [];
  if (units === undefined) return refused("invalid_format");
  const amountCents = Number(units) * 100 + Number(fraction.padEnd(2, "0"));
  if (!Number.isSafeInteger(amountCents)) return refused("out_of_range");
  return positive && amountCents === 0 ? refused("must_be_positive") : { amountCents, issue: null };
}

/** Cents as an amount field shows them: "12.50". */
export const centsToText = (cents: number): string =>
  `${Math.floor(cents / 100)}.${String(cents % 100).padStart(2, "0")}`;

export type AdjustmentIssue = "adjustment_invalid" | "adjustment_out_of_range";

/** From free to twice the price, in hundredths of a percent. */
export const isAdjustment = (bps: unknown): bps is number =>
  Number.isSafeInteger(bps) && Math.abs(Number(bps)) <= 10_000;

/** What a merchant typed as a percentage; nothing typed means no adjustment. */
export function parseAdjustmentPercent(text: string): { adjustmentBps: number | null; issue: AdjustmentIssue | null } {
  const percent = withPoint(text);
  if (percent === "") return { adjustmentBps: 0, issue: null };
  if (!/^-?\d+(?:\.\d{1,2})?$/.test(percent)) return { adjustmentBps: null, issue: "adjustment_invalid" };
  // "-0" is no adjustment either.
  const adjustmentBps = Math.round(Number(percent) * 100) || 0;
  if (!isAdjustment(adjustmentBps)) return { adjustmentBps: null, issue: "adjustment_out_of_range" };
  return { adjustmentBps, issue: null };
}
