import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Backend } from "../backend";
import { unassign } from "./assignment";
import { changeOrder } from "./order-changes";

/** Whoever leaves gives back what he has not loaded yet. Goods on board keep his name: only he can say where they are. */
export function giveOrdersBack(backend: Backend, userId: string, organizationId: string): void {
  for (const order of backend.store.orders.list()) {
    const { status, assignment } = order;
    if (assignment?.driverUserId !== userId || assignment.organizationId !== organizationId) continue;
    if (status !== OrderStatus.PENDING && status !== OrderStatus.ACCEPTED) continue;
    changeOrder(backend, order, "", (draft) => unassign({ userId, name: assignment.snapshotName }, draft));
  }
}
