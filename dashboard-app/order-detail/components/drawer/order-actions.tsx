/*
 * Renders the bar of buttons that act on the order as a whole: sharing a tracking link, going to
 * dispatch, whatever the parent passes as children, and cancelling. Permissions come in as props
 * and are narrowed here by the current path and the order's status. The parent holds whether the
 * cancel dialog is open, so a button outside this bar can open it too.
 */
import { Route, Share2 } from "lucide-react";
import type { ReactNode } from "react";
import { cancellationVariant, orderStatusKeyOfEnum, useTrackingLink } from "#app/orders";
import { DashboardLink, useDashboardPlatform, usePathname } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import { CancelOrderDialog } from "../cancel-order-dialog";
import { OrderSheetActionBar } from "./order-sheet-parts";

type OrderActionsProps = {
  order: Order;
  isInternal: boolean;
  canShareTracking: boolean;
  canOpenDispatch: boolean;
  canCancelOrder: boolean;
  isCancelling: boolean;
  onCancellingChange: (isCancelling: boolean) => void;
  /** Offered before an order is cancelled. */
  onPriorityFee?: (() => void) | undefined;
  onEdit?: (() => void) | undefined;
  onChanged: () => void;
  /** What else can be done, between sharing and cancelling. */
  children?: ReactNode;
};

/** What can be done with an order as a whole. */
export function OrderActions({
  order,
  isInternal,
  canShareTracking,
  canOpenDispatch,
  canCancelOrder,
  isCancelling,
  onCancellingChange,
  onPriorityFee,
  onEdit,
  onChanged,
  children,
}: OrderActionsProps) {
  const t = useTranslations("orderSheet.actions");
  const tDetail = useTranslations("orderDetail");
  const tHeader = useTranslations("fleetHeader.tabs");
  // On the dispatch page itself the link would only lead back to where the user already is, so it
  // is left out there whatever the permission says.
  const leadsToDispatch = usePathname() !== "/fleet/dispatch" && canOpenDispatch;
  const { clipboard } = useDashboardPlatform();
  // isPending covers the request for the link and disables the button meanwhile, so a second click
  // cannot ask for another one.
  const { mutateAsync: createLink, isPending } = useTrackingLink();
  // Goods that are on the road are returned, not cancelled.
  const isCancellable = canCancelOrder && ["pending", "accepted"].includes(orderStatusKeyOfEnum(order.status));
  // The cancel dialog is rendered inside the bar, so returning null takes it away as well, even
  // while isCancelling is true.
  if (!canShareTracking && !leadsToDispatch && !isCancellable && !children) return null;

  const share = async () => {
    try {
      const url = await createLink(order.id);
      // A request that succeeds without a URL gets a notice instead of an error, and the clipboard
      // keeps what it had.
      if (!url) return void toast.info(tDetail("toast.resendUnavailable"));
      // Awaited so that a refused clipboard write ends in the catch, like a failed request, and
      // success is not reported too early.
      await clipboard.writeText(url);
      toast.success(tDetail("toast.linkCopied"));
    } catch {
      toast.error(tDetail("toast.resendFailed"));
    }
  };

  return (
    <OrderSheetActionBar>
      {canShareTracking && (
        <Button variant="outline" size="chat" disabled={isPending} onClick={share}>
          {isPending ? <Spinner className="size-4" /> : <Share2 aria-hidden="true" />}
          {t("shareTracking")}
        </Button>
      )}
      {leadsToDispatch && (
        <DashboardLink
          href={`/fleet/dispatch?orderId=${encodeURIComponent(order.id)}`}
          className={buttonVariants({ variant: "outline", size: "chat" })}
        >
          <Route aria-hidden="true" />
          {tHeader("dispatch")}
        </DashboardLink>
      )}
      {children}
      {isCancellable && (
        <Button
          variant="ghost"
          size="chat"
          className="ms-auto text-destructive hover:text-destructive"
          onClick={() => onCancellingChange(true)}
        >
          {tDetail("cancelOrder")}
        </Button>
      )}
      <CancelOrderDialog
        open={isCancelling}
        onOpenChange={onCancellingChange}
        orderId={order.id}
        isInternalOrder={isInternal}
        variant={cancellationVariant(order)}
        onSuccess={onChanged}
        onPriorityFee={onPriorityFee}
        onEdit={onEdit}
      />
    </OrderSheetActionBar>
  );
}
