import { useCallback } from "react";
import { formatOrderReference, hasOrderAssignee } from "#app/orders";
import { useDispatchUnassignOrder } from "#app/orders/unassigning";
import { DriverUnassignReason, type Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { assignmentBefore } from "../rules/assignment-requests";
import { useAssignInternalOrder } from "./use-assign-order";

/** So long an assignment can be taken back with one press. */
export const UNDO_ASSIGNMENT_MS = 8_000;

/** Says who has got an order, and offers to put it back to where it was, unless it was on a tour. */
export function useUndoAssignment(): (before: Order, after: Order | undefined, driverName: string) => void {
  const t = useTranslations("dispatchBoard");
  const tToast = useTranslations("fleetDispatch.toast");
  const { mutateAsync: assign } = useAssignInternalOrder();
  const { mutateAsync: unassign } = useDispatchUnassignOrder();

  return useCallback(
    (before, after, driverName) => {
      const { id, organizationId } = before;
      const putBack = () =>
        hasOrderAssignee(before)
          ? assign({ id, etag: after?.etag ?? "", assignment: assignmentBefore(before), forceReassign: true })
          : unassign({ orderId: id, organizationId, reason: DriverUnassignReason.DISPATCHER_REASSIGN });
      const toastId = `assignment-${id}`;
      // Its place on the tour would not come back.
      const hasLeftTour = before.tourId !== "" && after?.tourId === "";
      toast.success(t("moved", { reference: formatOrderReference(id), name: driverName }), {
        id: toastId,
        duration: UNDO_ASSIGNMENT_MS,
        actionProps: hasLeftTour
          ? undefined
          : {
              children: tToast("undo"),
              onClick: () => {
                toast.dismiss(toastId);
                // A failure has been reported by the call itself.
                putBack().then(
                  () => toast.info(tToast("autoAssignUndone")),
                  () => {},
                );
              },
            },
      });
    },
    [assign, unassign, t, tToast],
  );
}
