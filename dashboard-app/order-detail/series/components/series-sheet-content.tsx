/*
 * Shows one series in a drawer and lets the user change, pause, resume or end it. The outer
 * component reads the series and chooses between loading, failure, not found and the body; the
 * body is mounted with a loaded series, so its hooks need no guard against a missing one. The body
 * then reads the days of a window that starts today, along with the drivers and vehicles needed to
 * name who is planned. Changes run through one hook, whose shared pending flag and true-or-false
 * answers tell the buttons and dialogs when to wait and when to close.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import { Repeat } from "lucide-react";
import { useState } from "react";
import {
  OrderSheetActionBar,
  OrderSheetHeadline,
  OrderSheetRow,
  OrderSheetStatusHeader,
} from "#app/order-detail/components";
import {
  addDaysToDateKey,
  fromProtoDate,
  hasFailedToLoad,
  resolveTimeZone,
  todayDateKey,
  toProtoDate,
  useDateFormats,
} from "#app/runtime";
import { findDriverByMemberId, TourChoicesNotRead, useTourChoices, useTourPlannerErrorToast } from "#app/tours";
import {
  useEndSeries,
  usePauseSeries,
  useResumeSeries,
  useSeriesDayFormatter,
  useSeriesDetail,
  useSeriesOccurrences,
  useSeriesRuleText,
  useSeriesStatusPresentation,
  useSetSeriesDate,
} from "#app/tours/series";
import { clockRangeText, seriesTemplateOrder } from "#app/tours/series/rules";
import {
  type Series,
  type SeriesDay,
  SeriesDayState,
  type SeriesEvent,
  SeriesEventType,
  SeriesStatus,
} from "#sdk/gen/orders/v1/series_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { DrawerLoading, DrawerTitle } from "#ui/overlays";
import { EmptyState, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { SeriesDayDialog } from "./series-day-dialog";
import { SeriesEditSheet } from "./series-edit-sheet";
import { SeriesSheetDates } from "./series-sheet-dates";
import { SeriesSheetOrderRow } from "./series-sheet-order-row";

export type SeriesSheetContentProps = {
  seriesId: string;
  organizationId: string;
  onClose: () => void;
  onOpenTour: (tourId: string) => void;
  onOpenOrder: (orderId: string) => void;
};

/** So many days are shown, today among them. */
const WINDOW_DAYS = 14;

/** One series: what it creates and when, what became of its next days, and who has changed it. */
export default function SeriesSheetContent(props: SeriesSheetContentProps) {
  const t = useTranslations("series");
  const { data, error, isPending, refetch } = useSeriesDetail(props.seriesId);
  // Also true while there is no error at all, so that just a failure other than "not found" leads
  // to the message with a retry button. Asking again for a series that does not exist would bring
  // nothing new.
  const isGone = !error || ConnectError.from(error).code === Code.NotFound;
  // Comes before the error checks on purpose: a series that has been read stays on screen even if
  // a later read of it fails.
  if (data?.series) return <SeriesBody {...props} series={data.series} events={data.events} />;
  // Shared by the failure and the not-found view, which both replace the body and its header with
  // the close button, so without it they would offer no button to leave.
  const close = (
    <Button size="sm" variant="secondary" onClick={props.onClose}>
      {t("actions.close")}
    </Button>
  );
  if (!isGone) {
    const message = <DrawerTitle render={<span />}>{t("sheet.loadFailed")}</DrawerTitle>;
    return (
      <LoadFailure message={message} onRetry={refetch} className="m-auto">
        {close}
      </LoadFailure>
    );
  }
  // What gets past this line is either a "not found" error or an answer without a series, and both
  // end in the same empty state.
  if (isPending && !error) return <DrawerLoading title={t("order.seriesRow")} onClose={props.onClose} />;
  return (
    <div className="m-auto px-6">
      <EmptyState
        icon={Repeat}
        title={<DrawerTitle render={<span />}>{t("sheet.notFound")}</DrawerTitle>}
        description=""
        action={close}
      />
    </div>
  );
}

type SeriesBodyProps = SeriesSheetContentProps & { series: Series; events: readonly SeriesEvent[] };

