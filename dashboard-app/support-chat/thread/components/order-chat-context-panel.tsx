/*
 * Renders the panel beside an order's chat with the stops of the route, a link to the order and
 * the participants. The order is read here by its id and the stops are derived from it. Label,
 * link and participants come from the caller, so they appear without waiting for that read.
 */
import { useOrderDetail, useOrderRouteStops } from "#app/orders";
import { DashboardLink, DISPLAY_TIME_ZONE, hasFailedToLoad } from "#app/runtime";
import type { Participant } from "#sdk/gen/communications/v1/participants_pb";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn, Skeleton } from "#ui/foundation";
import { ChatParticipantList } from "./chat-participant-list";

type OrderChatContextPanelProps = {
  orderId: string;
  orderLabel: string;
  /**
   * Without it the link is left out and the rest of the panel stays the same.
   */
  href?: string | undefined;
  participants: readonly Participant[];
};

/** What an order's chat is about: the stops, and who takes part. */
export function OrderChatContextPanel({ orderId, orderLabel, href, participants }: OrderChatContextPanelProps) {
  const t = useTranslations("dashboardInbox.thread");
  const tInfo = useTranslations("chatInfo");
  const order = useOrderDetail(orderId);
  // Called on each render, also before the order has arrived, since a hook must not be skipped.
  // Its result is then used as a list whose length decides whether stops are drawn.
  const stops = useOrderRouteStops(order.data?.order, DISPLAY_TIME_ZONE);
  // The placeholders need a pending read that has not failed, so after a failure they do not stand
  // there for good. Stops are numbered by their place in the list, so the first shows 1 whatever
  // its waypointIndex, which serves only as the key. A stop without a name shows its address as
  // the heading and does not repeat it below. The dashed line leads on to the next stop and is
  // hidden on the last.
  return (
    <aside className="thin-scrollbar flex w-80 flex-col gap-5 overflow-y-auto border-s bg-trovela-surface p-5">
      <section className="flex flex-col gap-4">
        <h2 className="font-semibold">{orderLabel}</h2>
        {order.isPending && !hasFailedToLoad(order) && (
          <div aria-busy="true" className="flex flex-col gap-3">
            <Skeleton className="h-10 w-full" />
            <Skeleton className="h-10 w-full" />
          </div>
        )}
        {stops.length > 0 && (
          <ol className="flex flex-col">
            {stops.map(({ waypointIndex, name, address, timeWindowLabel }, index) => (
              <li key={waypointIndex} className="group/stop relative flex gap-3 pb-4 last:pb-0">
                <span
                  aria-hidden="true"
                  className="absolute start-2.5 top-5 bottom-0 border-trovela-grey-muted border-s border-dashed group-last/stop:hidden"
                />
                <span className="z-1 flex size-5 shrink-0 items-center justify-center rounded-full bg-trovela-navy font-semibold text-caps text-white">
                  {index + 1}
                </span>
                <div className="min-w-0 text-xs">
                  <p className="truncate font-medium text-sm leading-5">{name || address}</p>
                  {name && <p className="text-trovela-grey">{address}</p>}
                  {timeWindowLabel && <p className="font-medium tabular-nums">{timeWindowLabel}</p>}
                </div>
              </li>
            ))}
          </ol>
        )}
        {href && (
          <DashboardLink href={href} className={cn(buttonVariants({ variant: "outline", size: "chat" }), "self-start")}>
            {t("viewOrder")}
          </DashboardLink>
        )}
      </section>
      <section className="border-t pt-5">
        <h2 className="pb-3 font-semibold text-caps text-trovela-grey uppercase">{tInfo("participants")}</h2>
        <ChatParticipantList participants={participants} orderConversation />
      </section>
    </aside>
  );
}
