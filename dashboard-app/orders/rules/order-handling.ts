import {
  MarketplaceClaimStatus,
  type Order,
  type OrderDriverSnapshot,
  OrderOrigin,
  type OrderParty,
  OrderPartyRole,
  OrderPartySource,
  OrderVisibility,
  type TrovelaHandling,
  TrovelaHandlingMode,
} from "#sdk/gen/orders/v1/order_pb";
import { type EnumToken, orderStatusKey } from "./order-status";

const textOf = (text: string | undefined) => text?.trim() || undefined;

/** Whether the order is not confirmed yet because its payment is missing. */
export function isOrderAwaitingOnlinePayment(order: Order | undefined): boolean {
  if (order?.origin !== OrderOrigin.MARKETPLACE || orderStatusKey(order.status) !== "pending") return false;
  // An order that carriers can see is paid.
  if (order.visibility === OrderVisibility.MARKETPLACE || order.billingMode === "monthly_invoice") return false;
  const isFree = Boolean(order.pricingSnapshot?.quoteId) && order.fareTotal?.amountCents === 0n;
  return !isFree && (order.paymentMethod === "stripe" || order.paymentMethod === "ledger");
}

/** The platform's own company as the one who looks after an order; keys with their namespace. */
export type OrderHandlingCard = {
  name: string;
  organizationId: string;
  logoUrl?: string;
  /** It is the carrier towards the customer; otherwise it only looks after the order. */
  principal: boolean;
  awaitingDriver: boolean;
  labelKey: "orderHandling.fulfilledBy" | "orderHandling.managedBy";
  statusKey: "orderHandling.confirmed" | "orderHandling.managed";
  subtitleKey: "orderHandling.driverDetailsFollow" | "orderHandling.carrierPending";
};

export function resolveOrderHandling({
  handling,
  status,
  hasDriver,
}: {
  handling: TrovelaHandling | undefined;
  status: EnumToken;
  hasDriver: boolean;
}): OrderHandlingCard | undefined {
  const name = textOf(handling?.name);
  const organizationId = textOf(handling?.organizationId);
  const principal = handling?.mode === TrovelaHandlingMode.SUBCONTRACT;
  if (!name || !organizationId || !(principal || handling?.mode === TrovelaHandlingMode.MANAGED)) return undefined;
  const statusKey = orderStatusKey(status);
  return {
    name,
    organizationId,
    logoUrl: textOf(handling?.logoUrl),
    principal,
    awaitingDriver: !hasDriver && (statusKey === "pending" || statusKey === "accepted"),
    labelKey: principal ? "orderHandling.fulfilledBy" : "orderHandling.managedBy",
    statusKey: principal ? "orderHandling.confirmed" : "orderHandling.managed",
    subtitleKey:
      principal || statusKey === "accepted" ? "orderHandling.driverDetailsFollow" : "orderHandling.carrierPending",
  };
}

export type FulfillmentParty = {
  organizationId?: string;
  name?: string;
  logoUrl?: string;
  source?: "party" | "claim" | "driverSnapshot" | "principal";
  /** The carrier stands, its driver does not. */
  isPreAssignment: boolean;
};

/** The carrier that drives an order, as far as the order names one. */
export function resolveOrderFulfillmentParty(
  order: Order,
  driver?: Pick<OrderDriverSnapshot, "fleetName" | "fleetLogoUrl">,
): FulfillmentParty {
  const party = order.parties.find(
    ({ role, organizationType, organizationName }) =>
      role === OrderPartyRole.FULFILLMENT_ORG && organizationType.trim() === "fleet" && organizationName.trim(),
  );
  if (party) {
    return {
      organizationId: textOf(party.organizationId),
      name: textOf(party.organizationName),
      logoUrl: textOf(party.organizationLogoUrl),
      source: "party",
      isPreAssignment: false,
    };
  }
  const claim = order.marketplaceClaim;
  if (claim?.status === MarketplaceClaimStatus.CLAIMED && !claim.opsHold && claim.fleetName.trim()) {
    return {
      organizationId: textOf(claim.organizationId),
      name: textOf(claim.fleetName),
      logoUrl: textOf(claim.fleetLogoUrl),
      source: "claim",
      isPreAssignment: true,
    };
  }
  const fleetName = textOf(driver?.fleetName);
  if (fleetName) {
    return { name: fleetName, logoUrl: textOf(driver?.fleetLogoUrl), source: "driverSnapshot", isPreAssignment: false };
  }
  const hasDriver = Boolean(order.assignment);
  const handling = resolveOrderHandling({ handling: order.trovelaHandling, status: order.status, hasDriver });
  if (!handling?.principal) return { isPreAssignment: false };
  const { organizationId, name, logoUrl, awaitingDriver } = handling;
  return { organizationId, name, logoUrl, source: "principal", isPreAssignment: awaitingDriver };
}

/**
 * Whom to ask about an order in its fleet: whoever assigned it, else whoever placed it, but never the driver.
 * @public
 */
export function pickDispatcherParty(order: Order): OrderParty | undefined {
  const driver = textOf(order.assignment?.driverUserId);
  const dispatchers = order.parties.filter(
    ({ role, userId }) => role === OrderPartyRole.DISPATCHER_USER && (!driver || userId.trim() !== driver),
  );
  const from = (source: OrderPartySource) => dispatchers.find((party) => party.source === source);
  return from(OrderPartySource.ASSIGNMENT) ?? from(OrderPartySource.ORDER_CREATE) ?? dispatchers[0];
}

/** "Anna Maria Berg" as "Anna B.", where the whole name is nobody's business. */
export function shortPersonName(name: string): string {
  const [first = "", ...others] = name.trim().split(/\s+/);
  const initial = [...(others.at(-1) ?? "")][0];
  return initial ? `${first} ${initial.toLocaleUpperCase()}.` : first;
}
