/*
 * Lists the links to an order in a dialog, one entry for each invite. It fetches nothing itself:
 * the list, the loading and error flags and the time formatter come from the caller. One of four
 * bodies is shown, tested in the order loading, error, empty, list, so an error hides links that
 * were passed along with it. Each entry gets its status, recipient and channels from
 * orderLinkCard.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { History, X } from "lucide-react";
import type { ReactNode } from "react";
import type { ProofOfDeliveryUploadInvite } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge, Button, Spinner } from "#ui/foundation";
import { Dialog, DialogClose, DialogContent, DialogTitle } from "#ui/overlays";
import { orderLinkCard } from "./order-link-card";

export type PodShareHistoryDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  history: readonly ProofOfDeliveryUploadInvite[];
  isLoading: boolean;
  isError: boolean;
  /**
   * Has to accept a missing time and return an empty text for it, because the entries test the
   * result to see whether there is a date.
   */
  formatTimestamp: (time: Timestamp | undefined) => string;
};

/** The links to an order that were sent to drivers and recipients outside the platform. */
export function PodShareHistoryDialog({
  open,
  onOpenChange,
  history,
  isLoading,
  isError,
  formatTimestamp,
}: PodShareHistoryDialogProps) {
  const t = useTranslations("fleetInternalOrders.podShare");
  // Shared by the loading and empty bodies. The status role has screen readers announce it
  // politely, while the error uses the more urgent alert.
  const note = (text: ReactNode) => (
    <p role="status" className="flex items-center gap-2 text-sm text-trovela-grey">
      {text}
    </p>
  );
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent showCloseButton={false} className="max-w-160">
        <div className="flex items-center gap-2">
          <History aria-hidden="true" className="size-5" />
          <DialogTitle className="flex-1">{t("historyTitle")}</DialogTitle>
          <DialogClose
            render={<Button variant="ghost" size="icon" className="size-9" aria-label={t("historyClose")} />}
          >
            <X aria-hidden="true" className="size-4" />
          </DialogClose>
        </div>
        {isLoading ? (
          note(
            <>
              <Spinner className="size-4" />
              {t("historyLoading")}
            </>,
          )
        ) : isError ? (
          <p role="alert" className="text-destructive text-sm">
            {t("historyError")}
          </p>
        ) : history.length === 0 ? (
          note(t("historyEmpty"))
        ) : (
          <ul className="flex flex-col gap-3">
            {history.map((invite) => (
              <OrderLinkEntry key={invite.id} invite={invite} formatTimestamp={formatTimestamp} />
            ))}
          </ul>
        )}
      </DialogContent>
    </Dialog>
  );
}

type OrderLinkEntryProps = {
  invite: ProofOfDeliveryUploadInvite;
  /**
   * Taken from the dialog's props, so the two signatures cannot drift apart.
   */
  formatTimestamp: PodShareHistoryDialogProps["formatTimestamp"];
};

function OrderLinkEntry({ invite, formatTimestamp }: OrderLinkEntryProps) {
  const t = useTranslations("fleetInternalOrders.podShare");
  // A link that is both revoked and expired shows as revoked. One sent by email that also lists
  // LINK shows only "email", whereas LINK alone gives "link".
  const { status, recipient, channels } = orderLinkCard(invite);
  const created = formatTimestamp(invite.createdAt);
  const opened = formatTimestamp(invite.lastAccessedAt);
  // The creation date has a wording of its own for an unknown time, while a link without an
  // opening time just leaves its entry empty.
  const dates = [
    created ? t("historyCreated", { date: created }) : t("historyCreatedUnknown"),
    opened && t("historyLastOpened", { date: opened }),
  ];
  return (
    <li className="flex flex-col gap-2 rounded-lg border p-3 text-sm">
      <div className="flex items-start justify-between gap-3">
        <p className="min-w-0 break-words font-medium">{recipient || t("deliveryLinkOnly")}</p>
        <Badge variant={status === "active" ? "default" : "outline"}>{t(`historyStatus.${status}`)}</Badge>
      </div>
      <p className="text-trovela-grey text-xs">{joinFacts(dates)}</p>
      <div className="flex flex-wrap gap-1.5">
        {invite.orderExecution && <Badge variant="secondary">{t("entireOrder")}</Badge>}
        {channels.map((channel) => (
          <Badge key={channel} variant="outline">
            {t(`methods.${channel}`)}
          </Badge>
        ))}
      </div>
    </li>
  );
}
