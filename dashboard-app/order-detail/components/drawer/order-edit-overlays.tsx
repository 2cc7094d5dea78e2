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
import { type MissingContact, type OrderPricingView, orderStatusKeyOfEnum } from "#app/orders";
import {
  MarketplaceClaimStatus,
  type Order,
  type OrderRouteProgress,
  RouteRevisionActor,
} from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import type { OrderViewer, policyFor } from "../use-order-viewer";

/** The forms that change an order. One is open at a time. */
export type OrderEditOverlay =
  "editDetails" | "editRoute" | "sellPrice" | "buyPrice" | "vehicle" | "release" | "orderLink";

type OrderEditButtonsProps = {
  order: Order;
  policy: ReturnType<typeof policyFor>;
  viewer: OrderViewer;
  onOpen: (overlay: OrderEditOverlay) => void;
};

/** A fleet can give back what it took from the marketplace, until the goods are on board. */
function canRelease({ marketplaceClaim: claim, status }: Order, { organizationId }: OrderViewer): boolean {
  const isHeld = claim?.status === MarketplaceClaimStatus.CLAIMED || claim?.status === MarketplaceClaimStatus.ASSIGNED;
  return isHeld && claim.organizationId === organizationId && orderStatusKeyOfEnum(status) === "accepted";
}

/** The buttons that open these forms, for an order that is not over yet. */
export function OrderEditButtons({ order, policy, viewer, onOpen }: OrderEditButtonsProps) {
  const t = useTranslations();
  return (
    <>
      {policy.canEditDetails ? (
        <Button variant="outline" size="chat" onClick={() => onOpen("editDetails")}>
          <PencilLine aria-hidden="true" />
          {t("orderEdit.action")}
        </Button>
      ) : (
        policy.canEditRoute && (
          <Button variant="outline" size="chat" onClick={() => onOpen("editRoute")}>
            <Route aria-hidden="true" />
            {t("fleetDispatch.routeRevision.title")}
          </Button>
        )
      )}
      {policy.kind === "fleet-dispatcher" && canRelease(order, viewer) && (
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
  overlay: OrderEditOverlay | undefined;
  /** The details are edited to add it. */
  missingContact: MissingContact | undefined;
  onClose: () => void;
  onChanged: () => void;
};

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
  const release = useReleaseMarketplaceClaim(order);
  const dialog = (name: OrderEditOverlay) => ({
    open: overlay === name,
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
            await release.mutateAsync(accepted);
            onChanged();
          }}
        />
      )}
    </>
  );
}
