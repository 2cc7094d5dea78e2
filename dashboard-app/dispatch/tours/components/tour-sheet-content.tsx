/*
 * Shows one tour in a drawer and lets a dispatcher act on it. The outer component reads the tour
 * and chooses between content, loading and failure; the body then derives driver, vehicle, shift
 * and headline from that tour and hands them to the sections. Changes made in the actions, the
 * decision cards or the edit drawer go up through one callback, and an effect reports the
 * displayed tour through it too. A tour that is completed or cancelled loses its actions and the
 * driver hours.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Pencil, Phone, Send } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { plateLabel } from "#app/fleet/vehicles";
import {
  OrderReferenceChip,
  OrderSheetActionBar,
  OrderSheetHeadline,
  OrderSheetRow,
  OrderSheetStatusHeader,
} from "#app/order-detail/components";
import { formatTourReference } from "#app/orders";
import { DashboardLink, useDashboardPlatform, useDashboardRouter } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import {
  findDriverByMemberId,
  TourChoicesNotRead,
  TourColorDot,
  tourColor,
  tourDraftStops,
  tourHeadline,
  tourPlanGaps,
  tourPresentation,
  useDriverHoursCheck,
  useLiveTours,
  useTourChoices,
  useTourDateFormatters,
  useTourDraftActions,
  useTourPlannerErrorToast,
  useTourStatusLabel,
  useTourStopTimes,
  useTourStopViews,
  useTourWithOrders,
  vehicleLabel,
} from "#app/tours";
import { StopAttemptDecisionCard } from "#app/tours/decisions";
import { seriesListHref } from "#app/tours/series";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { DrawerLoading, DrawerTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { CancelTourDialog } from "./cancel-tour-dialog";
import { TourDocumentsMenu } from "./tour-documents-menu";
import { TourDriverHoursStatus } from "./tour-driver-hours";
import { TourEditDrawer } from "./tour-edit-drawer";
import { TourOrdersList } from "./tour-orders-list";
import { TourRoute } from "./tour-route";
import { TourSeriesRow } from "./tour-series-row";
import { TourStageBar } from "./tour-stage-bar";
import { TourUnavailable } from "./tour-unavailable";

export type TourSheetContentProps = {
  tourId: string;
  organizationId: string;
  /** The tour as the page around has last received it. */
  hostTour?: Tour | undefined;
  onClose: () => void;
  onOpenOrder: (orderId: string) => void;
  onCancelOrder: (orderId: string, order?: Order) => void;
  onTourChange: (tour: Tour) => void;
};

/** One tour from top to bottom: where it stands, what to do, the route, the orders, the papers. */
export default function TourSheetContent(props: TourSheetContentProps) {
  const { tourId, organizationId, hostTour, onClose } = props;
  const t = useTranslations("tourSheet");
  // Stands before the returns below, as hooks must, and so also runs while the tour is loading or
  // can't be read.
  useLiveTours(organizationId);
  const read = useTourWithOrders(tourId, hostTour);
  // A tour at hand wins over an error, so a failed reading doesn't take away content that can
  // still be shown. Only without a tour do loading and failure get their turn.
  if (read.tour) return <TourBody {...props} {...read} tour={read.tour} />;
  if (!hasFailedToLoad(read)) return <DrawerLoading title={t("loading")} onClose={onClose} />;
  return <TourUnavailable error={read.error} onRetry={read.refetch} onClose={onClose} />;
}

/**
 * Replaces the optional tour of the reading with a required one, so the body needs no checks for a
 * missing tour.
 */
type TourBodyProps = TourSheetContentProps & Omit<ReturnType<typeof useTourWithOrders>, "tour"> & { tour: Tour };

