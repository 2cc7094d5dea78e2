/*
 * Answers the calls that bring an order to whoever carries it out. The methods share one pattern:
 * find the caller and the order, check that he may act, change a draft inside changeOrder, and
 * answer with the order as this caller may see it. The changing function returns the happenings
 * that go with the change. There are two ways to a carrier: an offer to a partner, tracked in the
 * carrier engagement, and the open marketplace, tracked in a claim. A claim is first held and then
 * assigned, or both in one step.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { type Money, OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  AssignmentKind,
  CarrierEngagementState,
  CarrierOfferAnswer,
  MarketplaceClaimSchema,
  MarketplaceClaimStatus,
  type Order,
  type OrderAssignment,
  OrderAssignmentSchema,
  type OrderService,
  OrderVisibility,
  RichOrderSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { MarketplaceOrderVisibility } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { admissionRecords } from "../admission/admission-records";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { bestAssignment } from "../dispatch/rank-drivers";
import { routeLength } from "../geo/route-length";
import { dispatchersOf, notifyAboutOrder } from "../notifications/order-notices";
import { callerIn, callerOf, callerWith, hasPermission } from "../rpc/caller-context";
import { slicePage } from "../rpc/pages";
import { forbidden, notFound, refusal } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { fittingVehicleId } from "../vehicles/driver-vehicles";
import { fleetSettingsOf } from "../vehicles/fleet-settings";
import { assignTo, offerToCarrier, unassign } from "./assignment";
import { ASSIGN_WITHIN_MINUTES, assignmentDue } from "./driver-search";
import { isOfFleet, isOnMarketplace, isOwnOrder, isSameDriver, isWithPartner, orderFor } from "./order-access";
import { byCaller, changeOrder, findOrder, type Happening } from "./order-changes";
import { newestFirst } from "./order-filter";
import { assertOpen, ownDispatchedOrder, ownInternalOrder } from "./own-order";
import { createProofInvite } from "./proof";
import { acceptRelease, releaseConsequence, returnToMarketplace } from "./release";

/**
 * The time for assigning comes from the module that also works out the deadline written into a
 * claim.
 */
const SETTINGS = { claimsEnabled: true, claimMinLeadMinutes: 120, assignWithinMinutes: ASSIGN_WITHIN_MINUTES };

