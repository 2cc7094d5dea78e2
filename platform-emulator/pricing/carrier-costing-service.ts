/*
 * Estimates what a transport costs a fleet, from a cost profile and a stored route.
 * carrierRouteEvidence has to run first: it measures the way, saves the result under a fresh id
 * and returns that id. estimateCarrierRouteCost later looks it up and combines it with the rates
 * of a profile. Profiles and routes are found only within the caller's organization, and changes
 * to a profile are checked against its version.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import type { ServiceImpl } from "@connectrpc/connect";
import type { ComputeCarrierRouteEvidenceRequest } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type CarrierCostingService, CarrierCostProfileSchema } from "#sdk/gen/pricing/v1/carrier_costing_pb";
import { FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { routeLength } from "../geo/route-length";
import { callerWith } from "../rpc/caller-context";
import { assertCurrent, notFound } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";

const TOLL_CENTS_PER_KM = 8;
const KG_CO2E_PER_KM = 0.31;
/** What most vehicles burn, for those of which nothing is known. */
const USUAL_LITERS_PER_100_KM = 11;

/**
 * What an estimate needs from a measured route. It lies among the store's general values, so
 * whoever reads it has to cast it back to this type.
 */
type Evidence = {
  distanceMeters: number;
  durationSeconds: number;
  isRestricted: boolean;
  /**
   * Zero for a vehicle known to run on electricity alone.
   */
  litersPer100Km: number;
  kwhPer100Km: number;
};

/**
 * With the organization in the key, an id that belongs to another fleet finds nothing.
 */
const evidenceKey = (organizationId: string, id: string) => `route-evidence/${organizationId}/${id}`;

/** Works out the way that one of a fleet's vehicles would drive, for the costs that follow from it. */
export function carrierRouteEvidence(
  { store }: Backend,
  { organizationId }: Caller,
  { fleetVehicleId, pickup, waypoints, dropoff, currencyCode }: ComputeCarrierRouteEvidenceRequest,
) {
  const vehicle = store.fleetVehicles.get(fleetVehicleId);
  // An unknown vehicle and another fleet's vehicle get the same refusal, so the answer does not
  // tell them apart.
  if (vehicle?.organizationId !== organizationId) throw notFound("vehicle");
  const places = [pickup, ...waypoints, dropoff].filter((place) => place !== undefined);
  const { distanceMeters, durationSeconds } = routeLength(places);
  const id = randomUUID();
  // A blocked vehicle is not refused here; the estimate reports it as routeViolated.
  const isRestricted = vehicle.status === FleetVehicleStatus.BLOCKED;
  const { consumptionKwhPer100Km: kwhPer100Km, consumptionLitersPer100Km } = vehicle;
  // Zero counts as not known. With 0 liters and 18 kWh the liters stay 0, with neither known they
  // become 11, and a vehicle with both keeps both.
  const litersPer100Km = consumptionLitersPer100Km || (kwhPer100Km ? 0 : USUAL_LITERS_PER_100_KM);
  const evidence: Evidence = { distanceMeters, durationSeconds, isRestricted, litersPer100Km, kwhPer100Km };
  store.values.set(evidenceKey(organizationId, id), evidence);
  return { id, distanceMeters, durationSeconds, tollCostCents: tollCents(distanceMeters), currencyCode };
}

/**
 * Rounded to whole cents: 12,500 meters are 12.5 km at 8 cents, so 100 cents.
 */
const tollCents = (distanceMeters: number) => BigInt(Math.round((distanceMeters / 1000) * TOLL_CENTS_PER_KM));

