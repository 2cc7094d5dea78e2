import { orderStatusKeyOfEnum, type PickupTiming, pickupTimingBucket, pickupTimingPresentation } from "#app/orders";
import { platformNow } from "#app/runtime";
import {
  MarketplaceClaimStatus,
  type MarketplaceDispatchSettings,
  type Order,
  type OrderDispatchContext,
  OrderVisibility,
  type RichOrder,
} from "#sdk/gen/orders/v1/order_pb";
import type { VehicleType } from "#sdk/gen/vehicles/v1/vehicles_pb";

/** `claim` takes an order before its driver is known; later than that, both go together. */
export type AcceptanceAction = "claim" | "accept-and-assign";

export type OrderBoardRow = {
  role: "available" | "captured" | "placed";
  order: Order;
  pickup: PickupTiming;
  vehicleType?: VehicleType;
  dispatchContext?: OrderDispatchContext;
  primaryAction: AcceptanceAction | "assign-driver" | null;
};

/** A fleet's view of the marketplace: what it can take, what it has taken, and what it has put there itself. */
export type OrderBoard = Record<OrderBoardRow["role"], OrderBoardRow[]>;

type BoardInput = {
  nowMs?: number;
  vehicleTypes: readonly VehicleType[];
  richOrders: readonly RichOrder[];
  capturedOrders: readonly Order[];
  viewerOrganizationId: string | null | undefined;
  acceptanceSettings?: MarketplaceDispatchSettings;
};

export function orderBoardColumn({
  nowMs = platformNow(),
  vehicleTypes,
  richOrders,
  capturedOrders,
  viewerOrganizationId,
  acceptanceSettings,
}: BoardInput): OrderBoard {
  const typesById = new Map(vehicleTypes.map((type) => [type.id, type]));
  const richById = new Map(
    richOrders.flatMap((rich) => (rich.order && isOnBoard(rich.order) ? [[rich.order.id, rich] as const] : [])),
  );
  const board: OrderBoard = { available: [], captured: [], placed: [] };
  const add = (role: OrderBoardRow["role"], order: Order, primaryAction: OrderBoardRow["primaryAction"]) =>
    board[role].push({
      role,
      order,
      pickup: pickupTimingPresentation(pickupTimingBucket(order, new Date(nowMs))),
      vehicleType: typesById.get(order.vehicleTypeId),
      dispatchContext: richById.get(order.id)?.dispatchContext,
      primaryAction,
    });

  const captured = capturedOrders.filter((order) => isOnBoard(order) && isClaimedBy(order, viewerOrganizationId));
  const capturedIds = new Set(captured.map(({ id }) => id));
  for (const order of captured) add("captured", order, "assign-driver");
  for (const { order } of richById.values()) {
    if (!order || capturedIds.has(order.id)) continue;
    if (viewerOrganizationId && order.organizationId === viewerOrganizationId) add("placed", order, null);
    else add("available", order, acceptanceAction(order, acceptanceSettings, nowMs));
  }
  for (const rows of Object.values(board)) rows.sort((a, b) => comparePickups(a.order, b.order));
  return board;
}

/** An order of the marketplace that nobody drives yet. */
function isOnBoard({ id, visibility, status, assignment }: Order): boolean {
  const key = orderStatusKeyOfEnum(status);
  return (
    id !== "" && visibility === OrderVisibility.MARKETPLACE && !assignment && (key === "pending" || key === "accepted")
  );
}

/** Whether this company holds the order and still has to name its driver. */
export const isClaimedBy = ({ marketplaceClaim: claim }: Order, organizationId: string | null | undefined) =>
  claim?.status === MarketplaceClaimStatus.CLAIMED &&
  Boolean(organizationId) &&
  claim.organizationId === organizationId;

/** Without a time the goods are ready: the pickup is now. */
const pickupMs = ({ scheduledTime }: Order) => Date.parse(scheduledTime) || 0;

/** How a fleet can take an order; null when another fleet already has. */
export function acceptanceAction(
  order: Order,
  settings: MarketplaceDispatchSettings | undefined,
  nowMs: number,
): AcceptanceAction | null {
  if (order.marketplaceClaim?.status === MarketplaceClaimStatus.CLAIMED) return null;
  const leadMinutes = (pickupMs(order) - nowMs) / 60_000;
  return settings?.claimsEnabled && leadMinutes >= settings.claimMinLeadMinutes ? "claim" : "accept-and-assign";
}

/** The earliest pickup first. */
const comparePickups = (a: Order, b: Order) => pickupMs(a) - pickupMs(b) || a.id.localeCompare(b.id);
