/*
 * Shows who got an order's newest link, with a button that opens the history. Row and dialog share
 * the result of one useOrderLinks call, so opening the dialog needs no query of its own.
 */
import { History } from "lucide-react";
import { useState } from "react";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { OrderSheetRow, useTimestampFormat } from "../drawer-parts";
import { orderLinkCard } from "./order-link-card";
import { PodShareHistoryDialog } from "./pod-share-history-dialog";
import { useOrderLinks } from "./use-order-links";

/** Who got a link to an order last, and the way to all of them. */
export function OrderLinksRow({ orderId }: { orderId: string }) {
  const t = useTranslations("fleetInternalOrders.podShare");
  const formatTimestamp = useTimestampFormat();
  const [isOpen, setOpen] = useState(false);
  const links = useOrderLinks(orderId);
  const { data: history } = links;
  // The list comes newest first, so the first entry is the latest. It is undefined both while
  // loading and for an empty list.
  const latest = history?.[0];
  if (!latest) {
    // Loading and empty lists show nothing, and only a failure is reported. If a later fetch fails
    // while older links are still held, the row goes on showing the latest of those.
    if (!hasFailedToLoad(links)) return null;
    return (
      <OrderSheetRow label={t("sectionTitle")}>
        <p role="alert" className="text-destructive">
          {t("historyError")}
        </p>
      </OrderSheetRow>
    );
  }
  return (
    <OrderSheetRow label={t("sectionTitle")}>
      <div className="flex flex-wrap items-center gap-2">
        <p className="min-w-40 flex-1 break-words">{orderLinkCard(latest).recipient || t("linkLabel")}</p>
        <Button variant="outline" size="chat" onClick={() => setOpen(true)}>
          <History aria-hidden="true" />
          {t("historyAction")}
        </Button>
      </div>
      <PodShareHistoryDialog
        open={isOpen}
        onOpenChange={setOpen}
        history={history}
        isLoading={links.isLoading}
        isError={links.isError}
        formatTimestamp={formatTimestamp}
      />
    </OrderSheetRow>
  );
}
