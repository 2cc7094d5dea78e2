import { Code, ConnectError } from "@connectrpc/connect";
import { useMutation } from "@connectrpc/connect-query";
import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useCompanyRulesBlockToast } from "#app/fleet/company-rules";
import { orderQueryKeys, scheduleOrderMutationSync, syncOrderAfterMutation } from "#app/orders";
import { orderTransport as transport } from "#app/runtime";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

const { assignInternalOrder, assignMarketplaceOrder } = OrderService.method;

type AssignAnswer = { order?: Order | undefined; proofOfDeliveryUploadInvite?: object | undefined };

function showAnswer(queryClient: QueryClient, { order, proofOfDeliveryUploadInvite }: AssignAnswer, id = ""): void {
  scheduleOrderMutationSync({ queryClient, order, orderId: id });
  const orderId = order?.id || id;
  if (proofOfDeliveryUploadInvite && orderId) {
    queryClient.invalidateQueries({ queryKey: orderQueryKeys.podInvites(orderId) });
  }
}

/** Says why nobody got the order. */
function useAssignFailure() {
  const t = useTranslations("fleetDispatch.toast");
  const queryClient = useQueryClient();
  const showBlock = useCompanyRulesBlockToast();
  return async (error: unknown, { id, carrierOffer }: { id?: string; carrierOffer?: object }) => {
    const { code } = ConnectError.from(error);
    // The screen should show the order as it is when it speaks of a change.
    if (code === Code.Aborted) await syncOrderAfterMutation({ queryClient, orderId: id }).catch(() => {});
    if (showBlock(error)) return;
    if (code === Code.Aborted) toast.error(t("staleOrder"));
    else toast.error(t(code === Code.FailedPrecondition && carrierOffer ? "carrierOfferNotAllowed" : "assignError"));
  };
}

/** Gives a fleet's own order to a driver, to somebody outside, or offers it to another carrier. */
export function useAssignInternalOrder() {
  const queryClient = useQueryClient();
  const onError = useAssignFailure();
  return useMutation(assignInternalOrder, {
    transport,
    meta: { silent: true },
    onSuccess: (answer, { id }) => showAnswer(queryClient, answer, id),
    onError: (error, { id, carrierOffer }) => onError(error, { id, carrierOffer }),
  });
}

/** The same for orders that the fleet has from the marketplace or from a partner. */
export function useAssignMarketplaceOrder() {
  const queryClient = useQueryClient();
  const onError = useAssignFailure();
  return useMutation(assignMarketplaceOrder, {
    transport,
    meta: { silent: true },
    onSuccess: (answer, { id }) => showAnswer(queryClient, answer, id),
    onError: (error, { id, carrierOffer }) => onError(error, { id, carrierOffer }),
  });
}
