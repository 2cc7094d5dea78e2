/*
 * Shows the driver what matters at this moment, from top to bottom: connection trouble, the
 * receipt for a sent report, a hold by the tour, a changed route, the current stop, the clock and
 * the cash form. All of it is derived from the one execution object that the caller passes in; the
 * panel keeps no state of its own. Refreshing and recording cash go back through that object, and
 * opening another order goes to the caller.
 */
import { MapPin, Navigation, Phone, RotateCw } from "lucide-react";
import type { ReactNode } from "react";
import { isReturnWaypoint, shortAddress, waypointDisplayName } from "#app/orders";
import { DashboardLink, formatMoney, useActiveOrganization } from "#app/runtime";
import { tourStopPosition, tourStopTotal } from "#app/tours";
import { type Tour, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn, Spinner } from "#ui/foundation";
import type { DriverExecution } from "../data/use-driver-execution";
import { type DriverExecutionSnapshot, type DriverTourStep, driverWaypoints } from "../rules/driver-execution";
import { CashOutcomeForm } from "./cash-outcome-form";
import { DriverStopClock } from "./driver-stop-clock";

type ExecutionPanelProps = {
  execution: DriverExecution;
  organizationId: string;
  userId: string;
  onOpenOrder?: ((orderId: string) => void) | undefined;
};

/** Where the driver goes now, and what he has to mind there. */
export function ExecutionPanel({ execution, organizationId, userId, onOpenOrder }: ExecutionPanelProps) {
  const t = useTranslations("fleetDriver.execution");
  const tExecution = useTranslations("orderExecution");
  const { snapshot, tour, step, requirements, sent, failures, hasFailed, isRefreshing, refresh, isBusy } = execution;
  // In an organization of type "driver" the receipt says that an issue was saved; in others it
  // says that it was sent.
  const isIndependent = useActiveOrganization().data?.type === "driver";
  // A tour step other than "work" gets a notice, except after a failure without a tour, where the
  // connection notice already stands. The notice about a missing next stop needs both: no tour
  // step and no next stop.
  const { tourStep, action } = step;
  // Without a snapshot there is either a failure, which offers a retry, or a first load, which
  // shows nothing. Once there is one, a later failure only adds a notice on top, and the last
  // known stop stays readable.
  if (!snapshot) {
    return hasFailed ? (
      <PanelNotice title={t("loadError")} tone="warning">
        <RefreshButton isRefreshing={isRefreshing} onRefresh={refresh} />
      </PanelNotice>
    ) : null;
  }
  const { order } = snapshot;
  // Also decides about the clock below. Its key is the order id, so that the previous reading,
  // which the clock keeps as a placeholder, is not shown for another order.
  const isAtStop = action === "complete";
  // Set only at the stop and while cash is still required. The same flag disables the main
  // control, so this form is what the driver has to deal with first.
  const cash = isAtStop && requirements?.cashRequired ? order.cashCollection : undefined;
  return (
    <div className="flex flex-col gap-3">
      {hasFailed && (
        <PanelNotice title={tExecution("connectionTitle")} tone="warning">
          <p>{tExecution("connectionHint")}</p>
          <RefreshButton isRefreshing={isRefreshing} onRefresh={refresh} />
        </PanelNotice>
      )}
      {sent && (
        <p role="status" className="rounded-lg bg-green-bg px-4 py-3 text-green-text text-sm">
          {sent === "notPossible" ? t("notPossible.sent") : isIndependent ? t("issueSaved") : tExecution("issueSent")}
        </p>
      )}
      {tourStep && tourStep.kind !== "work" && (tour || !hasFailed) && (
        <TourNotice step={tourStep} tour={tour} onOpenOrder={onOpenOrder} />
      )}
      {snapshot.routeAcknowledgmentRequired && action === "acknowledge" && <RouteChange snapshot={snapshot} />}
      <CurrentStop execution={execution} />
      {!tourStep && !step.next && action !== "acknowledge" && (
        <PanelNotice title={t("noNextStop")}>
          <RefreshButton isRefreshing={isRefreshing} onRefresh={refresh} />
        </PanelNotice>
      )}
      {isAtStop && (
        <DriverStopClock
          key={order.id}
          orderId={order.id}
          organizationId={organizationId}
          userId={userId}
          revision={order.etag}
        />
      )}
      {cash && <CashOutcomeForm cash={cash} busy={isBusy} onSave={execution.recordCash} />}
      {failures.step && (
        <p role="alert" className="text-destructive text-sm">
          {failures.step}
        </p>
      )}
    </div>
  );
}

