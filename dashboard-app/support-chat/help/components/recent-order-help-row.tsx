/*
 * Shows one order as a row with its two addresses, status and fare, and wraps that row in the help
 * menu as its trigger. The context decides which orders page the links lead to and which help
 * center collection is offered. Viewing the order and reporting an issue both go to that page;
 * reporting only adds a parameter.
 */
import { ChevronRight, Package } from "lucide-react";
import { formatMoneyValue, useDashboardRouter } from "#app/runtime";
import { helpCenterCollectionFor } from "#app/support-chat/cases";
import { OrderHelpMenu } from "#app/support-chat/cases/overlays";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { HELP_WORKSPACE_PATHS, type HelpContext, orderHelpStatusKey } from "../rules/help-workspace";

/** One of the latest orders. It opens everything that helps with it. */
export function RecentOrderHelpRow({ order, context }: { order: Order; context: HelpContext }) {
  const t = useTranslations("helpSupport");
  const locale = useLocale();
  const router = useDashboardRouter();
  // With || an empty address falls back to the translated text too, not just a missing one.
  const pickup = order.pickup?.address || t("unknownPickup");
  const dropoff = order.dropoff?.address || t("unknownDropoff");
  const status = t(`status.${orderHelpStatusKey(order)}`);
  // The id is encoded so that its characters cannot end the parameter: "a&b" becomes
  // "?orderId=a%26b". As the address already has its question mark, the report link can simply
  // append "&support=report".
  const orderHref = `${HELP_WORKSPACE_PATHS[context].orders}?orderId=${encodeURIComponent(order.id)}`;
  return (
    <li>
      <OrderHelpMenu
        orderId={order.id}
        orderLabel={`${pickup} → ${dropoff}`}
        orderStatusLabel={status}
        canReportIssue
        onReportIssue={() => router.push(`${orderHref}&support=report`)}
        helpCenterCollection={helpCenterCollectionFor(context)}
        viewOrderHref={orderHref}
        align="start"
      >
        <button
          type="button"
          className="flex min-h-19 w-full items-center gap-3 px-5 py-3 text-start outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset"
        >
          <Package aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
          <span className="flex min-w-0 flex-1 flex-col">
            <span className="truncate font-medium">{pickup}</span>
            <span className="truncate">{dropoff}</span>
            <span className="text-trovela-grey text-xs">
              {status} · {formatMoneyValue(order.fareTotal, locale, "-")}
            </span>
          </span>
          <ChevronRight aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
        </button>
      </OrderHelpMenu>
    </li>
  );
}
