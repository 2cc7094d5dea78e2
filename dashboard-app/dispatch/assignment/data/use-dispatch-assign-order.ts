import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { hasOrderAssignee, readOrderBack, scheduleOrderMutationSync, syncOrderAfterMutation } from "#app/orders";
import { dispatchTransport, sendChange } from "#app/runtime";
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
  return useMutation({
    // After a failure the order itself says whether somebody has it now.
    mutationFn: (request: MessageInitShape<typeof AssignRequestSchema>): Promise<{ order?: Order | undefined }> =>
      sendChange(
        () => dispatch.assign(request),
        () => readOrderBack(request.orderId ?? "", (order) => order.etag !== request.etag && hasOrderAssignee(order)),
        { readAfter: "every" },
      ),
    meta: { silent: true },
    onSuccess: ({ order }, { orderId = "" }) => scheduleOrderMutationSync({ queryClient, order, orderId }),
    onError: (error, { orderId = "" }) => {
      if (ConnectError.from(error).code === Code.Aborted) {
        syncOrderAfterMutation({ queryClient, orderId }).catch(() => {});
      }
      toast.error(t(assignErrorToastKey(error)));
    },
  });
}