function TourBody({
  tour,
  orders,
  timeZone,
  decisions,
  stopName,
  organizationId,
  onClose,
  onOpenOrder,
  onCancelOrder,
  onTourChange,
}: TourBodyProps) {
  const t = useTranslations("tourSheet");
  // Has no namespace, so its keys are written in full, such as "timeWindows.today".
  const tOrder = useTranslations();
  const tReason = useTranslations("tourExecution.reasons");
  const router = useDashboardRouter();
  const choices = useTourChoices(organizationId);
  const formatters = useTourDateFormatters(timeZone);
  const views = useTourStopViews(tour, orders, timeZone);
  const presentation = tourPresentation(tour);
  // Decides three things together: whether the actions appear, whether the driver hours appear,
  // and with which organization id they are checked.
  const isOver = tour.status === TourStatus.COMPLETED || tour.status === TourStatus.CANCELLED;
  // One recorded arrival at any stop counts as begun, whatever the tour's status says.
  const isBegun = tour.stops.some(({ arrivedAt }) => arrivedAt);
  const times = useTourStopTimes(tour, isBegun);
  const [isEditing, setEditing] = useState(false);
  const statusLabel = useTourStatusLabel(tour);

  // Undefined both while the choices are unread and when no driver matches. The name below keeps
  // the two apart: unread choices give the neutral section title, and only choices that were read
  // may say that there is no driver.
  const driver = choices.data && findDriverByMemberId(choices.data.drivers, tour.assignedMemberId);
  const vehicle = choices.data?.vehicles.find(({ id }) => id === tour.assignedFleetVehicleId);
  const plate = vehicle && plateLabel(vehicle);
  const driverName = driver?.name ?? t(choices.data ? "noDriver" : "section.driver");
  // A tour without a shift window leaves both ends undefined. Start and end are tested separately
  // after this, because a start alone is enough for the day and the hours check.
  const { start, end } = tour.shiftWindow ?? {};
  // Needs both ends; with one missing there is no text at all, rather than half a range. Times of
  // 08:00 and 16:30 give "08:00–16:30".
  const shift = start && end && `${formatters.time(timestampDate(start))}–${formatters.time(timestampDate(end))}`;
  const head = tourHeadline({
    ...{ tour, views, orders, driverName, t, tReason },
    labels: [plate, shift].filter((label) => label !== undefined),
    formatTime: formatters.time,
    today: tOrder("timeWindows.today"),
  });
  // A hook can't be skipped from one render to the next, so for a tour that is over it is still
  // called, with an empty organization id, and the row with its result is left out below.
  const check = useDriverHoursCheck({
    organizationId: isOver ? "" : organizationId,
    tourId: tour.id,
    stops: tourDraftStops(tour.stops),
    shiftStart: start && timestampDate(start),
    vehicleId: tour.assignedFleetVehicleId,
  });

  // The page around shows the tour as well, in a list or on its map.
  const tell = useEffectEvent(onTourChange);
  // Runs after the first render and then whenever the tour is a different object, not when other
  // state changes, such as opening the edit drawer.
  useEffect(() => tell(tour), [tour]);

  return (
    <>
      <DrawerTitle className="sr-only">
        {t("tourName", { name: tour.label || formatTourReference(tour.id) })}
      </DrawerTitle>
      <OrderSheetStatusHeader
        statusLabel={statusLabel}
        toneClass={presentation.toneClass}
        badgeClass={presentation.badgeClass}
        status={presentation.state.kind}
        close={{ label: t("close"), onClick: onClose }}
      >
        <TourColorDot color={tourColor(tour.id)} />
        <TourReference tour={tour} />
      </OrderSheetStatusHeader>
      <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto pb-6">
        <div className="flex flex-col gap-3 px-6 py-4">
          <OrderSheetHeadline headline={head.headline} subtitle={head.subtitle} />
          <TourStageBar tour={tour} />
        </div>
        {!isOver && (
          <TourActions
            tour={tour}
            driverName={driverName}
            phone={driver?.phone}
            onEdit={() => setEditing(true)}
            onTourChange={onTourChange}
          />
        )}
        {decisions.length > 0 && (
          <div className="flex flex-col gap-3 border-t px-6 py-4">
            {decisions.map((decision) => (
              <StopAttemptDecisionCard
                key={decision.attempt.id}
                tour={tour}
                order={orders.get(decision.stop.orderId)}
                decision={decision}
                stopName={stopName(decision.stop)}
                driverName={driverName}
                vehiclePlate={plate}
                formatTime={formatters.time}
                stopNames={new Map(tour.stops.map((stop) => [stop.stopId, stopName(stop)]))}
                onTourChange={onTourChange}
                onCancelOrder={(orderId) => onCancelOrder(orderId, orders.get(orderId))}
              />
            ))}
          </div>
        )}
        <OrderSheetRow label={t("section.driver")}>
          {choices.data ? <p className="font-medium">{driverName}</p> : <TourChoicesNotRead choices={choices} />}
          <p className="text-trovela-grey">
            {joinFacts([vehicle && vehicleLabel(vehicle), start && formatters.day(timestampDate(start)), shift])}
          </p>
        </OrderSheetRow>
        {tour.stops.length > 0 && (
          <OrderSheetRow label={tOrder("orderSheet.section.route")}>
            <TourRoute
              tour={tour}
              views={views}
              ordersById={orders}
              formatTime={formatters.time}
              times={times}
              onOpenOrder={onOpenOrder}
            />
          </OrderSheetRow>
        )}
        {!isOver && tour.stops.length > 0 && start && (
          <OrderSheetRow label={t("driverHours.title")}>
            <TourDriverHoursStatus check={check} />
          </OrderSheetRow>
        )}
        <OrderSheetRow label={t("section.orders")}>
          <TourOrdersList tour={tour} ordersById={orders} onOpenOrder={onOpenOrder} />
        </OrderSheetRow>
        {tour.seriesId && (
          <OrderSheetRow label={t("section.series")}>
            <TourSeriesRow tour={tour} onOpenSeries={(id) => router.push(seriesListHref(id))} />
          </OrderSheetRow>
        )}
        <TourDocumentsMenu tour={tour} onOpenOrder={onOpenOrder} />
      </div>
      <TourEditDrawer
        open={isEditing}
        tour={tour}
        orders={orders}
        organizationId={organizationId}
        choices={choices}
        onTourChange={onTourChange}
        onClose={() => setEditing(false)}
      />
    </>
  );
}