/** What transports cost the fleet that drives them. */
export function carrierCostingMethods(backend: Backend): Partial<ServiceImpl<typeof CarrierCostingService>> {
  const { store } = backend;

  function ownProfile(organizationId: string, id: string) {
    const profile = store.costProfiles.list(organizationId).find((known) => known.id === id);
    if (!profile) throw notFound("cost profile");
    return profile;
  }

  return {
    listCarrierCostProfiles: (request, context) => {
      const { organizationId } = callerWith(context, "fleetControl", request.organizationId);
      return { profiles: store.costProfiles.list(organizationId) };
    },

    // Creates a profile when no id is given and changes one otherwise. An id the fleet does not
    // have is refused, not created.
    upsertCarrierCostProfile: ({ expectedVersion = 0n, profile: wanted, ...request }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration", request.organizationId);
      const known = wanted?.id ? ownProfile(organizationId, wanted.id) : undefined;
      if (known) assertCurrent(expectedVersion, known.version, "the cost profile");
      // Id and version stand after the spread, so values sent by the client cannot override them.
      // A new profile gets version 1.
      const profile = create(CarrierCostProfileSchema, {
        ...(wanted && fieldsOf(wanted)),
        id: known?.id ?? randomUUID(),
        version: (known?.version ?? 0n) + 1n,
      });
      // Keeps at most one default per fleet. A profile that loses the mark also gets a new
      // version, so an edit based on the old one is refused.
      for (const other of store.costProfiles.list(organizationId)) {
        if (!profile.isDefault || !other.isDefault || other.id === profile.id) continue;
        const replaced = { ...other, isDefault: false, version: other.version + 1n };
        store.costProfiles.put(other.id, replaced, organizationId);
      }
      return { profile: store.costProfiles.put(profile.id, profile, organizationId) };
    },

    archiveCarrierCostProfile: ({ id, expectedVersion, ...request }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration", request.organizationId);
      assertCurrent(expectedVersion, ownProfile(organizationId, id).version, "the cost profile");
      store.costProfiles.delete(id);
      return {};
    },

    estimateCarrierRouteCost: ({ customerRevenueCents, costProfileId, routeEvidenceId, ...request }, context) => {
      const { organizationId } = callerWith(context, "fleetControl", request.organizationId);
      const profile = ownProfile(organizationId, costProfileId);
      const evidence = store.values.get(evidenceKey(organizationId, routeEvidenceId)) as Evidence | undefined;
      if (!evidence) throw notFound("route evidence");
      const km = evidence.distanceMeters / 1000;
      const tollCostCents = tollCents(evidence.distanceMeters);
      // Cents per 100 km: 11 liters at 170 cents make 1,870. A vehicle that uses both kinds of
      // energy pays for both.
      const energyPer100Km =
        evidence.litersPer100Km * Number(profile.fuelCostPerUnitCents) +
        evidence.kwhPer100Km * Number(profile.electricityCostPerKwhCents);
      // For 100 km at 30 cents plus 18.7 for energy that is 4,870 cents; 1.5 hours at 2,000 add
      // 3,000, together 7,870.
      const driving =
        km * (Number(profile.vehicleCostPerKmCents) + energyPer100Km / 100) +
        (evidence.durationSeconds / 3600) * Number(profile.driverCostPerHourCents);
      // Only the driving part has fractions and is rounded. With 500 fixed and 800 toll the
      // example comes to 9,170.
      const totalCostCents = BigInt(Math.round(driving)) + profile.fixedCostPerOrderCents + tollCostCents;
      // The margin is a share of the price, not a surcharge on the cost. At 2,000 basis points
      // 8,000 remain, and 9,170 * 10,000 / 8,000 gives 11,462, as bigint division drops the rest.
      const margin = BigInt(10_000 - profile.targetMarginBasisPoints);
      return {
        estimate: {
          totalCostCents,
          targetPriceCents: (totalCostCents * 10_000n) / margin,
          projectedProfitCents: customerRevenueCents > 0n ? customerRevenueCents - totalCostCents : undefined,
          currencyCode: profile.currencyCode,
          distanceMeters: evidence.distanceMeters,
          tollCostCents,
          co2eWellToWheelKg: km * KG_CO2E_PER_KM,
          routeViolated: evidence.isRestricted,
        },
      };
    },
  };
}