function SeriesBody({ series, events, organizationId, onClose, onOpenTour, onOpenOrder }: SeriesBodyProps) {
  const t = useTranslations("series");
  const ruleText = useSeriesRuleText();
  const dayOf = useSeriesDayFormatter();
  const status = useSeriesStatusPresentation()(series);
  const choices = useTourChoices(organizationId);
  // Days are counted in the time zone of the series and not in that of the browser. Around
  // midnight the two can disagree about which day is today, and `today` feeds the window, the
  // dialog and the resume request.
  const timeZone = resolveTimeZone(series.timeZone);
  const today = todayDateKey(timeZone);
  // Both ends of the window are shown, hence the minus one. With a horizon of 10 days the larger
  // number is 14, so `until` is today plus 13 and 14 days appear; with a horizon of 30 it is today
  // plus 29.
  const until = addDaysToDateKey(today, Math.max(WINDOW_DAYS, series.horizonDays) - 1);
  const occurrences = useSeriesOccurrences(series.id, today, until);
  // Empty while the days are being read or could not be read. The dates section therefore gets the
  // loading flag and the retry function separately and does not take this for a series without
  // days.
  const days = occurrences.data?.days ?? [];
  const changes = useSeriesChanges(series);
  const [isEditing, setEditing] = useState(false);
  // Which of the two questions the day dialog puts to the user; undefined when there is none to
  // ask.
  const [question, setQuestion] = useState<"pause" | "end">();

  // Besides filling the order row, this decides the wording further down: if it is missing, the
  // labels, the hint on kept days and the dialog speak of tours.
  const order = seriesTemplateOrder(series);
  const { kind } = series.template ?? {};
  const isEnded = series.status === SeriesStatus.ENDED;
  const isPaused = series.status === SeriesStatus.PAUSED;
  // The end of a rule is a union, so the value may be read as a date just in the `endsOn` case.
  // Otherwise the empty string switches off the fact about the last day.
  const endsOn = series.rule?.end.case === "endsOn" ? fromProtoDate(series.rule.end.value) : "";
  const facts = [
    t("sheet.since", { date: dayOf(fromProtoDate(series.rule?.startsOn)) }),
    endsOn && t("sheet.endsOn", { date: dayOf(endsOn) }),
  ];
  // Counts within the window alone, so a kept day after `until` does not show up in this number.
  // At zero the row is left out.
  const keptCount = days.filter(({ state }) => state === SeriesDayState.KEPT).length;

  function openDay({ orderId, tourId }: SeriesDay): void {
    // The order wins if a day has both ids. The dates section offers to open a day when at least
    // one id is set, so the other branch has a tour to go to.
    if (orderId) onOpenOrder(orderId);
    else onOpenTour(tourId);
  }
  // Shared by the pause and resume buttons, which take the same place in turn. `as const` keeps
  // the literal values from widening to plain strings.
  const action = { size: "chat", variant: "outline", className: "h-10 border" } as const;
  return (
    <>
      <DrawerTitle className="sr-only">{series.label}</DrawerTitle>
      <OrderSheetStatusHeader
        statusLabel={status.label}
        toneClass={status.toneClass}
        badgeClass={status.badgeClass}
        status={SeriesStatus[series.status].toLowerCase()}
        close={{ label: t("actions.close"), onClick: onClose }}
      >
        <Repeat aria-hidden="true" className="size-4" />
      </OrderSheetStatusHeader>
      <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto pb-6">
        <div className="px-6 py-4">
          <OrderSheetHeadline headline={series.label} subtitle={joinFacts([ruleText(series.rule), ...facts])} />
        </div>
        {!isEnded && (
          <OrderSheetActionBar>
            <Button size="chat" className="h-10" onClick={() => setEditing(true)}>
              {t("actions.changeFromDate")}
            </Button>
            {isPaused ? (
              <Button {...action} disabled={changes.isPending} onClick={() => changes.resume(today)}>
                {t("actions.resume")}
              </Button>
            ) : (
              <Button {...action} onClick={() => setQuestion("pause")}>
                {t("actions.pause")}
              </Button>
            )}
            <Button
              variant="ghost"
              size="chat"
              className="ms-auto h-10 text-destructive"
              onClick={() => setQuestion("end")}
            >
              {t("actions.end")}
            </Button>
          </OrderSheetActionBar>
        )}
        {!choices.data && (
          <OrderSheetRow label={t(order ? "order.row" : "sheet.tour")}>
            <TourChoicesNotRead choices={choices} />
          </OrderSheetRow>
        )}
        {choices.data && order && (
          <SeriesSheetOrderRow order={order} drivers={choices.data.drivers} timeZone={timeZone} />
        )}
        {choices.data && kind?.case === "tour" && (
          <OrderSheetRow label={t("sheet.tour")}>
            <p className="font-medium">{clockRangeText(kind.value.shiftStartMinute, kind.value.shiftEndMinute)}</p>
            <p className="text-trovela-grey">
              {joinFacts([
                findDriverByMemberId(choices.data.drivers, kind.value.memberId)?.name ?? t("order.unassigned"),
                choices.data.vehicles.find(({ id }) => id === kind.value.fleetVehicleId)?.licensePlate,
              ])}
            </p>
          </OrderSheetRow>
        )}
        {keptCount > 0 && (
          <OrderSheetRow label={t("sheet.kept")}>
            <p className="text-amber-text">{t(order ? "order.keptText" : "sheet.keptText", { count: keptCount })}</p>
          </OrderSheetRow>
        )}
        <SeriesSheetDates
          series={series}
          days={days}
          loading={occurrences.isPending}
          onRetry={hasFailedToLoad(occurrences) ? occurrences.refetch : undefined}
          today={today}
          until={until}
          ended={isEnded}
          busy={changes.isPending}
          onOpenDay={openDay}
          onChangeDate={changes.changeDate}
        />
        {events.length > 0 && <SeriesActivity events={events} timeZone={timeZone} />}
      </div>
      <SeriesEditSheet
        open={isEditing}
        series={series}
        choices={choices}
        onOpenChange={setEditing}
        onChanged={() => toast.success(t("messages.updated"))}
      />
      <SeriesDayDialog
        kind={question}
        makes={order ? "orders" : "tours"}
        today={today}
        busy={changes.isPending}
        onClose={() => setQuestion(undefined)}
        onConfirm={async (date) => {
          // The dialog hands over a day whichever question was asked, and the question decides
          // where it goes. After a failure the dialog stays open with the error already shown as a
          // toast, so the user can try again or pick another day.
          const isDone = await (question === "end" ? changes.end(date) : changes.pause(date));
          if (isDone) setQuestion(undefined);
        }}
      />
    </>
  );
}

