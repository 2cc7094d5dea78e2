import { Code, ConnectError } from "@connectrpc/connect";
import type { ExtraLine } from "#app/orders";
import { byReason, platformNow } from "#app/runtime";
import type { CreateInternalOrderRequest } from "#sdk/gen/orders/v1/order_pb";
import type { FleetFareBreakdown } from "./fleet-fare";

/** How a fleet prices its own orders: by its tariff, by an agreed price, or not at all. */
export const INTERNAL_PRICING_MODES = ["fleet_tariff", "manual", "none"] as const;
export type InternalPricingMode = (typeof INTERNAL_PRICING_MODES)[number];

type QuotedPlace = { address: string; latitude: number; longitude: number };

/** What the price of a fleet's own order hangs on. */
export type InternalQuoteInput = {
  vehicleTypeId: string;
  pickup: QuotedPlace;
  stops: readonly QuotedPlace[];
  dropoff: QuotedPlace;
  extras: readonly { extraId: string; optionId?: string; quantity?: number }[];
};

/** A price by the fleet's tariff, which holds until it runs out or the order changes. */
export type InternalQuote = {
  quoteId: string;
  inputFingerprint: string;
  amountCents: number;
  fareCents: number;
  extrasTotalCents: number;
  currency: string;
  distanceMeters: number;
  durationSeconds: number;
  validUntil: string;
  fareBreakdown: FleetFareBreakdown | null;
  extras: ExtraLine[];
};

/** A text that is the same for the same order, in whatever order its extras were chosen. */
export function internalQuoteFingerprint(organizationId: string, input: InternalQuoteInput): string {
  const places = [input.pickup, ...input.stops, input.dropoff].map(({ latitude, longitude }) => [latitude, longitude]);
  const extras = input.extras
    .map(({ extraId, optionId, quantity }) => JSON.stringify([extraId, optionId ?? "", quantity || 1]))
    .sort((a, b) => a.localeCompare(b))
    .map((extra) => JSON.parse(extra));
  return JSON.stringify([organizationId, input.vehicleTypeId, places, extras]);
}

export function isInternalQuoteValid(
  quote: InternalQuote | null | undefined,
  fingerprint: string | null | undefined,
  now = platformNow(),
): quote is InternalQuote {
  return Boolean(
    quote?.quoteId && fingerprint && quote.inputFingerprint === fingerprint && Date.parse(quote.validUntil) > now,
  );
}

export type InternalPricingInput = {
  /** The fleet enters prices with its orders. */
  visible: boolean;
  mode: InternalPricingMode;
  quote: InternalQuote | null | undefined;
  inputFingerprint: string | null;
  manualPrice: number | "";
  /** The order for which the price was typed. */
  manualPriceFingerprint: string | null | undefined;
  now?: number;
};

export type InternalPricingState = {
  mode: InternalPricingMode;
  quote: InternalQuote | null;
  price: number | "";
  /** The order has changed since the price was typed. */
  manualPriceNeedsReview: boolean;
  ready: boolean;
};

export function resolveInternalPricingState(input: InternalPricingInput): InternalPricingState {
  const { inputFingerprint, manualPrice, manualPriceFingerprint } = input;
  const mode = input.visible ? input.mode : "none";
  const quote = isInternalQuoteValid(input.quote, inputFingerprint, input.now) ? input.quote : null;
  const manualPriceNeedsReview =
    mode === "manual" &&
    manualPrice !== "" &&
    Boolean(manualPriceFingerprint) &&
    manualPriceFingerprint !== inputFingerprint;
  const state = { mode, quote, manualPriceNeedsReview };
  if (mode === "none") return { ...state, price: "", ready: true };
  if (mode === "fleet_tariff") return { ...state, price: quote ? quote.amountCents / 100 : "", ready: quote !== null };
  const isPrice = manualPrice !== "" && manualPrice >= 0 && Number.isSafeInteger(Math.round(manualPrice * 100));
  return { ...state, price: manualPrice, ready: isPrice && !manualPriceNeedsReview };
}