/** The tour's name and the number by which people speak of it. */
function TourReference({ tour }: { tour: Tour }) {
  const t = useTranslations("tourSheet");
  const { clipboard } = useDashboardPlatform();
  const [isCopied, setCopied] = useState(false);
  const reference = formatTourReference(tour.id);
  // The mark and the message wait until the clipboard has accepted the text. If it refuses, the
  // mark is cleared, so the chip doesn't claim a copy that failed.
  async function copy(): Promise<void> {
    try {
      await clipboard.writeText(reference);
      setCopied(true);
      toast.success(t("idCopied"));
    } catch {
      setCopied(false);
    }
  }
  return (
    <OrderReferenceChip
      reference={reference}
      title={tour.id}
      copyLabel={t("copyId")}
      copied={isCopied}
      onCopy={copy}
      meta={tour.label}
    />
  );
}

type TourActionsProps = {
  tour: Tour;
  driverName: string;
  /**
   * The call button needs a number and a tour that is on its way; null, undefined and an empty
   * string all leave it out.
   */
  phone: string | null | undefined;
  onEdit: () => void;
  onTourChange: (tour: Tour) => void;
};

/** What a dispatcher can do with the tour as it stands; the next step comes first. */
function TourActions({ tour, driverName, phone, onEdit, onTourChange }: TourActionsProps) {
  const t = useTranslations("tourSheet");
  // The flag disables the dispatch button while a release is running, so a second click can't send
  // the same tour again.
  const { releaseTour, isReleasing } = useTourDraftActions();
  const showFailure = useTourPlannerErrorToast();
  // Being planned isn't enough: one gap in the plan hides the dispatch button. The edit button
  // then takes the primary look, since filling the gap is the next step. Once the tour is ready or
  // out, editing falls back to the outlined style.
  const isReady = tour.status === TourStatus.PLANNED && tourPlanGaps(tour).length === 0;
  const isOut = tour.status === TourStatus.DISPATCHED || tour.status === TourStatus.IN_PROGRESS;
  // An unset string field in a generated protobuf message is "", not undefined, hence this
  // comparison. It only picks the button's wording, "edit" or "assign driver".
  const hasDriver = tour.assignedMemberId !== "";
  // Shared by a real button and a link that is styled like one. The const assertion keeps the
  // literal types, which would otherwise widen to string and no longer fit the allowed variants.
  const secondary = { variant: "outline", size: "chat", className: "h-10 border" } as const;

  async function release(): Promise<void> {
    try {
      // The tour that the release returns goes to the caller before the success message appears.
      // If the call fails, neither happens: control jumps to the error toast and the caller keeps
      // the tour it had.
      onTourChange(await releaseTour(tour));
      toast.success(t("released", { driver: driverName }));
    } catch (error) {
      showFailure(error);
    }
  }
  return (
    <OrderSheetActionBar>
      {isReady && (
        <Button size="chat" className="h-10" disabled={isReleasing} onClick={release}>
          <Send aria-hidden="true" />
          {t("actions.dispatch")}
        </Button>
      )}
      <Button {...(isReady || isOut ? secondary : { size: "chat", className: "h-10" })} onClick={onEdit}>
        <Pencil aria-hidden="true" />
        {t(hasDriver ? "actions.edit" : "actions.assignDriver")}
      </Button>
      {isOut && phone && (
        <DashboardLink href={`tel:${phone}`} className={cn(buttonVariants(secondary))}>
          <Phone aria-hidden="true" />
          {t("actions.callDriver")}
        </DashboardLink>
      )}
      {!tour.stops.some(({ completedAt }) => completedAt) && (
        <CancelTourDialog tour={tour} onTourChange={onTourChange} />
      )}
    </OrderSheetActionBar>
  );
}