type PanelNoticeProps = { title: string; tone?: "plain" | "warning"; children?: ReactNode };

/**
 * The title serves twice, as the visible heading and as the accessible name of the section.
 */
function PanelNotice({ title, tone = "plain", children }: PanelNoticeProps) {
  return (
    <section
      aria-label={title}
      className={cn(
        "flex flex-col items-start gap-2 rounded-lg border px-4 py-3 text-sm",
        tone === "warning" ? "border-amber-border bg-amber-surface" : "bg-trovela-surface",
      )}
    >
      <h3 className="font-semibold">{title}</h3>
      {children}
    </section>
  );
}

/** What a changed route means for its driver, who is asked to take it over. */
function RouteChange({ snapshot: { order, stopsBeforeChange: before } }: { snapshot: DriverExecutionSnapshot }) {
  // Both lines are optional. The stop count is compared with undefined, so a former count of 0
  // would still be shown; with 3 stops before and 4 waypoints now, the text gets 3 and 4.
  const t = useTranslations("fleetDriver.execution.routeChange");
  const locale = useLocale();
  // Without expected earnings both values are undefined, and the line about money is left out.
  const { amount, fleet } = order.expectedEarnings ?? {};
  return (
    <PanelNotice title={t("title")} tone="warning">
      {before !== undefined && <p>{t("stops", { before, now: order.routeWaypoints.length })}</p>}
      {/* What a fleet earns is not its driver's. */}
      {amount && !fleet && (
        <p>{t("earnings", { amount: formatMoney(Number(amount.amountCents), amount.currency, locale) })}</p>
      )}
    </PanelNotice>
  );
}

type RefreshButtonProps = { isRefreshing: boolean; onRefresh: () => Promise<unknown> };

/**
 * The button is disabled while a refresh runs, so repeated taps do not start further ones.
 */
function RefreshButton({ isRefreshing, onRefresh }: RefreshButtonProps) {
  const t = useTranslations("common");
  return (
    <Button variant="outline" size="chat" disabled={isRefreshing} onClick={() => onRefresh()}>
      {isRefreshing ? <Spinner className="size-4" /> : <RotateCw aria-hidden="true" />}
      {t("retry")}
    </Button>
  );
}

