import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { readOrderBack, scheduleOrderMutationSync } from "#app/orders";
import { carrierAnswerRequest, carrierEngagementState } from "#app/orders/carriers";
import { orderTransport, sendChange } from "#app/runtime";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { toast } from "#ui/toast";

const orderService = createClient(OrderService, orderTransport);

const ANSWERED = { accept: "accepted", decline: "declined" } as const;

type PartnerOfferAnswerProps = { order: Order; onAnswered: () => void };

/** Takes an order that another fleet offers, or leaves it. */
export function PartnerOfferAnswer({ order, onAnswered }: PartnerOfferAnswerProps) {
  const t = useTranslations("carrierEngagement");
  const queryClient = useQueryClient();
  const { mutate: answer, isPending } = useMutation({
    mutationFn: (decision: "accept" | "decline") =>
      sendChange(
        () => orderService.answerCarrierOffer(carrierAnswerRequest(order, decision)),
        () => readOrderBack(order.id, (now) => carrierEngagementState(now.carrierEngagement) === ANSWERED[decision]),
        { readAfter: "every" },
      ),
    meta: { silent: true },
    onSuccess: (result, decision) => {
      scheduleOrderMutationSync({ queryClient, order: result.order, orderId: order.id });
      toast.success(t(decision === "accept" ? "accepted" : "declined"));
      onAnswered();
    },
    onError: (error) => {
      // An offer that the partner has taken back is not found any more.
      const isStale = [Code.Aborted, Code.NotFound].includes(ConnectError.from(error).code);
      toast.error(t(isStale ? "staleError" : "answerError"));
      if (isStale) onAnswered();
    },
  });
  return (
    <div className="flex gap-2">
      <Button size="chat" disabled={isPending} onClick={() => answer("accept")}>
        {t("accept")}
      </Button>
      <Button size="chat" variant="ghost" disabled={isPending} onClick={() => answer("decline")}>
        {t("decline")}
      </Button>
    </div>
  );
}
