/*
 * Loads, saves and removes fleet tariffs through the pricing service and defines how they are
 * cached. Answers pass through `toFleetTariff`, so callers see plain numbers, while amounts and
 * versions turn into bigint on the way out. Each write carries the version the caller last saw.
 */
import { createClient } from "@connectrpc/connect";
import { queryOptions } from "@tanstack/react-query";
import { paymentsTransport, QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import { FleetPricingService } from "#sdk/gen/pricing/v1/pricing_pb";
import { type FleetTariff, type TariffTier, toFleetTariff } from "../rules/fleet-tariff";

const pricing = createClient(FleetPricingService, paymentsTransport);

/** Begins the key of every query of tariffs. */
export const FLEET_TARIFFS_QUERY_KEY = ["fleet-tariffs"] as const;
/**
 * The organization is part of the key, so switching it never shows another fleet's cached tariffs.
 * Null and undefined share one key.
 */
export const fleetTariffsQueryKey = (organizationId: string | null | undefined) =>
  [...FLEET_TARIFFS_QUERY_KEY, organizationId || null] as const;

export type FleetTariffs = {
  tariffs: FleetTariff[];
  /** Vehicle types for which the platform has a price. */
  standardPricedVehicleTypeIds: string[];
};

export async function loadFleetTariffs(
  organizationId: string | null | undefined,
  signal?: AbortSignal,
): Promise<FleetTariffs> {
  const answer = await pricing.getMyFleetTariffs({ organizationId: organizationId ?? "" }, { signal });
  return {
    tariffs: answer.tariffs.map(toFleetTariff),
    standardPricedVehicleTypeIds: answer.standardPricedVehicleTypeIds,
  };
}

export const fleetTariffsQueryOptions = (organizationId: string | null | undefined) =>
  queryOptions({
    queryKey: fleetTariffsQueryKey(organizationId),
    // Passing the signal on lets the query cancel a request nobody waits for any more.
    queryFn: ({ signal }) => loadFleetTariffs(organizationId, signal),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    retry: false,
    meta: { silent: true },
  });

/** The platform's price, or an own one. */
export type TariffChoice =
  | { pricingSource: "platform" }
  | { pricingSource: "custom"; baseFareCents: number; minFareCents: number; tiers: readonly TariffTier[] };
/**
 * `expectedVersion` is the version the change was based on; the tariff form sends 0 when there was
 * none.
 */
export type SaveFleetTariff = { vehicleTypeId: string; expectedVersion: number } & TariffChoice;

export async function saveFleetTariff(input: SaveFleetTariff): Promise<FleetTariff | undefined> {
  // The platform's price carries no amounts of its own, so zeros and an empty tier list go out
  // with it.
  const own = input.pricingSource === "custom" ? input : { baseFareCents: 0, minFareCents: 0, tiers: [] };
  // `BigInt` throws on fractions, so amounts must be whole cents by now.
  const { tariff } = await pricing.upsertFleetTariff({
    vehicleTypeId: input.vehicleTypeId,
    pricingSource: input.pricingSource,
    baseFareCents: BigInt(own.baseFareCents),
    minFareCents: BigInt(own.minFareCents),
    tiers: own.tiers.map((tier) => ({ ...tier, pricePerKmCents: BigInt(tier.pricePerKmCents) })),
    expectedActiveVersion: BigInt(input.expectedVersion),
  });
  // Undefined when the answer holds no tariff.
  return tariff && toFleetTariff(tariff);
}

export async function removeFleetTariff(vehicleTypeId: string, expectedVersion: number): Promise<void> {
  await pricing.deleteFleetTariff({ vehicleTypeId, expectedActiveVersion: BigInt(expectedVersion) });
}
