/*
 * Decides who carries out an order: a driver of the caller's own fleet, an external driver, or
 * another carrier that is asked first. The functions write straight into the draft they are given
 * and return the happenings that belong to the change; storing both is left to whoever calls them.
 * Requests are checked before the draft is touched, so a refusal leaves it as it was. An offer to
 * a carrier first releases the present assignment through unassign, the same way as an assignment
 * that names nobody.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  AssignmentKind,
  BookingProduct,
  type CarrierEngagement,
  CarrierEngagementSchema,
  CarrierKind,
  MarketplaceClaimStatus,
  type Order,
  type OrderAssignment,
  OrderAssignmentSchema,
  OrderPartyRole,
  OrderPartySchema,
  OrderPartySource,
  OrderTrackingStage,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { notifyAboutOrder } from "../notifications/order-notices";
import { assertNotBlocked } from "../partners/company-blocks";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { storedFile } from "../vehicles/vehicle-files";
import { isVehicleReady } from "../vehicles/vehicle-readiness";
import { askCarrier } from "./carrier-offer";
import { isSameDriver } from "./order-access";
import { byCaller, type Happening } from "./order-changes";
import { customersOf } from "./orderers";
import { sendTransportOrder } from "./transport-order-mail";

/**
 * Puts a driver and a vehicle on an order, or takes them off when the assignment names nobody. Who gets a whole tour hears of
 * that, not of each order.
 */
