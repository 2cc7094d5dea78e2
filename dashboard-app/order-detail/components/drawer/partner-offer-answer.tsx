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
type Choice = { order: Order; decision: Decision; declineReason?: string };

/** An order that was offered is gone for whoever has declined it. */
async function readAnswer({ id }: Order, decision: Decision): Promise<Answer | undefined> {
  try {
    return await readOrderBack(id, (now) => carrierEngagementState(now.carrierEngagement) === ANSWERED[decision]);
  } catch (error) {
    if (decision === "decline" && isGone(error)) return {};
    throw error;
  }
}

/** An offer that the partner has taken back is not found any more. */
const isStale = (error: unknown) => [Code.Aborted, Code.NotFound].includes(ConnectError.from(error).code);

/**
 * Takes orders that other fleets offer, or leaves them. A list of offers has one for all, so that a second press doesn't answer
 * the next offer. Nothing is left to be seen of an order that was declined, or is not offered any more: what shows it may close.
 */
export function useAnswerPartnerOffer(onAnswered: (isOver: boolean) => void) {
  const t = useTranslations("carrierEngagement");
  const queryClient = useQueryClient();
  // By then, the drawer may show another order.
  const isShown = useIsShown();
  return useChange({
    send: ({ order, decision, ...said }: Choice): Promise<Answer> =>
      orderService.answerCarrierOffer(carrierAnswerRequest(order, decision, said)),
    ifUnanswered: ({ order, decision }) => readAnswer(order, decision),
    movesList: ({ order }) => order.id,
    onSuccess: (result, { order, decision }) => {
      scheduleOrderMutationSync({ queryClient, order: result.order, orderId: order.id });
      toast.success(t(decision === "accept" ? "accepted" : "declined"));
      onAnswered(decision === "decline" && isShown());
    },
    onError: (error) => {
      toast.error(t(isStale(error) ? "staleError" : "answerError"));
      if (isStale(error)) onAnswered(ConnectError.from(error).code === Code.NotFound && isShown());
    },
  });
}

type PartnerOfferAnswerProps = { order: Order; change: ReturnType<typeof useAnswerPartnerOffer> };

/** The buttons with which an offered order is taken or left. */
export function PartnerOfferAnswer({ order, change }: PartnerOfferAnswerProps) {
  const t = useTranslations("carrierEngagement");
  const [isDeclining, setIsDeclining] = useState(false);
  const isPending = change.isPending && change.variables.order.id === order.id;
  const decline = (declineReason: string) =>
    change.mutate(
      { order, decision: "decline", declineReason },
      {
        onSuccess: () => setIsDeclining(false),
        onError: (error) => isStale(error) && setIsDeclining(false),
      },
    );
  const contractorName = order.carrierEngagement?.contractorName;
  return (
    <div className="flex gap-2">
      <Button size="chat" disabled={isPending} onClick={() => change.mutate({ order, decision: "accept" })}>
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
        onDecline={decline}
        onClose={() => setIsDeclining(false)}
      />
    </div>
  );
}
