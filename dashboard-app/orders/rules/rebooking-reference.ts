import { isRecord, parseOrganizationIdParam } from "#app/runtime";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";

/** An earlier order, and the business that placed it. */
export type RebookingReference = { orderId: string; organizationId: string };

const UUID = /^[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}$/i;

export function parseRebookingReference(value: unknown): RebookingReference | undefined {
  if (!isRecord(value)) return undefined;
  const { orderId } = value;
  const organizationId = parseOrganizationIdParam(value.organizationId);
  return typeof orderId === "string" && UUID.test(orderId) && organizationId ? { orderId, organizationId } : undefined;
}

export const rebookingPath = ({ orderId, organizationId }: RebookingReference): string =>
  `/business/reorder?${new URLSearchParams({ orderId, organizationId })}`;

/** Whether an order was carried out through the platform, from one place to another; with a reference, whether it is that one. */
export function isRebookableOrder(
  { id, organizationId, status, origin, pickup, dropoff }: Order,
  reference: RebookingReference = { orderId: id, organizationId },
): boolean {
  return (
    id === reference.orderId &&
    organizationId === reference.organizationId &&
    status === OrderStatus.COMPLETED &&
    origin === OrderOrigin.MARKETPLACE &&
    [pickup, dropoff].every((place) => place?.address.trim())
  );
}
