/*
 * Loads one order and lays out its whole drawer, from the status header down to the history. The
 * outer component settles who is looking and whether the order is there, loading or unavailable;
 * the body then derives state, permitted actions, headline and pricing from the order and hands
 * them to the sections. State that several sections share, such as the cancel dialog, the open
 * edit form and the missing contact, lives in the body. Most changes run through one callback that
 * reloads the drawer and tells the host.
 */
import { type ReactNode, useEffect, useState } from "react";
import {
  DriverFavoriteButton,
  DriverSearch,
  OrderAttachmentsSection,
  OrderChangeSection,
  OrderIssuesSection,
  OrderLinksRow,
  OrderRatingSection,
  PackageScanList,
  PayOrderButton,
  SubcontractOrderDocumentRow,
  useDriverFavoriteToggle,
  usePriorityFee,
} from "#app/order-detail/actions";
import { ClaimedTransportCard } from "#app/order-detail/external-transport";
import {
  carriesForeignOrder,
  formatOrderReference,
  isSettledByFleet,
  type MissingContact,
  type OrderDetailContext,
  orderStatusChanges,
  parseReferenceNotes,
  shortPersonName,
} from "#app/orders";
import { carrierEngagementState, isOpenEngagementState } from "#app/orders/carriers";
import { createLazyClientComponent } from "#app/runtime";
import { Cloud4LogOrderPanelHost } from "#app/transport-documents/cloud4log";
import { AssignmentKind, type Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { DrawerLoading, DrawerTitle } from "#ui/overlays";
import { OrderDocuments } from "../documents/order-documents";
import { useIsProven } from "../documents/use-order-proof";
import { useRequireSignedDeliveryNote } from "../documents/use-update-order-pod-policy";
import { VehicleTypesProvider } from "../list/order-vehicle-type-cell";
import { OrderAgainLink } from "../order-again-link";
import { useCopiedReference } from "../use-copied-reference";
import { useOrderPricing } from "../use-order-pricing";
import { marketplaceStage, orderState } from "../use-order-state";
import { type OrderViewer, useOrderViewer } from "../use-order-viewer";
import { AssignedDriverSection } from "./assigned-driver-section";
import { CustomerLoadingTimePanel } from "./loading-time-block";
import { OrderActions } from "./order-actions";
import { OrderActivitySection } from "./order-activity-section";
import { OrderChatAction } from "./order-chat-action";
import { orderDrawerActions } from "./order-drawer-actions";
import { OrderEditButtons, type OrderEditOverlay, OrderEditOverlays } from "./order-edit-overlays";
import { OrderExtrasSection } from "./order-extras-section";
import { OrderFreightEstimate } from "./order-freight-estimate";
import { OrderGoodsPerStop } from "./order-goods-per-stop";
import { useOrderHeadline } from "./order-headline";
import { OrderPricingSection } from "./order-pricing-section";
import { OrderProgressSegments } from "./order-progress-segments";
import { OrderRouteSection } from "./order-route-section";
import { OrderSeriesRow } from "./order-series-row";
import { OrderServiceTypeSection } from "./order-service-type-section";
import { OrderReferenceChip, OrderSheetHeadline, OrderSheetRow, OrderSheetStatusHeader } from "./order-sheet-parts";
import { OrderTourSection } from "./order-tour-section";
import { OrderUnavailable } from "./order-unavailable";
import { OutsideDriverRow } from "./outside-driver-row";
import { PartnerOfferAnswer, useAnswerPartnerOffer } from "./partner-offer-answer";
import { PartnerOfferRow } from "./partner-offer-row";
import { PeopleSections } from "./people-sections";
import { isShipmentDescribed, ShipmentSummary } from "./shipment-summary";
import { useArrivalNotices } from "./use-arrival-notices";
import { useCatalogExtras } from "./use-catalog-extras";
import { useDisplayedEta } from "./use-displayed-eta";
import { useOrderDrawer } from "./use-order-drawer";
import { useShipmentSummaryLabels } from "./use-shipment-summary-labels";
import { useTimestampFormat } from "./use-timestamp-format";

/**
 * Imported only when it is rendered, so the consignment code stays out of the drawer's first load.
 * The loader returns the named component itself, not the module.
 */
const LazyOrderConsignments = createLazyClientComponent(async () => {
  const { OrderConsignments } = await import("#app/transport-documents/consignment");
  return OrderConsignments;
});

export type OrderDetailSheetContentProps = {
  orderId: string;
  onClose: () => void;
  context: OrderDetailContext;
  /**
   * Goes only into the viewer, and has its effect on the drawer from there.
   */
  variant?: "default" | "dispatch";
  /** Opens the host's own way to choose a driver. */
  onDispatchAssign?: ((order: Order) => void) | undefined;
  /**
   * Called after the drawer's own reload, so that the host can refresh what it shows, too.
   */
  onDispatchMutationSuccess?: (() => void) | undefined;
  /** The order was opened to report an issue. */
  initialSupportAction?: "report" | undefined;
  /** The form for it is open, so the address need not ask for it any more. */
  onSupportActionBegun?: (() => void) | undefined;
  /** What the order's driver does next: the stop on top, the step itself at the bottom. */
  driverExecution?: { panel?: ReactNode; action?: ReactNode } | undefined;
};

/** One order from top to bottom: where it stands, where and when, what, who, money, history. */
export default function OrderDetailSheetContent(props: OrderDetailSheetContentProps) {
  const { orderId, onClose, context, variant } = props;
  const t = useTranslations("orderDetail");
  const viewer = useOrderViewer({ context, variant, withPriceRules: true });
  // Needs the viewer, so the viewer has to be worked out first.
  const drawer = useOrderDrawer(orderId, viewer);
  const { order, policy, isLost, wasShown, hasFailed } = drawer;
  // Data comes before errors: as long as order and policy are there, the body stays, even if
  // hasFailed is set. The body is a component of its own because its many hooks need both values
  // and could not follow an early return here. Its state, such as an open form, is lost when it is
  // replaced by the loading or unavailable view.
  if (order && policy) return <OrderBody {...props} {...drawer} order={order} policy={policy} viewer={viewer} />;
  if (!hasFailed) return <DrawerLoading title={t("title")} onClose={onClose} />;
  // An order that is not lost but failed to load reads "failed". A lost one reads "lost" if it had
  // been on screen before, and "missing" if it never was.
  const reason = !isLost ? "failed" : wasShown ? "lost" : "missing";
  return <OrderUnavailable reason={reason} onRetry={drawer.refetch} onClose={onClose} />;
}

type Drawer = ReturnType<typeof useOrderDrawer>;
/**
 * Narrows order and policy to non-null, which the check before rendering guarantees, so the body
 * need not test them again.
 */
type OrderBodyProps = OrderDetailSheetContentProps &
  Drawer & { order: NonNullable<Drawer["order"]>; policy: NonNullable<Drawer["policy"]>; viewer: OrderViewer };

function OrderBody({
  order,
  policy,
  viewer,
  ops,
  activity,
  tracking,
  live,
  driver,
  vehicle,
  isInternal,
  reload,
  onClose,
  onDispatchAssign,
  onDispatchMutationSuccess,
  initialSupportAction,
  onSupportActionBegun,
  driverExecution,
}: OrderBodyProps) {
  const t = useTranslations("orderSheet");
  const tDetail = useTranslations("orderDetail");
  const tOrder = useTranslations();
  const locale = useLocale();
  const { copiedId, copy } = useCopiedReference();
  const [isHistoryOpen, setHistoryOpen] = useState(true);
  // Viewers with the customer's utility actions get an empty stage, so orderState sees nothing of
  // the marketplace for them.
  const stage = policy.showCustomerUtilityActions ? {} : marketplaceStage(order, viewer.organizationId);
  const state = orderState(order, viewer.organizationId, ops, stage);
  // Combines order, policy and viewer into what can be done now. The sections below consult both
  // this and the bare policy, so a change of permissions has to look at the two together.
  const actions = orderDrawerActions(order, policy, viewer);
  const { isOpen, isDelivered } = actions;
  const head = useOrderHeadline({
    ...{ order, state, ops, viewerKind: policy.kind, isOffered: actions.isOffered },
    isForeign: carriesForeignOrder(order, viewer.organizationId),
  });
  // At a stop, its driver reads that he is to record proofs.
  const isProven = useIsProven(order, tracking?.routeProgress?.nextWaypoint?.waypointId);
  // True when the host supplied driver steps, the proofs for the next stop exist and the driver is
  // at that stop. The subtitle is then withheld, as it would ask for something already done.
  const asksInVain = driverExecution && isProven && state.presentation.trackingStage === "at_waypoint";
  // Fetched once for two uses: the price calculation and the list of extras further down.
  const catalogExtras = useCatalogExtras(order);
  const pricing = useOrderPricing(viewer)(order, { internalOps: ops, catalogExtras });
  const labels = useShipmentSummaryLabels();
  const formatTimestamp = useTimestampFormat();
  // One result feeds both the route section and the history, so the two show the same notices.
  const notices = useArrivalNotices(order.id, order.assignment !== undefined);
  // Only for display: the chip shows this form, but its copy button copies the full order id.
  const reference = formatOrderReference(order.id);
  const { segmentCount, activeSegmentIndex, activeSegmentPaused } = state.presentation;
  // The deadline counts only while the order is open and has no assignment. It takes the place of
  // the headline's subtitle and is shown in amber beneath it.
  const assignBy = isOpen && !order.assignment ? order.marketplaceClaim?.assignBy : undefined;
  // A reference in the notes stands beside the number, unless the order has another one there.
  const written = parseReferenceNotes(order.notes);
  // The chip has room for one reference, and the order's own comes first. If the order has "A-1"
  // and its notes name "B-2", the chip shows A-1 and the notes are kept whole, or B-2 would appear
  // nowhere. Without an own reference the chip shows B-2, and the notes are shown without it.
  const notes = order.internalReference && written.reference ? order.notes.trim() : written.notes;
  const outsideDriver =
    order.assignment?.kind === AssignmentKind.EXTERNAL_DRIVER ? order.assignment.externalAssignee : undefined;
  // A subcontractor can take the order over into a workspace of his own.
  const claimedBy = order.assignment?.claimedExternalAssignee;
  // Read once when the body mounts and never set again. The host may drop initialSupportAction as
  // soon as it hears that the form is open, and the issues section still gets its 1.
  const [reportRequests] = useState(initialSupportAction === "report" ? 1 : 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each link that asks for it.
  useEffect(() => {
    // Runs after the first render, when the request has already been stored above, so the host can
    // clear its address without losing it.
    if (reportRequests > 0) onSupportActionBegun?.();
  }, [reportRequests]);
  // Held here because the cancel dialog has two ways in: the button in the action bar and the
  // driver search. The dialog itself is rendered by OrderActions.
  const [isCancelling, setCancelling] = useState(false);
  // Live minutes win over those from tracking, and ?? keeps a live 0 from falling back to an older
  // value. The header shows no arrival time for 0 or for an order that is no longer open.
  const etaMinutes = useDisplayedEta(live?.etaMinutes ?? tracking?.etaMinutes, tracking?.etaWaypoint?.waypointId);
  // One value for all edit forms, so at most one is open at a time and setting another replaces
  // it.
  const [overlay, setOverlay] = useState<OrderEditOverlay>();
  // Tells the details form which contact is lacking. Set only when that form is opened from the
  // route section.
  const [missingContact, setMissingContact] = useState<MissingContact>();
  // Gives undefined instead of a handler when details may not be edited. The action bar builds on
  // this: its edit handler falls back to the route form with ??, and is missing if neither form is
  // allowed.
  const edit = (name: OrderEditOverlay) => (actions.canEditDetails ? () => setOverlay(name) : undefined);
  // The common path after a change: the drawer reloads, then the host is told. The tour and the
  // attachments are given plain reload instead, so their changes stay within the drawer.
  const onChanged = () => {
    reload();
    onDispatchMutationSuccess?.();
  };
  // Handed to the attachments only while the order is open, so a note added afterwards does not
  // change the order's proof policy.
  const requireSignedNote = useRequireSignedDeliveryNote(order.id);
  // The flag limits favourites to delivered orders seen by a viewer with customer actions. A falsy
  // result leaves the button off the driver's card.
  const favorite = useDriverFavoriteToggle(order.id, isDelivered && policy.showCustomerUtilityActions);
  // Shared by the driver search and the cancel dialog, which offers the fee before cancelling if
  // it can still be raised. Its own dialog is rendered once, below the action bar.
  const fee = usePriorityFee(order, policy, onChanged);
  const answerOffer = useAnswerPartnerOffer((isOver) => {
    // An offer that is over closes the drawer; the reload and the message to the host follow in
    // either case, so lists behind the drawer are brought up to date.
    if (isOver) onClose();
    onChanged();
  });
  // Exists only while the order is open and the host has its own way to choose a driver. The
  // assign button, the outside driver's row and the assigned driver's section all use it.
  const reassign = isOpen && onDispatchAssign ? () => onDispatchAssign(order) : undefined;

  // The status header and the driver's next step stand outside the scrolling area and so remain in
  // view. The internal history needs both an internal order and loaded activity; until then the
  // status changes stand in for it. The edit forms are mounted while the order is open, and
  // afterwards only if a proof is still lacking.
  return (
    <VehicleTypesProvider>
      <DrawerTitle className="sr-only">{`${tDetail("title")} ${reference}`}</DrawerTitle>
      <OrderSheetStatusHeader
        statusLabel={head.statusLabel}
        timeLabel={isOpen && etaMinutes ? t("tracking.eta", { minutes: etaMinutes }) : undefined}
        toneClass={head.toneClass}
        badgeClass={head.badgeClass}
        status={state.presentation.status}
        // Closes also beside an open chat, where the drawer itself stays.
        close={{ label: t("footer.close"), onClick: onClose }}
      >
        <OrderReferenceChip
          reference={reference}
          title={order.id}
          copyLabel={tDetail("copyId")}
          copied={copiedId === order.id}
          onCopy={() => copy(order.id)}
          meta={order.internalReference || written.reference}
        />
      </OrderSheetStatusHeader>

      <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto pb-6">
        {driverExecution?.panel && <div className="px-6 pt-4 empty:hidden">{driverExecution.panel}</div>}
        <div className="flex flex-col gap-3 px-6 py-4">
          <OrderSheetHeadline headline={head.headline} subtitle={assignBy || asksInVain ? undefined : head.subtitle} />
          {actions.followsSearch && (
            <DriverSearch
              order={order}
              fee={fee}
              canCancel={policy.canCancelOrder}
              onCancel={() => setCancelling(true)}
            />
          )}
          {assignBy && <p className="text-amber-text text-sm">{t("assignBy", { time: formatTimestamp(assignBy) })}</p>}
          <OrderProgressSegments
            completedSegments={segmentCount}
            activeSegmentIndex={activeSegmentIndex}
            paused={activeSegmentPaused}
            progressClass={head.progressClass}
          />
          {actions.canAnswer && <PartnerOfferAnswer order={order} change={answerOffer} />}
          {actions.canAssign && reassign && (
            <Button size="chat" className="self-start" onClick={reassign}>
              {tOrder("fleetDispatch.detail.assignDriver")}
            </Button>
          )}
        </div>
        <OrderActions
          order={order}
          isInternal={isInternal || (policy.kind === "fleet-dispatcher" && isSettledByFleet(order))}
          canShareTracking={actions.canShareTracking}
          canOpenDispatch={policy.canOpenDispatch}
          canCancelOrder={policy.canCancelOrder}
          isCancelling={isCancelling}
          onCancellingChange={setCancelling}
          onPriorityFee={fee.canRaise ? fee.raise : undefined}
          onEdit={edit("editDetails") ?? (actions.canEditRoute ? () => setOverlay("editRoute") : undefined)}
          onChanged={onChanged}
        >
          {actions.canPay && <PayOrderButton order={order} onPaid={onChanged} />}
          {order.assignment && (
            <OrderChatAction order={order} isCustomerOnly={isInternal && outsideDriver !== undefined} />
          )}
          <OrderEditButtons actions={actions} onOpen={setOverlay} />
          {actions.canRepeat && <OrderAgainLink order={order} label={tOrder("businessRebooking.title")} />}
        </OrderActions>
        {fee.dialog}
        {policy.canAddPriorityFee && <OrderChangeSection order={order} onChanged={onChanged} />}
        <OrderRouteSection
          order={order}
          tracking={tracking}
          live={live}
          // Nobody needs to be told where he is himself.
          isTracked={isOpen && driver !== undefined && driver.userId !== viewer.userId}
          notices={notices}
          viewer={viewer}
          editable={actions.canEditDetails}
          onChanged={onChanged}
          arePlanned={actions.canEditDetails || (actions.canEditRoute && policy.kind === "business-customer")}
          onAddContact={
            actions.canEditDetails
              ? (missing) => {
                  // Set together with the overlay, so the details form opens already knowing which
                  // contact to ask for.
                  setMissingContact(missing);
                  setOverlay("editDetails");
                }
              : undefined
          }
        />
        {isInternal && policy.kind === "fleet-dispatcher" && (
          <OrderTourSection
            order={order}
            driverName={driver?.name ?? ""}
            vehiclePlate={vehicle?.licensePlate ?? undefined}
            onChanged={reload}
          />
        )}
        {order.seriesId && policy.kind === "fleet-dispatcher" && order.organizationId === viewer.organizationId && (
          <OrderSeriesRow seriesId={order.seriesId} label={order.seriesLabel} />
        )}
        {isShipmentDescribed(order.shipmentDetails) && (
          <OrderSheetRow label={labels.heading}>
            <ShipmentSummary
              shipment={order.shipmentDetails}
              labels={labels}
              locale={locale}
              className="border-0 pt-0 [&>h4]:sr-only"
            />
          </OrderSheetRow>
        )}
        <OrderGoodsPerStop
          order={order}
          editable={actions.canEditDetails}
          routeProgress={tracking?.routeProgress}
          onSaved={onChanged}
        />
        {order.vehicleTypeId && (
          <OrderServiceTypeSection
            vehicleTypeId={order.vehicleTypeId}
            showDetails={policy.showCustomerUtilityActions && isOpen}
          />
        )}
        <OrderExtrasSection extras={order.extras} catalogExtras={catalogExtras} />
        {policy.showCustomerUtilityActions && isOpen && viewer.userId && (
          <div className="px-6 empty:hidden [&>*]:mb-4">
            <CustomerLoadingTimePanel order={order} userId={viewer.userId} organizationId={viewer.organizationId} />
          </div>
        )}
        {policy.canEditDetails && outsideDriver && (
          <OutsideDriverRow
            order={order}
            organizationId={viewer.organizationId}
            assignee={outsideDriver}
            actions={actions}
            onReassign={reassign}
            onSendLink={() => setOverlay("orderLink")}
          />
        )}
        {policy.canEditDetails && claimedBy && (
          <OrderSheetRow label={t("section.carrier")}>
            <ClaimedTransportCard assignee={claimedBy} />
          </OrderSheetRow>
        )}
        {driver && !outsideDriver && (policy.kind === "fleet-dispatcher" || driver.userId !== viewer.userId) && (
          <AssignedDriverSection
            order={order}
            driver={driver}
            vehicle={vehicle}
            ops={ops}
            isOpen={isOpen}
            policy={policy}
            viewer={viewer}
            onReassign={reassign}
            onAssignVehicle={edit("vehicle")}
            onUnassigned={onChanged}
            favoriteAction={favorite && <DriverFavoriteButton favorite={favorite} />}
          />
        )}
        <PeopleSections order={order} viewer={viewer} policy={policy} driver={driver} />
        {policy.kind === "fleet-dispatcher" && order.carrierEngagement && (
          <PartnerOfferRow order={order} organizationId={viewer.organizationId} onChanged={onChanged} />
        )}
        {policy.canEditDetails &&
          (outsideDriver || isOpenEngagementState(carrierEngagementState(order.carrierEngagement))) && (
            <SubcontractOrderDocumentRow orderId={order.id} />
          )}
        {policy.canEditDetails && order.assignment && <OrderLinksRow orderId={order.id} />}
        {notes && (
          <OrderSheetRow label={tOrder("orderEdit.notes")}>
            <p className="whitespace-pre-line break-words">{notes}</p>
          </OrderSheetRow>
        )}
        <OrderPricingSection
          order={order}
          pricing={pricing}
          showCustomerPayment={policy.canViewCustomerPayment}
          onEditInternalPrice={edit("sellPrice")}
          onEditBuyPrice={edit("buyPrice")}
        />
        <OrderFreightEstimate order={order} pricing={pricing} organizationId={viewer.organizationId} />
        {isDelivered && policy.showCustomerUtilityActions && (
          <OrderRatingSection order={order} driverName={shortPersonName(driver?.name ?? "")} />
        )}
        <OrderAttachmentsSection
          orderId={order.id}
          canEdit={policy.canManageAttachments}
          onChanged={reload}
          onNoteAdded={isOpen ? requireSignedNote : undefined}
        />
        <PackageScanList events={order.packageScans} formatTimestamp={formatTimestamp} />
        <OrderDocuments order={order} viewer={viewer} policy={policy} />
        {viewer.userId && viewer.organizationId && (
          <LazyOrderConsignments
            order={order}
            organizationId={viewer.organizationId}
            userId={viewer.userId}
            roles={viewer.roles}
            userName={viewer.userName ?? ""}
          />
        )}
        {viewer.userId && (
          <Cloud4LogOrderPanelHost
            order={order}
            organizationId={viewer.organizationId}
            organizationType={viewer.organizationType ?? ""}
            userId={viewer.userId}
            roles={viewer.roles}
          />
        )}
        {policy.canViewOrderIssues && (
          <OrderIssuesSection
            orderId={order.id}
            canReport={policy.canReportOrderIssue}
            reportRequestNonce={reportRequests}
          />
        )}
        <OrderActivitySection
          source={
            isInternal && activity
              ? {
                  kind: "internal",
                  events: activity,
                  assignedDriver: driver && {
                    id: driver.userId,
                    name: driver.name,
                    profilePhotoUrl: driver.profilePhotoUrl,
                  },
                }
              : {
                  kind: "status",
                  events: orderStatusChanges(order, tracking?.routeProgress),
                  isAwaitingPayment: state.isAwaitingPayment,
                }
          }
          arrivalNotices={notices.data}
          open={isHistoryOpen}
          onToggle={setHistoryOpen}
        />
      </div>
      {driverExecution?.action && <div className="border-t px-6 py-4">{driverExecution.action}</div>}
      {(isOpen || actions.lacksProof) && (
        <OrderEditOverlays
          order={order}
          policy={policy}
          pricing={pricing}
          routeProgress={tracking?.routeProgress}
          driverName={driver?.name}
          overlay={overlay}
          missingContact={missingContact}
          onClose={() => {
            // Closing clears both values. If the contact were kept, the details form would still
            // point to it when opened next time from an ordinary edit button, which sets the
            // overlay alone.
            setOverlay(undefined);
            setMissingContact(undefined);
          }}
          onChanged={onChanged}
        />
      )}
    </VehicleTypesProvider>
  );
}
