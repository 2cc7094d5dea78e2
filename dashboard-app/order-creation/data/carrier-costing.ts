/*
 * Wraps the calls for a fleet's cost profiles and chains them into an estimate for one trip. The
 * estimate depends on a fixed order: the profile is chosen first, its currency goes into the route
 * evidence, and the ids of both go into the final cost request. Profiles and estimates come from
 * the costing service, the evidence from the dispatch service. Failed calls and missing answers
 * reject, so a caller never receives a partial result.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { dispatchTransport, paymentsTransport } from "#app/runtime";
import type { LocationSchema } from "#sdk/gen/common/v1/types_pb";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  type ArchiveCarrierCostProfileRequestSchema,
  CarrierCostingService,
  type CarrierCostProfile,
  type CarrierRouteCostEstimate,
  type UpsertCarrierCostProfileRequestSchema,
} from "#sdk/gen/pricing/v1/carrier_costing_pb";

const costing = createClient(CarrierCostingService, paymentsTransport);
const dispatch = createClient(DispatchService, dispatchTransport);

export async function listCarrierCostProfiles(
  organizationId: string,
  signal?: AbortSignal,
): Promise<CarrierCostProfile[]> {
  return (await costing.listCarrierCostProfiles({ organizationId }, { signal })).profiles;
}

export async function upsertCarrierCostProfile(
  request: MessageInitShape<typeof UpsertCarrierCostProfileRequestSchema>,
): Promise<CarrierCostProfile> {
  const { profile } = await costing.upsertCarrierCostProfile(request);
  // Message fields in a protobuf answer are optional, so an answer without the profile is possible
  // by type and is turned into an error.
  if (!profile) throw new Error("Cost profile response is missing.");
  return profile;
}

export async function archiveCarrierCostProfile(
  request: MessageInitShape<typeof ArchiveCarrierCostProfileRequestSchema>,
): Promise<void> {
  await costing.archiveCarrierCostProfile(request);
}

type Place = MessageInitShape<typeof LocationSchema>;

export type CarrierCostInput = {
  organizationId: string;
  fleetVehicleId: string;
  pickup: Place;
  dropoff: Place;
  waypoints?: Place[];
  departureTime?: Date;
  customerRevenueCents: bigint;
  /** The fleet's default profile when left out. */
  costProfileId?: string;
  signal?: AbortSignal;
};

/** What a trip costs the fleet with one of its vehicles, and what remains of the customer's price. */
export async function estimateCarrierCost(input: CarrierCostInput): Promise<CarrierRouteCostEstimate> {
  // `costProfileId` and the revenue are read from `input` later. The signal goes into each of the
  // three requests, so one abort covers the whole chain.
  const { organizationId, fleetVehicleId, pickup, dropoff, waypoints = [], departureTime, signal } = input;
  const profiles = await listCarrierCostProfiles(organizationId, signal);
  // A given id must match exactly: if it is unknown, the default profile doesn't step in and the
  // next line throws. An empty id counts as left out and selects the default.
  const profile = profiles.find(({ id, isDefault }) => (input.costProfileId ? id === input.costProfileId : isDefault));
  if (!profile) throw new Error("No matching carrier cost profile is configured.");

  // Computed with the profile's currency, which is why the profile has to be known before this
  // call.
  const { evidence } = await dispatch.computeCarrierRouteEvidence(
    {
      organizationId,
      fleetVehicleId,
      pickup,
      dropoff,
      waypoints,
      departureTime: departureTime && timestampFromDate(departureTime),
      currencyCode: profile.currencyCode,
    },
    { signal },
  );
  if (!evidence) throw new Error("Route evidence response is missing.");

  // The route isn't sent again. The evidence id refers to it, so the estimate rests on the
  // vehicle, places and departure given above.
  const { estimate } = await costing.estimateCarrierRouteCost(
    {
      organizationId,
      customerRevenueCents: input.customerRevenueCents,
      costProfileId: profile.id,
      routeEvidenceId: evidence.id,
    },
    { signal },
  );
  if (!estimate) throw new Error("Cost estimate response is missing.");
  return estimate;
}
