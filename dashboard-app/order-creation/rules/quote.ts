import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import { type DiscountKind, type ExtraLine, exactCents } from "#app/orders";
import { platformNow } from "#app/runtime";
import { QuoteTaxSeller, type QuoteTaxSummary, type WaitingTerms } from "#sdk/gen/orders/v1/order_pb";

/** The price that a user has seen, as the form and the draft keep it. */
export type QuoteSnapshot = {
  quoteId: string;
  /** What was asked; a price for another route or vehicle is none. */
  inputFingerprint: string;
  estimatedPrice?: number;
  estimatedPriceCents: number;
  fareSubtotalCents: number;
  customerFeeCents: number;
  fareTotalCents: number;
  routeFareCents: number;
  extrasTotalCents: number;
  extraLines: ExtraLine[];
  discountTotalCents: number;
  discountKind?: DiscountKind;
  currency: string;
  distanceKm: number;
  durationMin: number;
  waitingFreeMinutes?: number;
  waitingTerms?: WaitingTerms;
  validUntil?: string;
  netPrice?: number;
  taxRateBps?: number;
  cargoInsurance?: { declaredValueCents: number; premiumCents: number; currency: string };
};

type Cents = bigint | number;

/** A quote as the service answers it, or as it was kept. */
export type QuotedPrice = {
  quoteId?: string;
  fareTotalCents?: Cents;
  estimatedPriceCents?: Cents;
  expiresAt?: Pick<Timestamp, "seconds" | "nanos">;
  validUntil?: string;
};

/** What the customer would pay. Without an id it is an estimate, whose zeros mean that nothing is known. */
export function quotedAmountCents(quote: QuotedPrice | null | undefined): number | undefined {
  const fareTotal = exactCents(quote?.fareTotalCents);
  const estimated = exactCents(quote?.estimatedPriceCents);
  return quote?.quoteId?.trim() ? (fareTotal ?? estimated) : fareTotal || estimated || undefined;
}

export function quoteExpiresAtMs(quote: QuotedPrice | null | undefined): number | undefined {
  const { expiresAt, validUntil = "" } = quote ?? {};
  const times = [
    expiresAt && timestampMs({ $typeName: "google.protobuf.Timestamp", ...expiresAt }),
    Date.parse(validUntil),
  ];
  return times.find((time) => time !== undefined && Number.isFinite(time));
}

export function isQuoteExpired(quote: QuotedPrice | null | undefined, now = platformNow()): boolean {
  return (quoteExpiresAtMs(quote) ?? now) <= now;
}

/**
 * Whether an order can be placed at this price. For whoever places an order with a price that he was given before.
 * @public
 */
export function isQuoteUsable(quote: QuotedPrice | null | undefined, now = platformNow()): boolean {
  return Boolean(quote?.quoteId?.trim()) && quotedAmountCents(quote) !== undefined && !isQuoteExpired(quote, now);
}

/** The tax in a price, where the platform itself sells the transport. */
export function quoteTaxBreakdown(summary: QuoteTaxSummary | undefined) {
  if (summary?.seller !== QuoteTaxSeller.PLATFORM) return undefined;
  const netCents = exactCents(summary.netCents);
  const taxCents = exactCents(summary.taxCents);
  const grossCents = exactCents(summary.grossCents);
  if (netCents === undefined || taxCents === undefined || netCents + taxCents !== grossCents) return undefined;
  return { taxRateBps: summary.taxRateBps, netCents, taxCents, grossCents };
}
