import { createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { dropAvailableOrder, formatOrderReference, readOrderBack, scheduleOrderMutationSync } from "#app/orders";
import { isClaimedBy } from "#app/orders/carriers";
import { orderTransport, useOnboardingStatus, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { isUnanswered } from "#app/runtime/queries";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { buildClaimMarketplaceOrderRequest } from "../rules/claim-requests";

const orders = createClient(OrderService, orderTransport);

type Answer = { order?: Order | undefined };

type OrderDeed = {
  done: "claimed" | "autoAssigned";
  send: (order: Order) => Promise<Answer>;
  /** What the order shows afterwards, also where the answer was lost. A colleague's deed is another one. */
  isDone: (order: Order, by: { organizationId: string; userId: string | undefined }) => boolean;
};

function useOrderDeed({ done, send, isDone }: OrderDeed) {
  const t = useTranslations("fleetDispatch.toast");
  const tBoard = useTranslations("dispatchBoard");
  const queryClient = useQueryClient();
  const organizationId = useOnboardingStatus().data?.activeOrganizationId ?? "";
  const userId = useSession().data?.user.id;
  return useChange({
    send: (order: Order) => send(order),
    ifUnanswered: ({ id }): Promise<Answer | undefined> =>
      readOrderBack(id, (now) => isDone(now, { organizationId, userId })),
    movesList: done === "claimed" ? ({ id }) => id : undefined,
    onSuccess({ order }, { id }) {
      dropAvailableOrder(queryClient, id);
      scheduleOrderMutationSync({ queryClient, orderId: id, ...(order && { order }) });
      const name = order?.assignment?.snapshotName;
      toast.success(t(done), { description: name && tBoard("moved", { reference: formatOrderReference(id), name }) });
    },
    onError(error, { id }) {
      scheduleOrderMutationSync({ queryClient, orderId: id });
      // Who has heard nothing from the platform cannot know whether somebody was faster.
      const claimError = isUnanswered(error) ? "claimUnanswered" : "claimError";
      toast.error(t(done === "claimed" ? claimError : "assignError"));
    },
  });
}

/** Takes an order from the marketplace before somebody else does. Its driver is named later. */
export const useClaimMarketplaceOrder = () =>
  useOrderDeed({
    done: "claimed",
    send: async (order) => orders.claimMarketplaceOrder(buildClaimMarketplaceOrderRequest(order.id, order)),
    isDone: (order, { organizationId }) => isClaimedBy(order, organizationId),
  });

/** Lets the platform pick a driver for an order that the fleet has taken. */
export const useAutoAssignMarketplaceOrder = () =>
  useOrderDeed({
    done: "autoAssigned",
    send: ({ id, etag }) => orders.autoAssignMarketplaceOrder({ id, etag }),
    isDone: ({ assignment }, { userId }) => assignment?.assignedBy === userId,
  });
