import { clone, create } from "@bufbuild/protobuf";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  CarrierEngagementState,
  ExpectedEarningsSchema,
  MarketplaceClaimStatus,
  type Order,
  type OrderAssignment,
  OrderOrigin,
  OrderPartyRole,
  OrderSchema,
  OrderVisibility,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import { hasPermission } from "../rpc/caller-context";
import { maskPlate } from "../vehicles/plate-mask";
import { moneyOf } from "./order-money";
import { settlementOf } from "./settlement";

const HELD_CLAIMS = [MarketplaceClaimStatus.CLAIMED, MarketplaceClaimStatus.ASSIGNED, MarketplaceClaimStatus.FINISHED];
const LIVE_OFFERS = [
  CarrierEngagementState.OFFERED,
  CarrierEngagementState.ACCEPTED,
  CarrierEngagementState.DRIVER_ASSIGNED,
];

/** Whether another fleet was asked to drive the order, and has not given it back. */
export const isWithPartner = ({ carrierEngagement }: Order): boolean =>
  carrierEngagement !== undefined && LIVE_OFFERS.includes(carrierEngagement.state);

/** The organizations that drive an order, or were asked to. */
export function carrierIds(order: Order): string[] {
  const { assignment, marketplaceClaim } = order;
  const ids = [
    assignment?.organizationId,
    marketplaceClaim && HELD_CLAIMS.includes(marketplaceClaim.status) ? marketplaceClaim.organizationId : "",
    isWithPartner(order) ? order.carrierEngagement?.carrierOrganizationId : "",
  ];
  return [...new Set(ids.filter((id) => id !== undefined && id !== ""))] as string[];
}

/** Whether a carrier could take the order now. */
export function isOnMarketplace(order: Order): boolean {
  return (
    order.status === OrderStatus.PENDING &&
    order.visibility === OrderVisibility.MARKETPLACE &&
    carrierIds(order).length === 0
  );
}

/** Whether a fleet carries an order out for its own customer, whoever of them has entered it. */
export const isOfFleet = ({ origin }: Pick<Order, "origin">): boolean => origin !== OrderOrigin.MARKETPLACE;

type Organization = Pick<Caller, "organizationId">;

export const isOwnOrder = (order: Order, caller: Organization) => order.organizationId === caller.organizationId;

/** Whether the caller's business has booked a fleet directly, which carries the order out as its own. */
export const isBookedBy = ({ parties }: Order, { organizationId }: Organization) =>
  parties.some((party) => party.role === OrderPartyRole.CUSTOMER_ORG && party.organizationId === organizationId);

export const isCarriedBy = (order: Order, caller: Organization) => carrierIds(order).includes(caller.organizationId);

/** Whether an organization has ordered a transport, or drives it. */
export const isPartyTo = (order: Order, organization: Organization): boolean =>
  isOwnOrder(order, organization) || isCarriedBy(order, organization) || isBookedBy(order, organization);

export const isDriver = (order: Order, caller: Caller) => order.assignment?.driverUserId === caller.userId;

/** Whether two assignments name the same driver. Without an account he is told by his address and number. */
export function isSameDriver(one: OrderAssignment | undefined, other: OrderAssignment | undefined): boolean {
  if (!one || !other) return false;
  if (one.externalAssignee || other.externalAssignee) {
    const [known, wanted] = [one.externalAssignee, other.externalAssignee];
    return known?.phone === wanted?.phone && known?.email.toLowerCase() === wanted?.email.toLowerCase();
  }
  if (one.driverUserId && other.driverUserId) return one.driverUserId === other.driverUserId;
  return one.memberId !== "" && one.memberId === other.memberId;
}

/** Members who only drive for a fleet see their own orders; everyone else sees those of the organization. */
export function canSeeOrder(order: Order, caller: Caller): boolean {
  if (caller.organizationType === "business" && !hasPermission(caller, "businessOrders")) return false;
  const isCarrier = caller.organizationType === "fleet" || caller.organizationType === "driver";
  if (isCarrier && isOnMarketplace(order)) return true;
  if (caller.organizationType === "fleet" && !hasPermission(caller, "fleetControl")) return isDriver(order, caller);
  return isPartyTo(order, caller);
}

/** What a carrier can expect of a platform order. */
function earningsOf(order: Order, { organizationId, organizationType }: Caller) {
  const { summary, currency } = order.settlement ?? settlementOf(order);
  return create(ExpectedEarningsSchema, {
    payeeOrganizationId: organizationId,
    amount: { amountCents: summary?.netCents, currency },
    fleet: organizationType === "fleet",
    settled: !!order.settlement,
  });
}

/** The order as the caller may see it: customers and carriers don't see each other's money. */
export function orderFor(order: Order, caller: Caller): Order {
  const view = clone(OrderSchema, order);
  const { assignment } = view;
  if (assignment && assignment.organizationId !== caller.organizationId) {
    // The whole plate, and what the driver gets, are for the fleet that drives.
    const vehicle = assignment.vehicleSnapshot;
    if (vehicle) vehicle.maskedPlate = maskPlate(vehicle.maskedPlate);
    assignment.agreedPrice = undefined;
    if (assignment.externalAssignee) assignment.externalAssignee.agreedPrice = undefined;
  }
  if (isCarriedBy(order, caller) || isOnMarketplace(order)) {
    if (isOwnOrder(order, caller)) return view;
    if (!isCarriedBy(order, caller)) {
      // Who may take the order is not yet told whom it concerns.
      for (const details of view.waypointDetails) {
        // At home, the place is named after whoever lives there.
        if (details.placeName === details.contact?.name) details.placeName = "";
        details.contact = undefined;
      }
      view.parties = view.parties.filter((party) => !party.userId && party.organizationType !== "personal");
      view.contact = view.bookerContact = view.crmContext = undefined;
      if (view.customerParty) Object.assign(view.customerParty, { displayName: "", imageUrl: "" });
    }
    view.payment = view.pendingChange = undefined;
    view.expenseCode = view.projectCode = view.expenseMemo = "";
    // Who was paid for a cancelled order has a settlement.
    const isLost = order.status === OrderStatus.CANCELLED && !order.settlement;
    if (!isOfFleet(order) && !isLost) view.expectedEarnings = earningsOf(order, caller);
    // A partner earns what was agreed, whatever the customer pays and however he has ordered.
    if (isOfFleet(order)) {
      view.origin = OrderOrigin.FLEET_INTERNAL;
      view.fareTotal = view.carrierEngagement?.agreedPrice;
      view.pricingSnapshot = undefined;
    }
    return view;
  }
  if (isBookedBy(order, caller) && !isOwnOrder(order, caller)) {
    // To whoever has booked a fleet directly, this is a transport like any other, at the price that he was quoted.
    view.origin = OrderOrigin.UNSPECIFIED;
    view.pricingSnapshot = undefined;
    if (view.carrierEngagement) view.carrierEngagement.agreedPrice = undefined;
    if (view.fareTotal) view.fareTotal.amountCents = moneyOf(order).due;
  }
  view.settlement = view.expectedEarnings = view.offeredCarrierPrice = undefined;
  return view;
}
