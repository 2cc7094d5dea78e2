import { createClient } from "@connectrpc/connect";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { scheduleOrderMutationSync } from "#app/orders";
import { orderTransport } from "#app/runtime";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { buildClaimMarketplaceOrderRequest } from "../rules/claim-requests";

const orders = createClient(OrderService, orderTransport);

type Answer = { order?: Order | undefined };

function useOrderDeed(deed: (order: Order) => Promise<Answer>, done: "claimed" | "autoAssigned") {
  const t = useTranslations("fleetDispatch.toast");
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: deed,
    meta: { silent: true },
    onSuccess({ order }, { id }) {
      scheduleOrderMutationSync({ queryClient, orderId: id, ...(order && { order }) });
      toast.success(t(done));
    },
    onError(_error, { id }) {
      scheduleOrderMutationSync({ queryClient, orderId: id });
      toast.error(t(done === "claimed" ? "claimError" : "assignError"));
    },
  });
}

/** Takes an order from the marketplace before somebody else does. Its driver is named later. */
export const useClaimMarketplaceOrder = () =>
  useOrderDeed(
    async (order) => orders.claimMarketplaceOrder(buildClaimMarketplaceOrderRequest(order.id, order)),
    "claimed",
  );

/** Lets the platform pick a driver for an order that the fleet has taken. */
export const useAutoAssignMarketplaceOrder = () =>
  useOrderDeed(({ id, etag }) => orders.autoAssignMarketplaceOrder({ id, etag }), "autoAssigned");
