/*
 * Builds the rows of a tour's route from its stops and their views. The stops are split into
 * finished, shown and later ones; finished ones shrink to one summary row and later ones to a
 * count unless the input asks for them. Each remaining stop becomes a row whose state, chip and
 * labels depend on its status, an open decision and the known times. Nothing is stored between
 * calls.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { RouteStop } from "#app/orders/route";
import { type Tour, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts } from "#sdk/locale";
import type { useTranslations } from "#ui/environment";
import { decisionNeededStops } from "./tour-decisions";
import { tourPunctuality } from "./tour-punctuality";
import type { OrdersById } from "./tour-stop-name";
import type { TourStopView } from "./tour-stop-views";
import { completedStopCount, nextTourStop, splitTourStops } from "./tour-stops";

/** A row of a tour's route; the one that stands for all finished stops has no view. */
export type TourRouteRow = RouteStop & { view?: TourStopView };

/**
 * Keyed by order id and waypoint id as "orderId|waypointId", not by stop id. Whoever fills the map
 * must use the same form, or the times are silently missing.
 */
export type TourStopTimes = ReadonlyMap<string, { arrivedAt?: Date | undefined; completedAt?: Date | undefined }>;

export type TourRouteRowsInput = {
  tour: Tour;
  views: readonly TourStopView[];
  orders: OrdersById;
  formatTime: (date: Date) => string;
  t: ReturnType<typeof useTranslations<"tourSheet.route">>;
  ahead: number;
  currentLabel?: string | undefined;
  times?: TourStopTimes | undefined;
  /**
   * When false, all finished stops share one summary row.
   */
  showFinished: boolean;
  /**
   * When false, later stops are left out and reported as hiddenCount.
   */
  showLater: boolean;
};

/** What a tour's route shows: what is done in one line, then the stops that come next. */
export function tourRouteRows(input: TourRouteRowsInput): { rows: TourRouteRow[]; hiddenCount: number } {
  const { tour, views, showFinished, showLater } = input;
  const { finished, shown, later } = splitTourStops(tour, input.ahead);
  // Keeps the order of the stops and drops those without a view.
  const viewsOf = (stops: Tour["stops"]) =>
    stops.flatMap(({ stopId }) => views.find(({ stop }) => stop.stopId === stopId) ?? []);
  const finishedViews = viewsOf(finished);
  // With no finished view there is nothing to sum up, so no summary row appears at the top.
  const isSummed = !showFinished && finishedViews.length > 0;
  // Only the first stop after the finished ones may carry the current label; finished rows pass
  // false. hiddenCount counts stops, whether or not they have a view.
  return {
    rows: [
      ...(isSummed ? [finishedRow(finishedViews, input)] : finishedViews.map((view) => stopRow(view, false, input))),
      ...viewsOf([...shown, ...(showLater ? later : [])]).map((view, index) => stopRow(view, index === 0, input)),
    ],
    hiddenCount: showLater ? 0 : later.length,
  };
}

/**
 * The row has no view, which is how callers can tell it from a real stop.
 */
function finishedRow(views: readonly TourStopView[], { tour, orders, t }: TourRouteRowsInput): TourRouteRow {
  const { measured, late } = tourPunctuality(tour, orders);
  const [first = "", last = ""] = [views[0]?.name, views.at(-1)?.name];
  // A single stop shows its name, several show the first and last. Without a measured arrival
  // there is no chip, rather than a claim of being on time.
  return {
    name: t("finished", { count: completedStopCount(tour) }),
    address: views.length === 1 ? first : t("finishedRange", { first, last }),
    state: "completed",
    statusChip:
      measured === 0
        ? undefined
        : late === 0
          ? { label: t("onTime"), tone: "positive" }
          : { label: t("late", { count: late }), tone: "negative" },
  };
}

function stopRow(view: TourStopView, isFirstShown: boolean, input: TourRouteRowsInput): TourRouteRow {
  const { tour, t, formatTime, times, currentLabel } = input;
  const { stop, details } = view;
  // Times are optional, and so is each of the two, hence the labels without a time below.
  const { arrivedAt, completedAt } = times?.get(`${stop.orderId}|${stop.waypoint?.waypointId ?? ""}`) ?? {};
  const decision = decisionNeededStops(tour).find((entry) => entry.stop.stopId === stop.stopId);

  // The order sets the priority: an open decision hides the current label, and that hides the
  // arrival. A stop that has failed therefore warns even when it is the first one shown.
  function chip(): RouteStop["statusChip"] {
    if (decision) {
      const at = decision.attempt.occurredAt;
      return { label: at ? t("failedAt", { time: formatTime(timestampDate(at)) }) : t("failed"), tone: "warning" };
    }
    if (isFirstShown && currentLabel) return { label: currentLabel, tone: "current" };
    if (stop.status !== TourStopStatus.ARRIVED) return undefined;
    return { label: arrivedAt ? t("arrivedAt", { time: formatTime(arrivedAt) }) : t("arrived"), tone: "current" };
  }

  const isCompleted = stop.status === TourStopStatus.COMPLETED;
  const isSkipped = stop.status === TourStopStatus.SKIPPED;
  // A completed stop without a known time gets no label.
  const doneLabel = isCompleted && completedAt ? t("doneAt", { time: formatTime(completedAt) }) : undefined;
  // A stop is "next" only if it is neither completed nor skipped. Once it is either, its planned
  // window gives way to the completion time, so a skipped stop shows none.
  return {
    view,
    name: view.name,
    address: details?.address ?? stop.resolvedLocation?.address ?? "",
    number: view.number,
    state: isCompleted
      ? "completed"
      : isSkipped
        ? "skipped"
        : nextTourStop(tour)?.stopId === stop.stopId
          ? "next"
          : "pending",
    attention: decision !== undefined,
    timeWindowLabel: isCompleted || isSkipped ? doneLabel : details?.timeWindowLabel,
    activityLabel: joinFacts([t(view.activity), view.reference]),
    externalShipments: details?.externalShipments,
    arrival: details?.arrival && { label: details.arrival.label, tone: details.arrival.tone },
    statusChip: chip(),
  };
}
