/*
 * Shows the partner fleet on an order that one fleet has offered to another. The viewer's role
 * picks the content: the carrier reads whose order it is, while the contractor sees the state of
 * the offer and may withdraw it. A withdrawal goes to the order service, then updates the cached
 * order data and tells the caller through onChanged.
 */
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { carrierEngagementViewerRole, readOrderBack, scheduleOrderMutationSync } from "#app/orders";
import {
  carrierEngagementActions,
  carrierEngagementState,
  carrierWithdrawRequest,
  isOpenEngagementState,
} from "#app/orders/carriers";
import { orderTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { ConfirmDialog } from "#ui/overlays";
import { toast } from "#ui/toast";
import { OrderSheetRow } from "./order-sheet-parts";

const orderService = createClient(OrderService, orderTransport);

type PartnerOfferRowProps = { order: Order; organizationId: string; onChanged: () => void };

/** The other fleet, when one drives for another: whose order it is, or who was asked to drive it. */
export function PartnerOfferRow(props: PartnerOfferRowProps) {
  const t = useTranslations("carrierEngagement");
  const { order, organizationId } = props;
  // Viewers who are neither contractor nor carrier get no row. The withdrawal state lives in
  // HandedOrder, so it exists only for the contractor.
  const role = carrierEngagementViewerRole(order, organizationId);
  if (role === "contractor") return <HandedOrder {...props} />;
  if (role !== "carrier") return null;
  return (
    <OrderSheetRow label={t("partner")}>
      <p className="break-words font-medium">{order.carrierEngagement?.contractorName}</p>
    </OrderSheetRow>
  );
}

/** Until the partner names a driver, the fleet can take its order back. */
function HandedOrder({ order, organizationId, onChanged }: PartnerOfferRowProps) {
  const t = useTranslations("carrierEngagement");
  const tOffer = useTranslations("fleetDrivers.joinRequests.offer");
  const queryClient = useQueryClient();
  // True while the confirmation is open, which happens only for an offer that was already
  // accepted.
  const [isAsked, setAsked] = useState(false);
  // A withdrawal whose answer is missing is not assumed to have failed: the order is read back and
  // checked for the state "withdrawn".
  const withdrawal = useChange({
    send: (): Promise<{ order?: Order | undefined }> =>
      orderService.withdrawCarrierOffer(carrierWithdrawRequest(order)),
    ifUnanswered: () => readOrderBack(order.id, (now) => carrierEngagementState(now.carrierEngagement) === "withdrawn"),
    onSuccess: (result) => {
      // The answer may come without an order, so the id is passed along as well to say which order
      // changed.
      scheduleOrderMutationSync({ queryClient, order: result.order, orderId: order.id });
      onChanged();
    },
    onError: (error) => {
      // Aborted signals a conflict with another change, so what is on screen may be outdated. Only
      // then does a failure call onChanged as well; other errors leave the row as it is and just
      // show a message.
      const isStale = ConnectError.from(error).code === Code.Aborted;
      toast.error(t(isStale ? "staleError" : "withdrawError"));
      if (isStale) onChanged();
    },
  });
  const { carrierEngagement: engagement, assignment } = order;
  const state = carrierEngagementState(engagement);
  if (!engagement || !state) return null;
  // With a driver assigned, the row stays only while the engagement is still open. Without one,
  // any state is shown, so a declined offer remains visible with its status.
  if (assignment && !isOpenEngagementState(state)) return null;
  // The withdraw button depends on the state: an accepted offer opens the confirmation first, any
  // other is withdrawn at once. It is disabled while the request runs, which keeps a second press
  // from sending another.
  return (
    <OrderSheetRow label={t("partner")}>
      <div className="flex flex-wrap items-center gap-2">
        <p className="min-w-40 flex-1 break-words">
          <span className="font-medium">{engagement.carrierName}</span>
          <span className="block text-trovela-grey">{t(`status.${state}`)}</span>
        </p>
        {carrierEngagementActions(order, organizationId).withdraw && (
          <>
            <Button
              variant="outline"
              size="chat"
              disabled={withdrawal.isPending}
              onClick={() => (state === "accepted" ? setAsked(true) : withdrawal.mutate())}
            >
              {withdrawal.isPending && <Spinner className="size-4" />}
              {t("withdraw")}
            </Button>
            <ConfirmDialog
              open={isAsked}
              title={tOffer("withdrawConfirmTitle")}
              description={t("alreadyAccepted", { name: engagement.carrierName })}
              cancelLabel={t("cancel")}
              confirmLabel={tOffer("withdrawConfirmAction")}
              isDestructive
              onConfirm={() => {
                // The question closes before the request starts, so progress and errors appear on
                // the row and in the toast, not in the dialog.
                setAsked(false);
                withdrawal.mutate();
              }}
              onClose={() => setAsked(false)}
            />
          </>
        )}
      </div>
    </OrderSheetRow>
  );
}
