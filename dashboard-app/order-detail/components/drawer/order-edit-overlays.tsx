/*
 * Offers the buttons that start a change to an order and holds the dialogs that carry it out. A
 * button only reports a name through onOpen; the caller keeps that name and passes it back as
 * overlay, which opens the matching dialog. Closing runs onClose and a successful change runs
 * onChanged, so the open name lives entirely with the caller. Three of the names have a button
 * here, while the price, vehicle and link forms are opened from elsewhere.
 */
import { PencilLine, Route, Undo2 } from "lucide-react";
import {
  AssignVehicleDialog,
  BuyPriceDialog,
  InternalPriceDialog,
  OrderEditDialog,
  ReleaseOrderDialog,
  RouteRevisionDialog,
  SendOrderLinkDialog,
  useReleaseMarketplaceClaim,
} from "#app/order-detail/editing";
import type { MissingContact, OrderPricingView } from "#app/orders";
import { type Order, type OrderRouteProgress, RouteRevisionActor } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import type { policyFor } from "../use-order-viewer";
import type { OrderDrawerActions } from "./order-drawer-actions";

/** The forms that change an order. One is open at a time. */
export type OrderEditOverlay =
  "editDetails" | "editRoute" | "sellPrice" | "buyPrice" | "vehicle" | "release" | "orderLink";

/**
 * These flags also take the order's status into account, whereas the dialogs below go by policy
 * and pricing, so a button can vanish while its dialog stays mounted.
 */
type OrderEditButtonsProps = { actions: OrderDrawerActions; onOpen: (overlay: OrderEditOverlay) => void };

/** The buttons that open these forms. */
export function OrderEditButtons({ actions, onOpen }: OrderEditButtonsProps) {
  const t = useTranslations();
  return (
    <>
      {actions.canEditDetails && (
        <Button variant="outline" size="chat" onClick={() => onOpen("editDetails")}>
          <PencilLine aria-hidden="true" />
          {t("orderEdit.action")}
        </Button>
      )}
      {actions.canEditRoute && (
        <Button variant="outline" size="chat" onClick={() => onOpen("editRoute")}>
          <Route aria-hidden="true" />
          {t("fleetDispatch.routeRevision.title")}
        </Button>
      )}
      {actions.canRelease && (
        <Button variant="outline" size="chat" onClick={() => onOpen("release")}>
          <Undo2 aria-hidden="true" />
          {t("fleetDispatch.releaseDialog.confirm")}
        </Button>
      )}
    </>
  );
}

type OrderEditOverlaysProps = {
  order: Order;
  policy: ReturnType<typeof policyFor>;
  pricing: OrderPricingView;
  routeProgress: OrderRouteProgress | undefined;
  driverName: string | undefined;
  /**
   * Undefined means that no form is open. A name whose dialog isn't rendered for this viewer shows
   * nothing.
   */
  overlay: OrderEditOverlay | undefined;
  /** The details are edited to add it. */
  missingContact: MissingContact | undefined;
  onClose: () => void;
  onChanged: () => void;
};

/**
 * Most dialogs stay mounted while closed and only switch their open prop; the order link dialog is
 * mounted just while it is open, so it starts afresh each time. The route dialog is left out for
 * whoever may edit the details, in step with canEditRoute, which is false for them too.
 */
export function OrderEditOverlays({
  order,
  policy,
  pricing,
  routeProgress,
  driverName,
  overlay,
  missingContact,
  onClose,
  onChanged,
}: OrderEditOverlaysProps) {
  // Called on every render, even where no release dialog follows, because hooks can't be called
  // conditionally.
  const release = useReleaseMarketplaceClaim(order);
  // Builds the props the dialogs share. With overlay "vehicle", dialog("vehicle") gives open true
  // and the other names give false, which keeps it to one form at a time.
  const dialog = (name: OrderEditOverlay) => ({
    open: overlay === name,
    // Only closing is passed on: true stops at the ||, false goes on to onClose.
    onOpenChange: (isOpen: boolean) => isOpen || onClose(),
    onSuccess: onChanged,
  });
  return (
    <>
      {policy.canEditDetails && (
        <>
          <OrderEditDialog
            {...dialog("editDetails")}
            order={order}
            routeProgress={routeProgress}
            missingContact={missingContact}
          />
          <AssignVehicleDialog
            {...dialog("vehicle")}
            order={order}
            driverId={order.assignment?.memberId}
            driverUserId={order.assignment?.driverUserId}
            driverName={driverName}
          />
          {overlay === "orderLink" && <SendOrderLinkDialog {...dialog("orderLink")} order={order} />}
        </>
      )}
      {pricing.mode === "internal" && (
        <>
          <InternalPriceDialog
            {...dialog("sellPrice")}
            orderId={order.id}
            etag={order.etag}
            currency={pricing.currency}
            currentPriceCents={pricing.internalPriceCents}
            allowClear={!order.cashCollection?.required}
          />
          <BuyPriceDialog
            {...dialog("buyPrice")}
            order={order}
            currentPriceCents={pricing.buyPrice?.amountCents ?? null}
          />
        </>
      )}
      {policy.canEditRoute && !policy.canEditDetails && (
        <RouteRevisionDialog
          {...dialog("editRoute")}
          order={order}
          actor={policy.showCustomerUtilityActions ? RouteRevisionActor.CUSTOMER : RouteRevisionActor.DISPATCHER}
          routeProgress={routeProgress}
        />
      )}
      {order.marketplaceClaim && policy.kind === "fleet-dispatcher" && (
        <ReleaseOrderDialog
          {...dialog("release")}
          orderId={order.id}
          onRelease={async (accepted) => {
            // Awaited first, so a failed release rejects to the dialog and onChanged isn't
            // reached.
            await release.mutateAsync(accepted);
            onChanged();
          }}
        />
      )}
    </>
  );
}