/** Orders on their way to a carrier: assigned, offered to a partner, or taken from the marketplace. */
export function marketplaceMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { store, clock } = backend;

  // Gate for the methods that need a claim already held: the caller must control a fleet, that
  // fleet must hold the claim, and the order must still be open.
  function claimedOrder(context: HandlerContext, id: string): [Caller, Order] {
    const caller = callerWith(context, "fleetControl");
    const order = findOrder(backend, caller, id);
    if (order.marketplaceClaim?.organizationId !== caller.organizationId) {
      throw refusal(Code.FailedPrecondition, "MARKETPLACE_CLAIM_NOT_HELD", "your fleet does not hold this order");
    }
    assertOpen(order);
    return [caller, order];
  }

  /** An order that is or was open to carriers: who comes too late is told so. */
  function publishedOrder(id: string): Order {
    // Read straight from the store, because a carrier has no tie to the order yet. An order that
    // was never published gets the same answer as an unknown one, so its existence is not given
    // away.
    const order = store.orders.get(id);
    if (!order || order.visibility !== OrderVisibility.MARKETPLACE) throw notFound("order");
    return order;
  }

  // Checks only and changes nothing. The methods write the claim afterwards, inside changeOrder.
  function takeFromMarketplace(caller: Caller, order: Order, seenPrice: Money | undefined): void {
    const { status } = admissionRecords(backend).caseOf(caller.organizationId);
    // Admission is asked of fleets alone; a driver on his own is not stopped here.
    if (caller.organizationType === "fleet" && status !== "approved") {
      throw refusal(Code.PermissionDenied, "MARKETPLACE_ACCESS_REQUIRED", "your fleet is not admitted yet");
    }
    // An order of one's own is refused in the same way as one that is gone.
    if (!isOnMarketplace(order) || isOwnOrder(order, caller)) {
      throw refusal(Code.FailedPrecondition, "MARKETPLACE_CLAIM_UNAVAILABLE", "somebody else has taken the order");
    }
    // Compared only when both prices are known. Who saw 9,500 cents while 9,000 are offered now is
    // turned away and has to look again; who sends no price takes the current one.
    if (seenPrice && order.offeredCarrierPrice && seenPrice.amountCents !== order.offeredCarrierPrice.amountCents) {
      throw new ConnectError("the offered price has changed", Code.Aborted);
    }
  }

  // The holding time starts now, and so does the deadline by which a driver must be named.
  const claimOf = (caller: Caller, status: MarketplaceClaimStatus) =>
    create(MarketplaceClaimSchema, {
      status,
      organizationId: caller.organizationId,
      fleetName: caller.organizationName,
      claimedAt: timestampFromDate(clock.now()),
      assignBy: assignmentDue(clock.now()),
    });

  /** A fleet or a driver on his own takes an order together with its driver. */
  function assignClaimed(caller: Caller, draft: Order, wanted: OrderAssignment): Happening[] {
    // The driver is assigned first, so no claim is written when that is refused. The claim is made
    // anew, so its times are those of this assignment even if the fleet held the order before.
    const happenings = assignTo(backend, caller, draft, wanted);
    draft.marketplaceClaim = claimOf(caller, MarketplaceClaimStatus.ASSIGNED);
    return happenings;
  }

  // The caller as his own driver. A member of a fleet is marked differently from one who drives
  // for himself.
  const ownDrive = (caller: Caller, fleetVehicleId: string) =>
    create(OrderAssignmentSchema, {
      kind: caller.organizationType === "driver" ? AssignmentKind.MARKETPLACE_DRIVER : AssignmentKind.FLEET_MEMBER,
      memberId: caller.memberId,
      fleetVehicleId,
    });

  return {
    assignInternalOrder: (request, context) => {
      const [caller, order] = ownDispatchedOrder(backend, context, request.id);
      const { assignment: known } = order;
      // An empty assignment stands in for a missing one, so the checks below can read its fields.
      const wanted = request.assignment ?? create(OrderAssignmentSchema);
      const isOtherDriver = request.assignment && !isSameDriver(known, wanted);
      const namesDriver = wanted.memberId || wanted.driverUserId || wanted.externalAssignee;
      // With goods on board just one change is left: handing over to another driver who is named.
      // A carrier offer, the same driver again or an assignment without a name is refused.
      if (order.status === OrderStatus.IN_TRANSIT && (request.carrierOffer || !isOtherDriver || !namesDriver)) {
        throw refusal(Code.FailedPrecondition, "ORDER_IN_TRANSIT", "the goods are already on board");
      }
      // A driver who has acknowledged the job is replaced only when the request insists with
      // forceReassign.
      if (known?.acknowledgedBy && isOtherDriver && !request.forceReassign) {
        throw refusal(Code.FailedPrecondition, "ORDER_STATUS_TRANSITION", "the order already has a driver");
      }
      const { carrierOffer: offer } = request;
      const changed = changeOrder(backend, order, request.etag, (draft) =>
        offer ? offerToCarrier(backend, caller, draft, offer) : assignTo(backend, caller, draft, wanted),
      );
      // Made after the change, for the changed order. Its id is written last, so it replaces any
      // order id in the invite.
      const invite = request.proofOfDeliveryUploadInvite;
      return {
        order: orderFor(changed, caller),
        proofOfDeliveryUploadInvite:
          invite && createProofInvite(backend, caller, changed, { ...fieldsOf(invite), orderId: changed.id }),
      };
    },

    answerCarrierOffer: ({ id, etag, answer, declineReason, driverVehicleId }, context) => {
      const caller = callerOf(context);
      const order = findOrder(backend, caller, id);
      const offer = order.carrierEngagement;
      // Only the partner who was asked can answer, and only once: after an answer the state is no
      // longer OFFERED.
      if (offer?.carrierOrganizationId !== caller.organizationId || offer.state !== CarrierEngagementState.OFFERED) {
        throw refusal(Code.FailedPrecondition, "ORDER_STATUS_TRANSITION", "the offer is no longer open");
      }
      const changed = changeOrder(backend, order, etag, (draft) => {
        if (!draft.carrierEngagement) return [];
        const carrierName = caller.organizationName;
        // Whatever is not a clear acceptance counts as a decline.
        if (answer !== CarrierOfferAnswer.ACCEPT) {
          Object.assign(draft.carrierEngagement, { state: CarrierEngagementState.DECLINED, declineReason });
          // The decline is recorded before the driver is taken off, if there already is one.
          return [
            { kind: DispatchEventType.CARRIER_DECLINED, actor: byCaller(caller), carrierName, reason: declineReason },
            ...(draft.assignment ? unassign(caller, draft) : []),
          ];
        }
        const { ACCEPTED, DRIVER_ASSIGNED } = CarrierEngagementState;
        // An order that already has a driver skips the step in which the partner still has to name
        // one.
        draft.carrierEngagement.state = draft.assignment ? DRIVER_ASSIGNED : ACCEPTED;
        const accepted = { kind: DispatchEventType.CARRIER_ACCEPTED, actor: byCaller(caller), carrierName };
        // A fleet names its driver later through assignMarketplaceOrder. A driver on his own is
        // the only one who could drive, so he is assigned at once.
        if (caller.organizationType !== "driver") return [accepted];
        draft.carrierEngagement.state = CarrierEngagementState.DRIVER_ASSIGNED;
        return [accepted, ...assignTo(backend, caller, draft, ownDrive(caller, driverVehicleId))];
      });
      return { order: orderFor(changed, caller) };
    },

    withdrawCarrierOffer: ({ id, etag }, context) => {
      const [caller, order] = ownInternalOrder(backend, context, id);
      const { OFFERED, ACCEPTED, WITHDRAWN } = CarrierEngagementState;
      const state = order.carrierEngagement?.state;
      // An accepted offer can still be withdrawn, up to the moment when a driver is assigned.
      if (order.assignment || (state !== OFFERED && state !== ACCEPTED)) {
        throw refusal(Code.FailedPrecondition, "ORDER_STATUS_TRANSITION", "the offer is no longer open");
      }
      const changed = changeOrder(backend, order, etag, (draft) => {
        if (draft.carrierEngagement) draft.carrierEngagement.state = WITHDRAWN;
        return [{ kind: DispatchEventType.CARRIER_OFFER_WITHDRAWN, actor: byCaller(caller) }];
      });
      return { order: orderFor(changed, caller) };
    },

    listAvailableOrders: (request, context) => {
      const caller = callerIn(context, request.organizationId);
      // A fleet also sees what it has put there itself.
      const isCarrier = caller.organizationType === "fleet" || caller.organizationType === "driver";
      // Own orders are shown to a fleet and to nobody else. Those of others are shown to carriers,
      // as long as no favourite has them on hold.
      const isShown = (order: Order) =>
        isOwnOrder(order, caller) ? caller.organizationType === "fleet" : isCarrier && isOfferedTo(order, caller);
      const settings = store.fleetSettings.get(caller.organizationId);
      // Within a fleet, members without fleetControl see the marketplace only if the setting is
      // BOTH. This does not concern drivers on their own.
      const maySee =
        caller.organizationType !== "fleet" ||
        hasPermission(caller, "fleetControl") ||
        settings?.marketplaceOrderVisibility === MarketplaceOrderVisibility.BOTH;
      const open = store.orders
        .list()
        .filter((order) => maySee && isOnMarketplace(order) && isShown(order))
        .sort(newestFirst);
      // A dispatcher sees how far it is for his fleet's first driver who is free.
      const drivers = store.driverStates.list(caller.organizationId);
      const state = store.driverStates.get(caller.userId) ?? drivers.find(({ status }) => status === "available");
      const position = state?.location;
      const richOrders = slicePage(open, request).map((order) => {
        // Without a known position or pickup the distance and the minutes stay empty. Seconds are
        // rounded to whole minutes: 450 seconds are 7.5 minutes and are shown as 8.
        const way = position && order.pickup && routeLength([position, order.pickup]);
        return create(RichOrderSchema, {
          order: orderFor(order, caller),
          dispatchContext: {
            distanceToPickupMeters: way?.distanceMeters,
            minutesToPickup: way && Math.round(way.durationSeconds / 60),
            offerExpiresAt: order.driverSearch?.dispatchExpiresAt,
          },
        });
      });
      // The total counts all orders that the caller may see, not just those on this page.
      return { richOrders, total: open.length };
    },

    listCapturedMarketplaceOrders: (request, context) => {
      const caller = callerWith(context, "fleetControl");
      // The request picks one of two lists: orders that a partner has handed over, or those
      // claimed on the marketplace.
      const orders = store.orders
        .list()
        .filter((order) => (request.privateOnly ? isPartnerOffer(order, caller) : isCaptured(order, caller)))
        .sort(newestFirst);
      return { orders: slicePage(orders, request).map((order) => orderFor(order, caller)), total: orders.length };

      function isCaptured({ marketplaceClaim: claim, updatedAt }: Order, { organizationId }: Caller): boolean {
        if (claim?.organizationId !== organizationId) return false;
        // Finished orders appear only when the request says since when, and only if they were last
        // changed at that time or later. Without finishedSince none is listed, even if the filter
        // names that status.
        if (claim.status === MarketplaceClaimStatus.FINISHED) {
          const since = request.finishedSince;
          if (!since || !updatedAt || timestampDate(updatedAt) < timestampDate(since)) return false;
        }
        // An empty filter lets every status through.
        return request.claimStatusFilter.length === 0 || request.claimStatusFilter.includes(claim.status);
      }
    },

    getMarketplaceDispatchSettings: () => ({ settings: SETTINGS }),

    claimMarketplaceOrder: ({ id, etag, offeredCarrierPrice }, context) => {
      const caller = callerWith(context, "fleetControl");
      const order = publishedOrder(id);
      takeFromMarketplace(caller, order, offeredCarrierPrice);
      const changed = changeOrder(backend, order, etag, (draft) => {
        // The order is accepted although it has no driver yet. The claim's status CLAIMED, in
        // place of ASSIGNED, tells the two apart.
        draft.status = OrderStatus.ACCEPTED;
        draft.marketplaceClaim = claimOf(caller, MarketplaceClaimStatus.CLAIMED);
        // Claiming adds no happening to the order.
        return undefined;
      });
      return { order: orderFor(changed, caller) };
    },

    getReleaseConsequence: ({ id }, context) => {
      const [, order] = claimedOrder(context, id);
      return { consequence: releaseConsequence(backend, order) };
    },

    releaseMarketplaceClaim: ({ id, etag, acceptedConsequence }, context) => {
      const [caller, order] = claimedOrder(context, id);
      const changed = changeOrder(backend, order, etag, (draft) => {
        // The driver is taken off before the order goes back, and his happenings are kept for the
        // return. The consequence that the caller accepted is checked against the order, not
        // against the draft that has just lost its driver.
        const happenings = unassign(caller, draft);
        acceptRelease(backend, order, acceptedConsequence);
        returnToMarketplace(draft);
        return happenings;
      });
      return { order: orderFor(changed, caller) };
    },

    autoAssignMarketplaceOrder: ({ id, etag }, context) => {
      const [caller, order] = claimedOrder(context, id);
      // The driver is picked from the order as it was found; from there on it is the same path as
      // for one chosen by hand.
      const wanted = bestAssignment(backend, caller.organizationId, order);
      const changed = changeOrder(backend, order, etag, (draft) => assignClaimed(caller, draft, wanted));
      return { order: orderFor(changed, caller) };
    },

    assignMarketplaceOrder: ({ id, etag, assignment, offeredCarrierPrice, carrierOffer }, context) => {
      const caller = callerWith(context, "fleetControl");
      const order = findOrder(backend, caller, id);
      // A fleet holds an order by its claim or because a partner has handed it over. In both cases
      // the order only has to be open. Anybody else takes it in this very call and must pass the
      // marketplace checks, price included.
      const holds = order.marketplaceClaim?.organizationId === caller.organizationId || isPartnerOffer(order, caller);
      if (holds) assertOpen(order);
      else takeFromMarketplace(caller, order, offeredCarrierPrice);
      const changed = changeOrder(backend, order, etag, (draft) => {
        // An offer to a further carrier comes first; an assignment in the same request is then not
        // looked at.
        if (carrierOffer) return offerToCarrier(backend, caller, draft, carrierOffer);
        const wanted = assignment ?? create(OrderAssignmentSchema);
        // Only orders from the marketplace get a claim. For a partner's order the engagement moves
        // on instead.
        if (!isPartnerOffer(order, caller)) return assignClaimed(caller, draft, wanted);
        if (draft.carrierEngagement) draft.carrierEngagement.state = CarrierEngagementState.DRIVER_ASSIGNED;
        return assignTo(backend, caller, draft, wanted);
      });
      return { order: orderFor(changed, caller) };
    },

    driverAcceptOrder: ({ id, etag, offeredCarrierPrice, driverVehicleId }, context) => {
      const caller = callerOf(context);
      const order = publishedOrder(id);
      takeFromMarketplace(caller, order, offeredCarrierPrice);
      // A driver on his own decides for himself, a fleet's driver only if his fleet allows it.
      const mayDrive =
        caller.organizationType === "driver" || fleetSettingsOf(backend, caller.organizationId).allowDriverSelf;
      if (!mayDrive) throw forbidden("your dispatcher takes orders for you");
      // Chosen before the change, so a driver without a fitting vehicle is refused while the order
      // is still untouched.
      const vehicleId = fittingVehicleId(backend, caller, order, driverVehicleId);
      const changed = changeOrder(backend, order, etag, (draft) =>
        assignClaimed(caller, draft, ownDrive(caller, vehicleId)),
      );
      // Told only after the change has gone through. A dispatcher who accepts an order himself
      // needs no notice about it.
      for (const { userId } of dispatchersOf(backend.accounts, caller.organizationId)) {
        if (userId !== caller.userId) notifyAboutOrder(backend, userId, "order.job_accepted", changed, caller.name);
      }
      return { order: orderFor(changed, caller) };
    },
  };

  /** While the customer's favourites have an order for themselves, nobody else sees it. */
  function isOfferedTo({ directedRequest: request }: Order, { organizationId }: Caller): boolean {
    // There is no hold when nothing was requested, when it has no end, or when its end has come.
    // At the exact moment of expiry the order is already open to all.
    if (!request?.requested || !request.holdExpiresAt || timestampDate(request.holdExpiresAt) <= clock.now())
      return true;
    return request.preferredTransportOrganizationIds.includes(organizationId);
  }
}

/**
 * All three must be true: the order belongs to a fleet, it is with a partner, and that partner is
 * the caller's organization. Such orders are worked on without a marketplace claim.
 */
const isPartnerOffer = (order: Order, { organizationId }: Caller) =>
  isOfFleet(order) && isWithPartner(order) && order.carrierEngagement?.carrierOrganizationId === organizationId;
