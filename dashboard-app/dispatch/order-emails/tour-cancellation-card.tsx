/*
 * Tells the dispatcher that a customer has cancelled a tour and offers to cancel its order as
 * well. The order is read by its id, and its status decides the text, the chip and whether the
 * cancel button appears. The button opens a dialog; once that succeeds, the order is read again
 * and the parent receives the outcome in words.
 */
import { useState } from "react";
import { isSettledByFleet, orderStatusKeyOfEnum, useOrderDetail } from "#app/orders";
import { createLazyClientComponent, DashboardLink } from "#app/runtime";
import { NotRead, useOrNone } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, Skeleton } from "#ui/foundation";
import { InboxEventCard, InboxEventChip } from "./inbox-event-card";

const CancelOrderDialog = createLazyClientComponent(
  async () => (await import("#app/order-detail/components")).CancelOrderDialog,
);

type TourCancellationCardProps = {
  tourLabel: string;
  orderId: string;
  orderHref: string;
  resolved: boolean;
  onDecided: (text: string) => void;
};

/**
 * A status that is not listed here gives the dialog its "generic" variant.
 */
const VARIANTS: Record<string, "matching" | "assigned"> = { pending: "matching", accepted: "assigned" };

/** A customer has cancelled a tour; whether its order ends too is the dispatcher's decision. */
export function TourCancellationCard({
  tourLabel,
  orderId,
  orderHref,
  resolved,
  onDecided,
}: TourCancellationCardProps) {
  const t = useTranslations("dashboardInbox.thread.tourChange");
  const tOrder = useTranslations("orderSheet.unavailable");
  const reading = useOrNone(useOrderDetail(orderId), null);
  const [isCancelling, setCancelling] = useState(false);
  const order = reading.data?.order;
  const status = order && orderStatusKeyOfEnum(order.status);
  const isCancelled = status === "cancelled";
  // An order that has not been read has no status and does not count as open, so there is no
  // cancel button and no amber border until it arrives. Every status besides cancelled and
  // completed counts as open.
  const isOpen = status !== undefined && !isCancelled && status !== "completed";
  // Either source is enough: the parent's word, or an order that turns out to be cancelled
  // already.
  const isDone = resolved || isCancelled;
  // While an order with an id has no data, NotRead stands in place of this text. The first case is
  // therefore seen when the id is empty or the answer holds no order.
  const text = !order
    ? t("cancelledNoOrder")
    : isCancelled
      ? t("orderAlreadyCancelled")
      : t(isOpen ? "cancelledMessage" : "orderCompleted");
  return (
    <InboxEventCard
      title={t("titleCancelled")}
      tourLabel={tourLabel}
      attention={isOpen && !resolved}
      chip={
        <InboxEventChip tone={isDone ? "done" : "review"}>{t(isDone ? "chipCancelled" : "chipReview")}</InboxEventChip>
      }
    >
      {reading.data === undefined && orderId ? (
        <NotRead of={reading} inline failed={tOrder("failed")} waiting={<Skeleton className="h-5 w-2/3" />} />
      ) : (
        <p>{text}</p>
      )}
      <div className="flex flex-wrap gap-2">
        {isOpen && !resolved && (
          <Button variant="destructive" size="chat" onClick={() => setCancelling(true)}>
            {t("cancelOrder")}
          </Button>
        )}
        {order && (
          <DashboardLink href={orderHref} className={buttonVariants({ variant: "outline", size: "chat" })}>
            {t("openOrder")}
          </DashboardLink>
        )}
      </div>
      {order && isCancelling && (
        <CancelOrderDialog
          open
          onOpenChange={setCancelling}
          orderId={orderId}
          isInternalOrder={isSettledByFleet(order)}
          variant={VARIANTS[status ?? ""] ?? "generic"}
          onSuccess={() => {
            // The new status removes the button even if the parent leaves resolved as it was.
            reading.refetch();
            onDecided(t("resolvedCancelled"));
          }}
        />
      )}
    </InboxEventCard>
  );
}