/** Whether the fleet can price by tariff; unknown until it is loaded. */
export function hasFleetTariffs({
  moduleEnabled,
  tariffCount,
}: {
  moduleEnabled: boolean | undefined;
  tariffCount: number | undefined;
}): boolean | undefined {
  if (!moduleEnabled) return moduleEnabled;
  return tariffCount === undefined ? undefined : tariffCount > 0;
}

export function effectiveInternalPricingMode(
  mode: InternalPricingMode,
  hasTariffs: boolean | undefined,
): InternalPricingMode {
  return mode === "fleet_tariff" && hasTariffs === false ? "manual" : mode;
}

export type InternalQuoteStatus = "incomplete" | "loading" | "missing" | "error" | "ready" | "expired";

export function internalQuoteStatus(query: {
  hasInput: boolean;
  isFetching: boolean;
  error: unknown;
  quote: InternalQuote | null | undefined;
  inputFingerprint: string | null;
  now?: number;
}): InternalQuoteStatus {
  const { error, quote, inputFingerprint } = query;
  if (!query.hasInput) return "incomplete";
  if (query.isFetching || (!error && quote?.inputFingerprint !== inputFingerprint)) return "loading";
  if (error) {
    const { code } = ConnectError.from(error);
    return code === Code.NotFound || code === Code.PermissionDenied ? "missing" : "error";
  }
  return isInternalQuoteValid(quote, inputFingerprint, query.now) ? "ready" : "expired";
}

/** Why an order cannot go out at its price, as a text of the order form. */
export function internalPriceProblem(
  { ready, mode, price, manualPriceNeedsReview, status }: InternalPricingState & { status: InternalQuoteStatus },
  driverCollectsCash: boolean,
) {
  const isNothingToCollect = driverCollectsCash && mode === "manual" && price === 0;
  if (ready && !isNothingToCollect) return undefined;
  if (manualPriceNeedsReview) return "internalAssignment.priceNeedsReview" as const;
  const isByTariff = mode === "fleet_tariff" && status !== "ready";
  return isByTariff ? (`internalPricing.${status}` as const) : ("internalAssignment.priceMissing" as const);
}

export class InternalOrderPricingError extends Error {
  override readonly name = "InternalOrderPricingError";
  constructor(readonly code: "invalid_manual_price" | "stale_quote") {
    super(code);
  }
}

/** The price that a fleet's own order is created with. */
export function buildInternalPricing({
  mode,
  manualAmountCents,
  quote,
  inputFingerprint,
  now,
}: {
  mode: InternalPricingMode;
  manualAmountCents?: number;
  quote?: InternalQuote | null;
  inputFingerprint?: string | null;
  now?: number;
}): CreateInternalOrderRequest["pricing"] {
  if (mode === "none") return { case: "noPrice", value: true };
  if (mode === "manual") {
    if (manualAmountCents === undefined || !Number.isSafeInteger(manualAmountCents) || manualAmountCents < 0) {
      throw new InternalOrderPricingError("invalid_manual_price");
    }
    return { case: "agreedPriceCents", value: BigInt(manualAmountCents) };
  }
  if (!isInternalQuoteValid(quote, inputFingerprint, now)) throw new InternalOrderPricingError("stale_quote");
  return { case: "fleetQuoteId", value: quote.quoteId };
}

export const internalQuoteErrorKind = (error: unknown) =>
  byReason(error, {
    FLEET_QUOTE_REQUIRED: "required",
    FLEET_QUOTE_REJECTED: "rejected",
    FLEET_QUOTE_NOT_FOUND: "not_found",
    FLEET_QUOTE_ALREADY_USED: "already_used",
  }) ?? null;

export const isInternalQuoteError = (error: unknown): boolean => internalQuoteErrorKind(error) !== null;

/** For prices that somebody may set only up to a limit. @public */
export const isAmountWithinLimit = (limit: number, amount: number): boolean => amount > 0 && amount <= limit;