export function assignTo(
  backend: Backend,
  caller: Caller,
  draft: Order,
  wanted: OrderAssignment,
  isByTour = false,
): Happening[] {
  // Must be read before the assignment is replaced below. It later chooses between ASSIGNED and
  // REASSIGNED and decides whether the reassignment count grows.
  const hadDriver = !!(draft.assignment?.driverUserId || draft.assignment?.externalAssignee);
  const isExternal = wanted.kind === AssignmentKind.EXTERNAL_DRIVER && !!wanted.externalAssignee;
  // The external kind without an assignee does not count as external. With neither a member nor a
  // user id it ends here too, and the driver is taken off.
  if (!isExternal && !wanted.memberId && !wanted.driverUserId) return unassign(caller, draft);
  // An external driver has no account to look up, so driver stays undefined and his name comes
  // from the snapshot in the request.
  const driver = isExternal ? undefined : findDriver(backend, caller, wanted);
  const crmAccountId = wanted.externalAssignee?.crmAccountId;
  assertNotBlocked(backend.store, caller, { crmAccountId });
  const name = driver?.name ?? wanted.snapshotName ?? "";
  const isOwn = driver?.userId === caller.userId;
  const now = timestampFromDate(backend.clock.now());
  // Set when the request names the driver who already has the order. Then this is an edit, and the
  // time of assignment and the acknowledgement are carried over instead of starting anew.
  const staying = isSameDriver(draft.assignment, wanted) ? draft.assignment : undefined;
  // What he gets stays agreed until a call names another amount; 0 takes it away.
  const agreedPrice = wanted.agreedPrice ?? staying?.agreedPrice;

  // Fields after the spread win over what the request brought, so it cannot choose the
  // organization or the assigner. The vehicle is checked while these values are put together: if
  // it is refused, the draft still has its old assignment.
  draft.assignment = create(OrderAssignmentSchema, {
    ...fieldsOf(wanted),
    kind: wanted.kind || AssignmentKind.FLEET_MEMBER,
    organizationId: caller.organizationId,
    memberId: driver?.memberId,
    driverUserId: driver?.userId,
    snapshotName: name,
    assignedBy: caller.userId,
    assignedAt: staying?.assignedAt ?? now,
    agreedPrice: agreedPrice?.amountCents ? agreedPrice : undefined,
    // Who takes an order himself has seen it.
    acknowledgedBy: staying?.acknowledgedBy || (isOwn ? caller.userId : ""),
    acknowledgedAt: staying?.acknowledgedAt ?? (isOwn ? now : undefined),
    // A truck that he already has may need its inspection by now, and still be moved in time.
    vehicleSnapshot:
      staying?.fleetVehicleId === wanted.fleetVehicleId
        ? staying.vehicleSnapshot
        : vehicleSnapshot(backend, caller, wanted.fleetVehicleId),
  });
  // Another price or vehicle for the same driver is no new assignment: status, parties and count
  // stay, nobody is notified and no happening is reported.
  if (staying) return [];
  // With goods on board the order must not fall back to ACCEPTED; the new driver takes over in the
  // middle of the route.
  const isOnBoard = draft.status === OrderStatus.IN_TRANSIT;
  if (!isOnBoard) draft.status = OrderStatus.ACCEPTED;
  draft.trackingStage = isOnBoard ? OrderTrackingStage.EN_ROUTE : OrderTrackingStage.DRIVER_ASSIGNED;
  if (draft.marketplaceClaim) draft.marketplaceClaim.status = MarketplaceClaimStatus.ASSIGNED;
  // Counts direct handovers. An order that was released in between has no driver here, so its next
  // assignment is reported as ASSIGNED and not counted.
  if (hadDriver) draft.reassignmentCount += 1;
  // Parties from the last assignment go and those of this one come; parties from other sources,
  // such as the customer's side, are kept.
  draft.parties = [...draft.parties.filter(({ source }) => source !== OrderPartySource.ASSIGNMENT), ...carriers()];

  // Runs after the draft has its new status and parties, because the notices and the transport
  // order are made from it.
  if (driver && !isOwn && !isByTour) notifyAboutOrder(backend, driver.userId, "order.assigned", draft);
  if (isExternal) sendTransportOrder(backend, draft);
  for (const userId of customersOf(backend, draft)) {
    // A customer who assigns the driver himself needs no notice of it.
    if (userId !== caller.userId) notifyAboutOrder(backend, userId, "order.driver_found", draft, name);
  }
  const kind = hadDriver ? DispatchEventType.REASSIGNED : DispatchEventType.ASSIGNED;
  return [{ kind, actor: byCaller(caller), detail: driver?.userId, carrierName: isExternal ? name : "" }];

  // Can be called above its own place because function declarations are hoisted. An external
  // driver gets no DRIVER_USER party, as he has no user id.
  function carriers() {
    const organization = {
      source: OrderPartySource.ASSIGNMENT,
      organizationId: caller.organizationId,
      organizationName: caller.organizationName,
      organizationType: caller.organizationType,
    };
    const roles = [
      { role: OrderPartyRole.FULFILLMENT_ORG, displayName: caller.organizationName },
      { role: OrderPartyRole.DISPATCHER_USER, userId: caller.userId, displayName: caller.name },
      ...(driver ? [{ role: OrderPartyRole.DRIVER_USER, userId: driver.userId, displayName: name }] : []),
    ];
    return roles.map((party) => create(OrderPartySchema, { ...organization, ...party }));
  }
}

/** Takes the driver off an order. Goods on board are only handed from one driver to another. */
export function unassign(caller: Pick<Caller, "userId" | "name">, draft: Order): Happening[] {
  // Checked before anything is cleared. It therefore also stops assignTo with an empty assignment
  // and offerToCarrier on an assigned order.
  if (draft.status === OrderStatus.IN_TRANSIT) {
    throw refusal(Code.FailedPrecondition, "ORDER_IN_TRANSIT", "the goods are already on board");
  }
  // Kept for the happening, since the next line removes it. It is undefined for an external driver
  // or when nobody was assigned.
  const driver = draft.assignment?.driverUserId;
  draft.assignment = undefined;
  draft.status = OrderStatus.PENDING;
  draft.trackingStage = OrderTrackingStage.UNSPECIFIED;
  draft.parties = draft.parties.filter(({ source }) => source !== OrderPartySource.ASSIGNMENT);
  return [{ kind: DispatchEventType.ASSIGNMENT_RELEASED, actor: byCaller(caller), detail: driver }];
}

