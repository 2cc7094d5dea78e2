/*
 * Sends a request that names no driver over the dispatch transport, as a change whose outcome is
 * settled in one of three ways. An answered call hands its order to the scheduled sync, a failed
 * one becomes a toast, and one without an answer is judged by reading the order back.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { readOrderBack, scheduleOrderMutationSync, syncOrderAfterMutation } from "#app/orders";
import { dispatchTransport, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { type AssignRequestSchema, DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useSomeTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { assignErrorToastKey } from "../rules/assign-failures";

const dispatch = createClient(DispatchService, dispatchTransport);

/** Lets the platform choose a driver for an order. */
export function useDispatchAssignOrder() {
  const t = useSomeTranslations("fleetDispatch", "toast");
  const queryClient = useQueryClient();
  const userId = useSession().data?.user.id;
  return useChange({
    send: (request: MessageInitShape<typeof AssignRequestSchema>): Promise<{ order?: Order | undefined }> =>
      dispatch.assign(request),
    // A colleague may have chosen somebody at the same moment.
    ifUnanswered: ({ orderId = "", etag }) =>
      readOrderBack(orderId, (order) => order.etag !== etag && order.assignment?.assignedBy === userId),
    onSuccess: ({ order }, { orderId = "" }) => scheduleOrderMutationSync({ queryClient, order, orderId }),
    onError: (error, { orderId = "" }) => {
      // `ConnectError.from` also wraps errors that are not Connect's own, so a plain network error
      // passes here with another code and gets only the toast.
      if (ConnectError.from(error).code === Code.Aborted) {
        // Nobody awaits this sync, so without the empty catch its failure would be an unhandled
        // rejection.
        syncOrderAfterMutation({ queryClient, orderId }).catch(() => {});
      }
      toast.error(t(assignErrorToastKey(error)));
    },
  });
}
