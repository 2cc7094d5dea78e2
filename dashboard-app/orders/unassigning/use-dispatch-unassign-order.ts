/*
 * Gives components a change that takes the assignee off an order through the dispatch service. The
 * order in the reply goes to the shared cache sync, and a failure becomes a toast unless the
 * caller has turned toasts off or the error belongs to session recovery.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { isAuthRecoveryError, dispatchTransport as transport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { DispatchService, type UnassignRequestSchema } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { scheduleOrderMutationSync } from "../data/order-cache";
import { readOrderBack } from "../data/read-order-back";
import { hasOrderAssignee } from "../rules/order-ownership";

const dispatch = createClient(DispatchService, transport);

/** Takes the driver off an order. */
export function useDispatchUnassignOrder({ errorToast = true }: { errorToast?: boolean } = {}) {
  const t = useTranslations("fleetDispatch.toast");
  const queryClient = useQueryClient();
  return useChange({
    send: (request: MessageInitShape<typeof UnassignRequestSchema>): Promise<{ order?: Order | undefined }> =>
      dispatch.unassign(request),
    // The order read back counts as done when it has no assignee, which is the state the request
    // aims for.
    ifUnanswered: ({ orderId = "" }) => readOrderBack(orderId, (order) => !hasOrderAssignee(order)),
    // The id comes from the request because the reply's order may be undefined.
    onSuccess: ({ order }, { orderId }) => scheduleOrderMutationSync({ queryClient, order, orderId }),
    onError: (error) => {
      // The way back to a lost session is offered elsewhere.
      if (errorToast && !isAuthRecoveryError(error)) toast.error(t("unassignError"));
    },
  });
}