/** Who of the fleet shall drive. Refuses whoever has left, and whom its rules block. */
export function findDriver({ accounts, store }: Backend, caller: Caller, { memberId, driverUserId }: OrderAssignment) {
  // Looks only among members of the caller's organization, so an id from another fleet is not
  // found. When both ids are given, memberId decides and driverUserId is ignored.
  const member = accounts.member.find(
    (row) =>
      row.organizationId === caller.organizationId && (memberId ? row.id === memberId : row.userId === driverUserId),
  );
  const user = accounts.user.find((row) => row.id === member?.userId);
  // A membership whose user no longer exists is answered in the same way as an unknown driver.
  if (!member || !user) throw notFound("driver");
  assertNotBlocked(store, caller, { driverId: String(user.id) });
  return { memberId: String(member.id), userId: String(user.id), name: String(user.name) };
}

function vehicleSnapshot(backend: Backend, caller: Caller, vehicleId: string) {
  // An assignment without a vehicle is allowed and simply has no snapshot.
  if (!vehicleId) return undefined;
  const vehicle = backend.store.fleetVehicles.get(vehicleId);
  // An unknown vehicle and one that is not ready get the same refusal.
  if (!vehicle || !isVehicleReady(backend, vehicle, caller.organizationId)) {
    throw refusal(Code.FailedPrecondition, "FLEET_VEHICLE_BOOKING_CONFLICT", "fleet vehicle unavailable");
  }
  const { brandName: brand, modelName: model, licensePlate, photoUrl, color } = vehicle;
  // Masked for whoever is not of this fleet, when he reads the order.
  return { brand, model, maskedPlate: licensePlate, photoUrl: storedFile(photoUrl), color };
}

/** Offers an order to another carrier on the platform. */
export function offerToCarrier(backend: Backend, caller: Caller, draft: Order, offer: CarrierEngagement): Happening[] {
  const { accounts, store } = backend;
  const carrier = accounts.organization.find((row) => row.id === offer.carrierOrganizationId);
  if (!carrier || carrier.id === caller.organizationId) throw invalid("name another carrier");
  const partners = store.crmAccounts.list(caller.organizationId);
  // The carrier need not be a known partner. Without a linked CRM account, the block check below
  // gets no account id.
  const partner = partners.find(({ partnerLink }) => partnerLink?.partnerOrganizationId === carrier.id);
  assertNotBlocked(store, caller, { crmAccountId: partner?.id });
  if (draft.bookingProduct === BookingProduct.SPECIAL_TRANSPORT) {
    const reason = "SPECIAL_TRANSPORT_NOT_SUBCONTRACTABLE";
    throw refusal(Code.FailedPrecondition, reason, "special transports are not passed on");
  }
  // Comes after the checks above, so a refused offer does not cost the order its driver.
  // Unassigning can itself refuse when the goods are on board.
  const released = draft.assignment ? unassign(caller, draft) : [];
  const carrierName = String(carrier.name);
  // Built from the stored organization, not from the request, except for the price. An
  // organization of type "driver" becomes a DRIVER, every other type a FLEET.
  draft.carrierEngagement = create(CarrierEngagementSchema, {
    carrierOrganizationId: String(carrier.id),
    carrierKind: carrier.type === "driver" ? CarrierKind.DRIVER : CarrierKind.FLEET,
    carrierName,
    agreedPrice: offer.agreedPrice,
    contractorName: caller.organizationName,
  });
  // Gets the engagement that now hangs on the draft, because askCarrier writes the state and the
  // deadline into that very object.
  askCarrier(backend, draft, draft.carrierEngagement);
  const amount = offer.agreedPrice;
  // The release stands before the offer, in the order in which they happened.
  return [...released, { kind: DispatchEventType.CARRIER_OFFERED, actor: byCaller(caller), carrierName, amount }];
}
