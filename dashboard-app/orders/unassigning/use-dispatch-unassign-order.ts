import { useMutation } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { isAuthRecoveryError, dispatchTransport as transport } from "#app/runtime";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { scheduleOrderMutationSync } from "../data/order-cache";

/** Takes the driver off an order. */
export function useDispatchUnassignOrder({ errorToast = true }: { errorToast?: boolean } = {}) {
  const t = useTranslations("fleetDispatch.toast");
  const queryClient = useQueryClient();
  return useMutation(DispatchService.method.unassign, {
    transport,
    meta: { silent: true },
    onSuccess: ({ order }, { orderId }) => scheduleOrderMutationSync({ queryClient, order, orderId }),
    onError: (error) => {
      // The way back to a lost session is offered elsewhere.
      if (errorToast && !isAuthRecoveryError(error)) toast.error(t("unassignError"));
    },
  });
}
