/*
 * Shows an order as a single line: its headline with the time beside it, or the time alone when
 * showRoute is false. The order comes from useOrderDetail by id, and nothing is rendered until it
 * is there with both a pickup and a dropoff address. With an href the same content becomes a link
 * with an arrow; without one it is a plain block.
 */
import { ChevronRight } from "lucide-react";
import { orderHeadline, useOrderDetail } from "#app/orders";
import { DashboardLink, DISPLAY_TIME_ZONE, useToday } from "#app/runtime";
import { formatChatDayTime } from "#app/support-chat/messages";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

type OrderRouteStripProps = { orderId: string; href?: string | undefined; showRoute?: boolean; className?: string };

/** The order that a chat is about, in one line. */
export function OrderRouteStrip({ orderId, href, showRoute = true, className }: OrderRouteStripProps) {
  const t = useTranslations("supportChat");
  const tOrder = useTranslations("orderSheet.stopDetails");
  const locale = useLocale();
  const order = useOrderDetail(orderId).data?.order;
  // Has to stay above the early return below, since React needs the same hooks in the same order
  // on each render.
  useToday(DISPLAY_TIME_ZONE);
  if (!order?.pickup?.address || !order.dropoff?.address) return null;
  // An empty result from the formatter also falls through to the "asap" label, because || is used
  // and not ??.
  const time = formatChatDayTime(order.scheduledTime, locale, t("today")) || tOrder("asap");
  const look = cn("flex items-center gap-3 border-b px-6 py-2 text-sm", className);
  const content = (
    <>
      <span className="min-w-0 flex-1 truncate">{showRoute ? orderHeadline(order) : time}</span>
      {showRoute && <span className="shrink-0 text-trovela-grey text-xs">{time}</span>}
    </>
  );
  if (!href) return <div className={look}>{content}</div>;
  return (
    <DashboardLink href={href} className={cn(look, "hover:bg-trovela-surface")}>
      {content}
      <ChevronRight aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
    </DashboardLink>
  );
}
