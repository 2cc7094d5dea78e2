/*
 * Turns a fleet's tariff and a customer's chosen extras into prices in whole cents. The distance
 * fare and the extras are worked out independently, and adding them up is left to the caller.
 * Nothing is stored or changed here.
 */
import { create } from "@bufbuild/protobuf";
import type { OrderExtra, SelectedExtra } from "#sdk/gen/orders/v1/order_pb";
import { OrderExtraSchema } from "#sdk/gen/orders/v1/order_pb";
import { type FleetFareBreakdown, FleetFareBreakdownSchema, type FleetTariff } from "#sdk/gen/pricing/v1/pricing_pb";
import { ExtraType, type VehicleExtra } from "#sdk/gen/vehicles/v1/vehicles_pb";

const LOADING_STEP_MINUTES = 15;

/** What a tariff asks for a distance. Each stretch has its own price; the total never falls below the minimum fare. */
export function fareFor(tariff: FleetTariff, distanceMeters: number): { cents: bigint; breakdown: FleetFareBreakdown } {
  // 25,000 meters, with 200 cents per km up to 10,000 and 150 beyond, give two lines: 2,000 and
  // 2,250. A stretch that the distance does not reach gives no line.
  const distanceLines = tariff.tiers.flatMap(({ startMeters, endMeters, pricePerKmCents }) => {
    // An end of 0 means that the stretch is open.
    const meters = Math.min(distanceMeters, endMeters || Number.POSITIVE_INFINITY) - startMeters;
    if (meters <= 0) return [];
    // Rounds half up for each stretch, so the lines shown add up exactly to the sum. BigInt throws
    // on a fraction, so meters must be whole.
    const amountCents = (BigInt(meters) * pricePerKmCents + 500n) / 1000n;
    return [{ distanceMeters: meters, pricePerKmCents, amountCents }];
  });
  const sum = distanceLines.reduce((total, line) => total + line.amountCents, tariff.baseFareCents);
  const minFareApplied = sum < tariff.minFareCents;
  const breakdown = create(FleetFareBreakdownSchema, {
    baseFareCents: tariff.baseFareCents,
    distanceLines,
    minFareCents: tariff.minFareCents,
    minFareApplied,
  });
  return { cents: minFareApplied ? tariff.minFareCents : sum, breakdown };
}

/** The chosen extras with their prices. What the vehicle type does not offer is left out. */
export function priceExtras(selected: readonly SelectedExtra[], offered: readonly VehicleExtra[]): OrderExtra[] {
  return selected.flatMap(({ extraId, optionId, quantity }) => {
    const extra = offered.find(({ id, slug }) => id === extraId || slug === extraId);
    if (!extra) return [];
    const option = extra.options.find(({ id }) => id === optionId);
    // At least one, even if 0 is asked for. A maximum of 0 means no limit.
    const count = Math.max(1, Math.min(quantity, extra.maxQuantity || quantity));
    // An override of 0 means the usual price, and an unknown option adds nothing.
    const unitPriceCents = (extra.priceOverrideCents || extra.basePriceCents) + (option?.priceDeltaCents ?? 0n);
    return create(OrderExtraSchema, {
      extraId: extra.id,
      name: extra.name,
      optionId: option?.id,
      optionName: option?.name,
      quantity: count,
      loadingMinutesPerUnit: extra.type === ExtraType.LOADING_TIME ? LOADING_STEP_MINUTES : 0,
      unitPriceCents,
      totalPriceCents: unitPriceCents * BigInt(count),
    });
  });
}

export const sumOf = (extras: readonly OrderExtra[]) =>
  extras.reduce((total, extra) => total + extra.totalPriceCents, 0n);
