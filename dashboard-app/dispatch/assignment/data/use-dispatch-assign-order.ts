import { Code, ConnectError } from "@connectrpc/connect";
import { useMutation } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { scheduleOrderMutationSync, syncOrderAfterMutation } from "#app/orders";
import { dispatchTransport as transport } from "#app/runtime";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { assignErrorToastKey } from "../rules/assign-failures";

/** Lets the platform choose a driver for an order. */
export function useDispatchAssignOrder() {
  const t = useTranslations("fleetDispatch");
  const queryClient = useQueryClient();
  return useMutation(DispatchService.method.assign, {
    transport,
    meta: { silent: true },
    onSuccess: ({ order }, { orderId }) => scheduleOrderMutationSync({ queryClient, order, orderId }),
    onError: (error, { orderId }) => {
      if (ConnectError.from(error).code === Code.Aborted) {
        syncOrderAfterMutation({ queryClient, orderId }).catch(() => {});
      }
      toast.error(t(assignErrorToastKey(error)));
    },
  });
}
