/*
 * Holds the tariff rules without any network or interface code. `toFleetTariff` turns a stored
 * message into plain values, `tariffDraft` turns those into text for the form, and
 * `readTariffDraft` turns the text back into cents or names the problems. Zero means "not set"
 * throughout, so it is shown as an empty field and an empty optional field is read as zero.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { FleetTariff as StoredTariff } from "#sdk/gen/pricing/v1/pricing_pb";
import { formatTariffAmount, parseTariffAmountCents } from "./tariff-amount";

export type TariffSource = "platform" | "custom";

/** A stretch of a route and its price; `endMeters` is 0 when it has no end. */
export type TariffTier = { startMeters: number; endMeters: number; pricePerKmCents: number };

/** What a fleet charges for transports with one vehicle type. */
export type FleetTariff = {
  vehicleTypeId: string;
  baseFareCents: number;
  minFareCents: number;
  currencyCode: string;
  tiers: TariffTier[];
  /**
   * Sent back as the expected version when the tariff is saved or removed.
   */
  version: number;
  updatedAt: string | null;
  pricingSource: TariffSource;
  standardPriceUnavailable: boolean;
};

/**
 * The message carries 64-bit amounts as bigint; as numbers they stay exact up to 2^53 − 1. Any
 * source other than "platform" is taken as the fleet's own, so an unknown value keeps its amounts
 * editable.
 */
export const toFleetTariff = (tariff: StoredTariff): FleetTariff => ({
  vehicleTypeId: tariff.vehicleTypeId,
  baseFareCents: Number(tariff.baseFareCents),
  minFareCents: Number(tariff.minFareCents),
  currencyCode: tariff.currencyCode || "EUR",
  tiers: tariff.tiers.map(({ startMeters, endMeters, pricePerKmCents }) => ({
    startMeters,
    endMeters,
    pricePerKmCents: Number(pricePerKmCents),
  })),
  version: Number(tariff.version),
  updatedAt: tariff.updatedAt ? timestampDate(tariff.updatedAt).toISOString() : null,
  pricingSource: tariff.pricingSource === "platform" ? "platform" : "custom",
  standardPriceUnavailable: tariff.standardPriceUnavailable,
});

/**
 * One amount above zero is enough, be it a fare or any tier.
 */
export const hasPositiveTariffPrice = ({ baseFareCents, minFareCents, tiers }: FleetTariff): boolean =>
  baseFareCents > 0 || minFareCents > 0 || tiers.some(({ pricePerKmCents }) => pricePerKmCents > 0);

/** The fleet has chosen the platform's price for a vehicle type that has none. */
export const isStandardTariffUnpriced = (tariff: FleetTariff | null | undefined): boolean =>
  tariff?.pricingSource === "platform" && (tariff.standardPriceUnavailable || !hasPositiveTariffPrice(tariff));

/** A tariff as it is typed. */
export type TariffDraft = { source: TariffSource; baseFare: string; perKm: string; minFare: string };

/**
 * Without a stored tariff the draft begins with the platform's price where there is one, otherwise
 * with own prices.
 */
export function tariffDraft(tariff: FleetTariff | null | undefined, standardPricingAvailable: boolean): TariffDraft {
  if (!tariff)
    return { source: standardPricingAvailable ? "platform" : "custom", baseFare: "", perKm: "", minFare: "" };
  const isOwn = tariff.pricingSource === "custom";
  // Amounts stored with the platform's price are not copied into the fields, since they are not
  // the fleet's own. The default of 0 covers a tariff without tiers.
  const textOf = (cents = 0) => (isOwn && cents > 0 ? formatTariffAmount(cents) : "");
  return {
    source: tariff.pricingSource,
    baseFare: textOf(tariff.baseFareCents),
    perKm: textOf(tariff.tiers[0]?.pricePerKmCents),
    minFare: textOf(tariff.minFareCents),
  };
}

export type TariffProblem = "invalidPrice" | "minimumNotAboveBase";
/**
 * Holds only the fields with a problem; a missing key means the field is fine.
 */
export type TariffProblems = Partial<Record<"baseFare" | "perKm" | "minFare", TariffProblem>>;
export type TariffPrices = { baseFareCents: number; minFareCents: number; pricePerKmCents: number };

/** The typed prices, or what is wrong with them. */
export function readTariffDraft({ baseFare, perKm, minFare }: TariffDraft): {
  prices: TariffPrices | null;
  problems: TariffProblems;
} {
  // An empty fare means 0, while the parser returns null for empty text. The price per kilometre
  // goes straight to the parser because it is required.
  const optional = (text: string) => (text.trim() === "" ? 0 : parseTariffAmountCents(text));
  const [base, minimum, perKilometre] = [optional(baseFare), optional(minFare), parseTariffAmountCents(perKm)];
  const problems: TariffProblems = {};
  if (base === null) problems.baseFare = "invalidPrice";
  // Catches both null and 0: a price per kilometre has to be above zero.
  if (!perKilometre) problems.perKm = "invalidPrice";
  // A minimum of 0 means there is none and passes. Otherwise it must exceed the base fare: 990
  // against 990 is refused, 1500 against 990 is fine. With an unreadable base the comparison is
  // skipped, so only the base is marked.
  if (minimum === null) problems.minFare = "invalidPrice";
  else if (minimum > 0 && base !== null && minimum <= base) problems.minFare = "minimumNotAboveBase";
  // The null checks repeat what `problems` already says so that TypeScript narrows the three
  // amounts to numbers.
  if (base === null || minimum === null || !perKilometre || problems.minFare) return { prices: null, problems };
  return { prices: { baseFareCents: base, minFareCents: minimum, pricePerKmCents: perKilometre }, problems };
}
