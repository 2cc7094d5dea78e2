import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useCompanyRulesBlockToast } from "#app/fleet/company-rules";
import { orderQueryKeys, readOrderBack, scheduleOrderMutationSync, syncOrderAfterMutation } from "#app/orders";
import { orderTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  type AssignInternalOrderRequestSchema,
  type AssignMarketplaceOrderRequestSchema,
  type Order,
  OrderService,
} from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { type AssignRequest, type externalDriverInvite, isAssignedAs } from "../rules/assignment-requests";

const orders = createClient(OrderService, orderTransport);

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

/** Sends an assignment. After a failure the order itself says whether it took place. */
function useAssignCall<Request extends AssignRequest>(
  send: (request: Request, requestId: string) => Promise<AssignAnswer>,
) {
  const queryClient = useQueryClient();
  const onError = useAssignFailure();
  return useChange({
    send,
    ifUnanswered: (request): Promise<AssignAnswer | undefined> =>
      readOrderBack(request.id ?? "", (order) => isAssignedAs(order, request)),
    onSuccess: (answer, { id }) => showAnswer(queryClient, answer, id),
    onError,
  });
}

type InternalAssignment = Omit<
  MessageInitShape<typeof AssignInternalOrderRequestSchema>,
  "$typeName" | "proofOfDeliveryUploadInvite"
> & { proofOfDeliveryUploadInvite?: ReturnType<typeof externalDriverInvite> | undefined };

/** Gives a fleet's own order to a driver, to somebody outside, or offers it to another carrier. */
export const useAssignInternalOrder = () =>
  useAssignCall(({ proofOfDeliveryUploadInvite: invite, ...request }: InternalAssignment, requestId) =>
    orders.assignInternalOrder({
      ...request,
      ...(invite && { proofOfDeliveryUploadInvite: { ...invite, requestId } }),
    }),
  );

/** The same for orders that the fleet has from the marketplace or from a partner. */
export const useAssignMarketplaceOrder = () =>
  useAssignCall((request: MessageInitShape<typeof AssignMarketplaceOrderRequestSchema>) =>
    orders.assignMarketplaceOrder(request),
  );
