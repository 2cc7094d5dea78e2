import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { readOrderBack, scheduleOrderMutationSync } from "#app/orders";
import { carrierAnswerRequest, carrierEngagementState } from "#app/orders/carriers";
import { orderTransport, useIsShown } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { isGone } from "#app/runtime/queries";
import { DeclineDialog } from "#app/runtime/records";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { toast } from "#ui/toast";

const orderService = createClient(OrderService, orderTransport);

const ANSWERED = { accept: "accepted", decline: "declined" } as const;
type Decision = keyof typeof ANSWERED;
type Answer = { order?: Order | undefined };
type Choice = { decision: Decision; declineReason?: string };

type PartnerOfferAnswerProps = {
  order: Order;
  /** Nothing is left to be seen of an order that was declined, or is not offered any more: what shows it may close. */
  onAnswered: (isOver: boolean) => void;
};

/** An order that was offered is gone for whoever has declined it. */
async function readAnswer({ id }: Order, decision: Decision): Promise<Answer | undefined> {
  try {
    return await readOrderBack(id, (now) => carrierEngagementState(now.carrierEngagement) === ANSWERED[decision]);
  } catch (error) {
    if (decision === "decline" && isGone(error)) return {};
    throw error;
  }
}

/** Takes an order that another fleet offers, or leaves it. */
export function PartnerOfferAnswer({ order, onAnswered }: PartnerOfferAnswerProps) {
  const t = useTranslations("carrierEngagement");
  const queryClient = useQueryClient();
  const [isDeclining, setIsDeclining] = useState(false);
  // By then, the drawer may show another order.
  const isShown = useIsShown();
  const { mutate: answer, isPending } = useChange({
    send: ({ decision, ...said }: Choice): Promise<Answer> =>
      orderService.answerCarrierOffer(carrierAnswerRequest(order, decision, said)),
    ifUnanswered: ({ decision }) => readAnswer(order, decision),
    onSuccess: (result, { decision }) => {
      setIsDeclining(false);
      scheduleOrderMutationSync({ queryClient, order: result.order, orderId: order.id });
      toast.success(t(decision === "accept" ? "accepted" : "declined"));
      onAnswered(decision === "decline" && isShown());
    },
    onError: (error) => {
      // An offer that the partner has taken back is not found any more.
      const { code } = ConnectError.from(error);
      const isStale = [Code.Aborted, Code.NotFound].includes(code);
      toast.error(t(isStale ? "staleError" : "answerError"));
      if (!isStale) return;
      setIsDeclining(false);
      onAnswered(code === Code.NotFound && isShown());
    },
  });
  const contractorName = order.carrierEngagement?.contractorName;
  return (
    <div className="flex gap-2">
      <Button size="chat" disabled={isPending} onClick={() => answer({ decision: "accept" })}>
        {t("accept")}
      </Button>
      <Button size="chat" variant="ghost" disabled={isPending} onClick={() => setIsDeclining(true)}>
        {t("decline")}
      </Button>
      <DeclineDialog
        open={isDeclining}
        title={t("decline")}
        description={contractorName && t("from", { name: contractorName })}
        reasonLabel={t("declineReason")}
        confirmLabel={t("decline")}
        cancelLabel={t("cancel")}
        isBusy={isPending}
        onDecline={(declineReason) => answer({ decision: "decline", declineReason })}
        onClose={() => setIsDeclining(false)}
      />
    </div>
  );
}
