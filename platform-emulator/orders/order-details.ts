/*
 * Applies a partial update to an order draft, steered by the field mask of the request. Each path
 * in the mask is handled by one case of a switch that writes straight to the draft, and a path
 * without a case is refused. Goods and vehicle type are checked against each other only after the
 * last path has been applied. Stops are addressed by their position in the order's route.
 */
import { create } from "@bufbuild/protobuf";
import { Code } from "@connectrpc/connect";
import { type Order, OrderCrmContextSchema, type UpdateOrderDetailsRequest } from "#sdk/gen/orders/v1/order_pb";
import { CargoProfileSchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { invalid, refusal } from "../rpc/refusal";
import { CARGO_HOLDS } from "../seed/vehicle-types";
import { fieldsOf } from "../store/fields-of";
import { recommendVehicle } from "../vehicles/vehicle-fit";
import { assertGoodsAddUp } from "./goods-allocations";
import { assertNewTour } from "./internal-order";
import { completeGoods, withStopIds, withWaypointIds } from "./new-order";
import { startProof } from "./proof";

/** Changes what the mask names and nothing else. */
export function applyDetails(backend: Backend, draft: Order, request: UpdateOrderDetailsRequest): void {
  const paths = request.updateMask?.paths ?? [];
  for (const path of paths) applyField(backend, draft, request, path);
  // Waits for the whole mask, since goods and vehicle may change together and the new goods need
  // not fit the old vehicle.
  if (paths.includes("shipment_details") || paths.includes("vehicle_type_id")) assertFits(draft);
}

/** What is known of the goods has to go into the vehicle. */
function assertFits({ vehicleTypeId, shipmentDetails }: Order): void {
  const hold = CARGO_HOLDS.find((known) => known.vehicleTypeId === vehicleTypeId);
  // An unknown vehicle type or an order without goods lines passes unchecked.
  if (!hold || !shipmentDetails?.lines.length) return;
  // Quantities come in thousandths and are rounded up to whole pieces: 2500 becomes 2.5 and counts
  // as 3.
  const items = shipmentDetails.lines.map(({ sizePreset, unitWeightGrams, dimensions, quantityMilli }) => ({
    sizePreset,
    unitWeightGrams,
    dimensions,
    quantity: Math.ceil(Number(quantityMilli) / 1000),
  }));
  const profile = create(CargoProfileSchema, { items, weightsOptional: true });
  // With a single hold to choose from, an empty recommendation means that this vehicle cannot take
  // the goods.
  if (recommendVehicle([hold], profile).vehicleTypeId) return;
  throw refusal(Code.InvalidArgument, "SHIPMENT_VEHICLE_FIT", "the goods do not fit the vehicle");
}

function applyField(backend: Backend, draft: Order, request: UpdateOrderDetailsRequest, path: string): void {
  switch (path) {
    case "notes":
      draft.notes = request.notes;
      return;
    case "internal_reference":
      draft.internalReference = request.internalReference;
      return;
    case "contact":
      draft.contact = request.contact;
      return;
    case "booker_contact":
      draft.bookerContact = request.bookerContact;
      return;
    case "waypoint_details":
      draft.waypointDetails = withWaypointIds(request.waypointDetails, (index) => waypointAt(draft, index));
      return;
    case "shipment_details":
      // One completed stop is enough to lock the goods; an order without route progress can still
      // change them.
      if (backend.store.routeProgress.get(draft.id)?.lastCompletedWaypoint) {
        throw refusal(Code.FailedPrecondition, "INTERNAL_ORDER_CARGO_LOCKED", "the goods are already on board");
      }
      draft.shipmentDetails = completeGoods(backend.store, request.shipmentDetails, draft.id);
      // Needs the new goods on the draft already, as it compares them with the allocations made
      // earlier.
      assertGoodsAddUp(draft, draft.goodsAllocations);
      return;
    case "vehicle_type_id":
      draft.vehicleTypeId = request.vehicleTypeId;
      return;
    case "proof_of_delivery_policy":
      startProof(backend, draft, request.proofOfDeliveryPolicy);
      return;
    case "crm_context": {
      // Stop contexts have a path of their own, so the existing ones outlast this change, unless
      // the request has no context: that clears everything.
      const stopContexts = draft.crmContext?.stopContexts ?? [];
      const { crmContext } = request;
      draft.crmContext = crmContext && create(OrderCrmContextSchema, { ...fieldsOf(crmContext), stopContexts });
      return;
    }
    case "crm_context.stop_contexts":
      draft.crmContext ??= create(OrderCrmContextSchema);
      draft.crmContext.stopContexts = withStopIds(request.crmContext?.stopContexts ?? [], (index) =>
        waypointAt(draft, index),
      );
      return;
    case "external_tms_reference":
      assertNewTour(backend, draft.organizationId, request, draft.id);
      // A reference without a tour number removes the stored one.
      draft.externalTmsReference = request.externalTmsReference?.tourNumber ? request.externalTmsReference : undefined;
      return;
    default:
      throw invalid(`${path} cannot be changed`);
  }
}

function waypointAt(order: Order, index: number) {
  // Positions count from 0: with two stops, 0 and 1 are found and 2 is refused.
  const waypoint = order.routeWaypoints[index];
  if (!waypoint) throw invalid(`there is no stop ${index}`);
  return waypoint;
}
