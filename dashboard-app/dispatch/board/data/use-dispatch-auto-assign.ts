/*
 * Sends an order off for automatic assignment, then offers a toast whose button revokes the
 * result. `schedule` and `cancel` share two records: a set of pending ids in state, which redraws
 * whoever shows it, and a ref that maps each order to its organization and redraws nobody.
 * `schedule` fills both before its request starts, and `cancel` clears both before its own.
 */
import { useCallback, useRef, useState } from "react";
import {
  buildAutoAssignRequest,
  resolveDispatchOrganizationId,
  UNDO_ASSIGNMENT_MS,
  useDispatchAssignOrder,
} from "#app/dispatch/assignment";
import { formatOrderReference } from "#app/orders";
import { useDispatchUnassignOrder } from "#app/orders/unassigning";
import { DriverUnassignReason, type Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

/** Lets the platform choose the best driver for an order, and takes that back on request. */
export function useDispatchAutoAssign(onCommitted?: () => void) {
  const t = useTranslations("fleetDispatch.toast");
  const tBoard = useTranslations("dispatchBoard");
  const { mutateAsync: assign } = useDispatchAssignOrder();
  const { mutateAsync: unassign } = useDispatchUnassignOrder();
  const [pendingOrderIds, setPendingOrderIds] = useState<ReadonlySet<string>>(new Set());
  /** For which organization each order was given away; it may belong to another one by the time it is taken back. */
  const organizations = useRef(new Map<string, string>());
  // Holds the callback of the latest render, so an undo pressed long after the toast appeared
  // still reaches the current one, and neither function has to be rebuilt when it changes.
  const committed = useRef(onCommitted);
  committed.current = onCommitted;

  // Copies the set because React compares by identity and would skip a redraw for a mutated one.
  // Starting from `before` keeps the marks of other orders that change in the same moment.
  const setPending = useCallback((orderId: string, isPending: boolean) => {
    setPendingOrderIds((before) => {
      const after = new Set(before);
      if (isPending) after.add(orderId);
      else after.delete(orderId);
      return after;
    });
  }, []);

  // The default for `organizationId` is read before the body runs, so deleting the entry first
  // loses nothing.
  const cancel = useCallback(
    async (orderId: string, organizationId = organizations.current.get(orderId) ?? "") => {
      organizations.current.delete(orderId);
      setPending(orderId, false);
      try {
        await unassign({ orderId, organizationId, reason: DriverUnassignReason.DISPATCHER_REASSIGN });
      } catch {
        // The mutation has said so.
        return;
      }
      toast.info(t("autoAssignUndone"));
      committed.current?.();
    },
    [unassign, setPending, t],
  );

  const schedule = useCallback(
    async (order: Order, fallbackOrganizationId: string) => {
      // The entry in `organizations` outlives a successful request, so alone it does not prove
      // that one is running; the pending set has to agree.
      if (organizations.current.has(order.id) && pendingOrderIds.has(order.id)) return;
      const organizationId = resolveDispatchOrganizationId(order, fallbackOrganizationId);
      organizations.current.set(order.id, organizationId);
      setPending(order.id, true);
      let driverName = "";
      try {
        const answer = await assign(buildAutoAssignRequest(order, organizationId));
        driverName = answer.order?.assignment?.snapshotName ?? "";
      } catch {
        // Nothing was assigned, so there is nothing to take back, and the order can be scheduled
        // again.
        organizations.current.delete(order.id);
        setPending(order.id, false);
        return;
      }
      setPending(order.id, false);
      committed.current?.();
      const id = `auto-assign-${order.id}`;
      toast.success(t("autoAssigned"), {
        id,
        description: driverName && tBoard("moved", { reference: formatOrderReference(order.id), name: driverName }),
        duration: UNDO_ASSIGNMENT_MS,
        actionProps: {
          children: t("undo"),
          // The organization comes from this very call, so undo does not depend on what the map
          // holds by then.
          onClick: () => {
            toast.dismiss(id);
            cancel(order.id, organizationId);
          },
        },
      });
    },
    [assign, cancel, pendingOrderIds, setPending, t, tBoard],
  );

  const isPending = useCallback((orderId: string) => pendingOrderIds.has(orderId), [pendingOrderIds]);
  return { schedule, cancel, pendingOrderIds, isPending };
}