/** What can be done with a series as a whole or with one of its days. Each answers whether it succeeded. */
function useSeriesChanges({ id, etag }: Series) {
  const t = useTranslations("series.messages");
  const showFailure = useTourPlannerErrorToast();
  const setDate = useSetSeriesDate();
  const pause = usePauseSeries();
  const resume = useResumeSeries();
  const end = useEndSeries();
  // Taken from the series as last rendered. After a change, the next request carries a new etag
  // only once the series has been read again and rendered.
  const request = { id, etag };

  // Takes a request that is already under way and turns its outcome into a toast and a boolean. A
  // rejection is caught here, so callers check the answer and need no `catch` of their own.
  async function done(change: Promise<unknown>, message: string): Promise<boolean> {
    try {
      await change;
      toast.success(message);
      return true;
    } catch (error) {
      showFailure(error);
      return false;
    }
  }
  // One flag covers the four mutations, so a pause that is still running also blocks skipping a
  // day or adding one.
  return {
    isPending: [setDate, pause, resume, end].some(({ isPending }) => isPending),
    // Skipping, restoring and adding a day share this method, so the caller brings the message
    // that fits its action. The action's type is read off the mutation's own parameter and follows
    // it when that changes.
    changeDate: (date: string, action: Parameters<typeof setDate.mutate>[0]["action"], message: string) =>
      done(setDate.mutateAsync({ ...request, date: toProtoDate(date), action }), message),
    pause: (date: string) => done(pause.mutateAsync({ ...request, fromDate: toProtoDate(date) }), t("paused")),
    resume: (date: string) => done(resume.mutateAsync({ ...request, fromDate: toProtoDate(date) }), t("resumed")),
    // The chosen day goes out as `lastDate` here, but as `fromDate` when pausing or resuming, so
    // the same day plays a different part in the request.
    end: (date: string) => done(end.mutateAsync({ ...request, lastDate: toProtoDate(date) }), t("ended")),
  };
}

/**
 * Last parts of the translation keys under `changes`. An unspecified type reads as a plain update,
 * and the lookup below falls back to the same text for a number this table does not list, which a
 * protobuf enum may carry.
 */
const eventKeys = {
  [SeriesEventType.UNSPECIFIED]: "updated",
  [SeriesEventType.CREATED]: "created",
  [SeriesEventType.UPDATED]: "updated",
  [SeriesEventType.DATE_SKIPPED]: "dateSkipped",
  [SeriesEventType.DATE_RESTORED]: "dateRestored",
  [SeriesEventType.DATE_ADDED]: "dateAdded",
  [SeriesEventType.PAUSED]: "paused",
  [SeriesEventType.RESUMED]: "resumed",
  [SeriesEventType.ENDED]: "ended",
} as const;

/**
 * Keys count from the end of the list, because new entries come in front: three events have the
 * keys 3, 2 and 1, and a fourth gets 4 while the others keep theirs. Counting from the front would
 * shift them all.
 */
function SeriesActivity({ events, timeZone }: { events: readonly SeriesEvent[]; timeZone: string }) {
  const t = useTranslations("series");
  const dayOf = useSeriesDayFormatter();
  const { moment } = useDateFormats(timeZone);
  return (
    <OrderSheetRow label={t("sheet.activity")}>
      <ul className="flex flex-col gap-1.5">
        {events.map(({ type, date, actorName, occurredAt }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: entries are only ever added in front.
          <li key={events.length - index}>
            {t(`changes.${eventKeys[type] ?? "updated"}`, { date: dayOf(fromProtoDate(date)) })}
            <span className="block text-trovela-grey text-xs">
              {joinFacts([actorName, occurredAt && moment(timestampDate(occurredAt))])}
            </span>
          </li>
        ))}
      </ul>
    </OrderSheetRow>
  );
}
