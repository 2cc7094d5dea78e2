import { formatMoney } from "#app/runtime";
import type { OrderLoadingTime, WaitingTerms } from "#sdk/gen/orders/v1/order_pb";

/** An extra that is booked in minutes of the driver's help. */
type LoadingExtra = { loadingMinutesPerUnit?: number; minimumQuantity?: number; maxQuantity?: number };

const MAX_LOADING_QUANTITY = 99;

export const hasLoadingMinutes = ({ loadingMinutesPerUnit = 0 }: LoadingExtra): boolean =>
  Number.isInteger(loadingMinutesPerUnit) && loadingMinutesPerUnit > 0;

export function loadingQuantityBounds(extra: LoadingExtra): { minimum: number; maximum: number } {
  const minimum = Math.max(1, extra.minimumQuantity ?? 1);
  const limit = extra.maxQuantity ?? 0;
  return { minimum, maximum: limit > 0 ? Math.min(limit, MAX_LOADING_QUANTITY) : MAX_LOADING_QUANTITY };
}

/** The nearest amount that can be booked. For fields in which customers enter how much help they need. @public */
export function clampLoadingQuantity<Quantity extends number | undefined>(
  extra: LoadingExtra,
  quantity: Quantity,
): Quantity | number {
  if (!hasLoadingMinutes(extra)) return quantity;
  const { minimum, maximum } = loadingQuantityBounds(extra);
  const whole = Number.isFinite(quantity) ? Math.trunc(Number(quantity)) : minimum;
  return Math.min(Math.max(whole, minimum), maximum);
}

/** A text of the `loadingTime` catalog with its values. */
export type LoadingTimeNotice =
  | { key: "waitingPaidCapped"; values: { minutes: number; price: string; block: number; max: string } }
  | { key: "waitingPaid"; values: { minutes: number; price: string; block: number } }
  | { key: "waitingIncluded"; values: { minutes: number } }
  | { key: "waitingNotIncluded" }
  | { key: "loadingPaid"; values: { price: string; block: number } };

type Terms = Omit<WaitingTerms, "$typeName" | "$unknown">;

/** What waiting at a stop costs. */
export function waitingFeeNotice(
  { freeMinutes, terms }: { freeMinutes?: number; terms?: Terms },
  locale: string,
): LoadingTimeNotice | undefined {
  if (terms && terms.blockMinutes > 0 && terms.blockPriceCents > 0n) {
    const price = formatMoney(terms.blockPriceCents, terms.currency || undefined, locale);
    const values = { minutes: terms.freeMinutes, price, block: terms.blockMinutes };
    if (!terms.maxFeeCents || terms.maxFeeCents < 0n) return { key: "waitingPaid", values };
    const max = formatMoney(terms.maxFeeCents, terms.currency || undefined, locale);
    return { key: "waitingPaidCapped", values: { ...values, max } };
  }
  if (freeMinutes === undefined || freeMinutes < 0) return undefined;
  return freeMinutes > 0 ? { key: "waitingIncluded", values: { minutes: freeMinutes } } : { key: "waitingNotIncluded" };
}

/** What loading beyond the booked time costs. */
export function loadingFeeNotice(terms: Terms | undefined, locale: string): LoadingTimeNotice | undefined {
  if (!terms || terms.blockMinutes <= 0 || terms.loadingBlockPriceCents <= 0n) return undefined;
  const price = formatMoney(terms.loadingBlockPriceCents, terms.currency || undefined, locale);
  return { key: "loadingPaid", values: { price, block: terms.blockMinutes } };
}

const chargeKeys = {
  online: "waitingCardCharge",
  balance: "waitingWalletCharge",
  invoice: "waitingInvoiceCharge",
} as const;

/** How extra time is charged, for the ways to pay that settle it afterwards. */
export function waitingChargeKey(paymentMethod: string): (typeof chargeKeys)[keyof typeof chargeKeys] | undefined {
  return Object.hasOwn(chargeKeys, paymentMethod) ? chargeKeys[paymentMethod as keyof typeof chargeKeys] : undefined;
}

/** An answer with the reading of the page's clock when it came, so that it can be counted on between answers. */
export type Received<Answer> = Answer & { receivedAt: number };

export function withReceivedAt<Answer extends object>(
  fetchAnswer: (signal: AbortSignal) => Promise<Answer>,
  readClock: () => number = () => performance.now(),
): (signal: AbortSignal) => Promise<Received<Answer>> {
  return async (signal) => {
    const answer = await fetchAnswer(signal);
    return { ...answer, receivedAt: readClock() };
  };
}

/** What is left of the booked loading time. */
export function remainingLoadingSeconds(
  loading: Pick<OrderLoadingTime, "bookedMinutes" | "elapsedSeconds" | "activeSince">,
  receivedAt: number,
  now: number,
): number {
  const sinceThen = loading.activeSince ? Math.max(0, Math.floor((now - receivedAt) / 1000)) : 0;
  return Math.max(0, loading.bookedMinutes * 60 - Number(loading.elapsedSeconds) - sinceThen);
}