function CurrentStop({ execution: { snapshot, step, tour } }: Pick<ExecutionPanelProps, "execution">) {
  const t = useTranslations("orderExecution");
  const tTour = useTranslations("fleetDriver.execution.tour");
  const tStop = useTranslations("orderSheet.stopDetails");
  const { next, tourStep } = step;
  // next.index picks from the list that driverWaypoints builds, while the lines below use the
  // stop's own index to place it on the route. An index outside the list gives undefined, and no
  // card is drawn.
  const stop = snapshot && next && driverWaypoints(snapshot.order)[next.index];
  if (!stop) return null;
  // A known name becomes the headline with the address below it. Without one the address is the
  // headline and is not repeated; a contact whose name equals the place is left out too.
  const place = waypointDisplayName(snapshot.order, stop.index);
  const count = snapshot.order.routeWaypoints.length;
  // The return is tested first, because it can also be the last waypoint and would then be called
  // a delivery. With 4 waypoints, index 0 is the pickup, index 3 the delivery, and index 1 is
  // shown as stop 2.
  const name = isReturnWaypoint(snapshot.order, stop.index)
    ? tStop("return")
    : stop.index === 0
      ? t("pickup")
      : stop.index === count - 1
        ? t("delivery")
        : t("stop", { number: stop.index + 1 });
  // The position is shown only while the tour lets the driver work on this stop; in other tour
  // steps TourNotice speaks about the tour.
  const position = tour && tourStep?.kind === "work" ? tourStopPosition(tour, tourStep.stop.stopId) : undefined;
  // Gives the two links the look of buttons. The phone link keeps only digits and plus signs, as
  // spaces and brackets do not belong in a tel: address: "+1 (555) 010" becomes "+1555010".
  const look = cn(buttonVariants({ variant: "outline", size: "chat" }));
  // URLSearchParams encodes the address, so that an "&" in it becomes "%26" and does not cut the
  // destination short.
  const query = new URLSearchParams({ api: "1", destination: stop.address });
  return (
    <section aria-label={t("currentStop")} className="flex flex-col gap-3 rounded-lg border p-4 text-sm">
      <div className="flex gap-3">
        <MapPin aria-hidden="true" className="mt-0.5 size-5 shrink-0" />
        <div className="min-w-0">
          <p className="text-trovela-grey">{joinFacts([name, position && tTour("position", position)])}</p>
          <p className="break-words font-semibold text-base">{place ?? stop.address}</p>
          {place && <p className="break-words">{stop.address}</p>}
          {stop.contact?.name && stop.contact.name !== place && <p>{stop.contact.name}</p>}
          {stop.note && <p className="whitespace-pre-line break-words text-trovela-grey">{stop.note}</p>}
        </div>
      </div>
      <div className="flex flex-wrap gap-2">
        {stop.address && (
          <DashboardLink href={`https://www.google.com/maps/dir/?${query}`} className={look}>
            <Navigation aria-hidden="true" />
            {t("navigate")}
          </DashboardLink>
        )}
        {stop.contact?.phone && (
          <DashboardLink href={`tel:${stop.contact.phone.replace(/[^+\d]/g, "")}`} className={look}>
            <Phone aria-hidden="true" />
            {t("callContact")}
          </DashboardLink>
        )}
      </div>
    </section>
  );
}

type TourNoticeProps = {
  /**
   * The step "work" is excluded by type, so the caller has to rule it out before it draws the
   * notice.
   */
  step: Exclude<DriverTourStep, { kind: "work" }>;
  tour: Tour | undefined;
  onOpenOrder: ((orderId: string) => void) | undefined;
};

/** Why the tour does not let this order go on yet. */
function TourNotice({ step, tour, onOpenOrder }: TourNoticeProps) {
  const t = useTranslations("fleetDriver.execution.tour");
  // The counts need the tour itself. A takeover whose tour has not arrived falls through to the
  // loading text at the end.
  if (step.kind === "takeover" && tour) {
    // Skipped stops do not count, and the set counts an order once however many stops it has: open
    // stops of orders A, A and B make 2 orders.
    const orders = tour.stops.filter(({ status }) => status !== TourStopStatus.SKIPPED).map(({ orderId }) => orderId);
    return (
      <PanelNotice title={t(step.changed ? "changedTitle" : "takeoverTitle")}>
        <p className="text-trovela-grey">{t("counts", { stops: tourStopTotal(tour), orders: new Set(orders).size })}</p>
        <p>{t(step.changed ? "changedBody" : "takeoverBody")}</p>
      </PanelNotice>
    );
  }
  if (step.kind === "turn") {
    const { orderId, stopId, sequence, resolvedLocation } = step.next;
    // The position within the tour is preferred. The raw sequence steps in when the tour is not
    // loaded or has no position for that stop.
    const number = (tour && tourStopPosition(tour, stopId)?.position) ?? sequence;
    // The same line is a button if the caller can open orders and the stop has one, and plain text
    // otherwise. A stop without a resolved location shows just its number.
    const line = joinFacts([t("turnTitle", { number }), resolvedLocation && shortAddress(resolvedLocation.address)]);
    return (
      <PanelNotice title={t("title")}>
        {onOpenOrder && orderId ? (
          <button
            type="button"
            onClick={() => onOpenOrder(orderId)}
            className="rounded-sm text-start font-medium underline outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            {line}
          </button>
        ) : (
          <p className="font-medium">{line}</p>
        )}
        <p>{t("turnBody")}</p>
      </PanelNotice>
    );
  }
  // Reached by "waiting" and "ended", which have texts of their own, and by whatever is left,
  // which reads as loading.
  return (
    <PanelNotice title={t("title")}>
      <p>{t(step.kind === "waiting" || step.kind === "ended" ? step.kind : "loading")}</p>
    </PanelNotice>
  );
}
