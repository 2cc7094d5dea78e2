/*
 * Sums up a tour in a headline and a subtitle for the state it is in. The state selects the texts,
 * while the current stop, its view and the punctuality counts fill them in. The current stop is
 * the first one waiting for a decision, else the next one, so the same view serves failed and
 * upcoming stops. Texts come from the translators passed in, and parts that are missing are left
 * out of the sentence.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { joinWords } from "#sdk/locale";
import type { useTranslations } from "#ui/environment";
import { STOP_FAILURE_REASON_KEYS } from "./stop-failure-reasons";
import { currentTourStop, decisionNeededStops } from "./tour-decisions";
import { tourPlanGaps } from "./tour-plan-gaps";
import { tourPunctuality } from "./tour-punctuality";
import { tourState } from "./tour-state";
import type { OrdersById } from "./tour-stop-name";
import type { TourStopView } from "./tour-stop-views";
import { tourStopPosition, tourStopTotal } from "./tour-stops";

export type TourHeadlineInput = {
  tour: Tour;
  views: readonly TourStopView[];
  orders: OrdersById;
  driverName: string;
  /** What else tells tours apart before they are sent, such as vehicle and shift. */
  labels: readonly string[];
  formatTime: (date: Date) => string;
  /** How windows of this day begin. */
  today: string;
  t: ReturnType<typeof useTranslations<"tourSheet">>;
  tReason: ReturnType<typeof useTranslations<"tourExecution.reasons">>;
};

/**
 * Empty and undefined parts drop out, so no separator is left dangling: "3 stops", "" and "Van 2"
 * give "3 stops · Van 2".
 */
const joined = (parts: readonly (string | undefined)[], separator = " · ") => parts.filter(Boolean).join(separator);

/** Where a tour stands, in one sentence, and what that means now. */
export function tourHeadline(input: TourHeadlineInput): { headline: string; subtitle: string } {
  const { tour, views, driverName: driver, labels, formatTime, t } = input;
  const state = tourState(tour);
  const current = currentTourStop(tour);
  // Without a current stop nothing matches, so both the view and its window may be undefined
  // below.
  const view = views.find(({ stop }) => stop.stopId === current?.stopId);
  const window = view?.details?.timeWindowLabel;

  switch (state.kind) {
    case "draft":
    case "planned": {
      // Gaps come before the status: even a planned tour reads as not ready while its driver,
      // vehicle, shift or stops are missing.
      const gaps = tourPlanGaps(tour);
      if (gaps.length > 0) {
        const missing = joinWords(gaps.map((gap) => t(`gaps.${gap}`)));
        return { headline: t("headline.notReady"), subtitle: t("subtitle.missing", { gaps: missing }) };
      }
      return {
        headline: t(tour.status === TourStatus.PLANNED ? "headline.ready" : "headline.draft"),
        subtitle: joined([t("stopCount", { count: tourStopTotal(tour) }), driver, ...labels]),
      };
    }
    case "sent_unacknowledged":
      return { headline: t("headline.sent"), subtitle: t("subtitle.sent", { driver }) };
    case "change_unacknowledged":
      return { headline: t("headline.changed"), subtitle: t("subtitle.changed", { driver }) };
    case "acknowledged":
      // The time of acknowledgement may be unknown, and then the headline goes without it.
      return {
        headline: state.at ? t("headline.acknowledgedAt", { time: formatTime(state.at) }) : t("headline.acknowledged"),
        subtitle: view ? joined([t("subtitle.firstStop", { name: view.name }), window]) : "",
      };
    case "in_progress": {
      // With today as "Today", a window "Today, 08:00–10:00" shortens to "08:00–10:00". A window
      // that names another day keeps it.
      const position = current && tourStopPosition(tour, current.stopId);
      // Within a sentence the day goes without saying.
      const planned = window?.replace(`${input.today}, `, "");
      // Position and view are both needed to name the stop; otherwise the headline just says that
      // the tour is underway.
      return {
        headline: position && view ? t("headline.atStop", { ...position, name: view.name }) : t("headline.underway"),
        subtitle: joined([progressSentence(input), planned && t("subtitle.planned", { window: planned })], ". "),
      };
    }
    case "decision_needed":
      // Several failed stops get a count, a single one its own report. In that case the view is
      // that of the failed stop, because currentTourStop prefers stops to decide on.
      return state.count > 1
        ? { headline: t("headline.stopsFailed", { count: state.count }), subtitle: t("subtitle.decideEach") }
        : failedStop(input, view);
    case "completed":
      return { headline: t("headline.completed"), subtitle: `${progressSentence(input)}.` };
    case "cancelled":
      return { headline: t("headline.cancelled"), subtitle: t("subtitle.cancelled") };
  }
}

function failedStop({ tour, t, tReason, formatTime }: TourHeadlineInput, view: TourStopView | undefined) {
  // This is the same first entry that currentTourStop picks, so attempt and view belong together.
  const attempt = decisionNeededStops(tour)[0]?.attempt;
  const at = attempt?.occurredAt;
  // The server may send a reason that the table does not know yet; it then reads as "other".
  const reason = attempt && tReason(STOP_FAILURE_REASON_KEYS[attempt.reason] ?? "other");
  // The driver's note wins over the time of the failure. Its final full stop goes because the
  // parts are joined with ". ": "Gate locked." would otherwise end in two.
  const report =
    attempt?.note.trim().replace(/\.$/, "") || (at && t("route.failedAt", { time: formatTime(timestampDate(at)) }));
  return {
    headline: t("headline.stopFailed", { position: view?.number ?? "" }),
    subtitle: joined([joined([view?.name, reason]), report, t("subtitle.decide")], ". "),
  };
}

/** "4 stops done, 1 late" */
function progressSentence({ tour, orders, t }: TourHeadlineInput): string {
  // Without any measured arrival the sentence gives the count alone, as it would be wrong to claim
  // that all were on time.
  const { done: count, measured, late } = tourPunctuality(tour, orders);
  const done = t("progress.done", { count });
  if (measured === 0) return done;
  return late === 0 ? t("progress.allOnTime", { done }) : t("progress.late", { done, count: late });
}
