/*
 * Answers the calls of the series service for callers who may control the fleet. Reading calls
 * look up the series and derive days or history from the store. Changing calls go through one
 * path: check the caller's etag, edit a copy, take back the days concerned, write the history and
 * save. Saving also makes the coming days, so it has to come after the taking back. The history
 * lies in the store's values beside the series, newest entry first.
 */
import { randomUUID } from "node:crypto";
import { clone, create, type JsonValue, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import type { Date as CalendarDate } from "#sdk/gen/google/type/date_pb";
import {
  type Series,
  type SeriesEventSchema,
  SeriesEventType,
  SeriesOccurrenceAction,
  SeriesOccurrenceStatus,
  SeriesSchema,
  type SeriesService,
  SeriesStatus,
} from "#sdk/gen/orders/v1/series_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { assertCurrent, invalid, notFound } from "../rpc/refusal";
import { addDays, dayInGermany, dayKey, toCalendarDate } from "./days";
import { plannedDays } from "./series-calendar";
import { makeComingDays, seriesDays, takeBackDays } from "./series-days";

type Happening = { type: SeriesEventType; date: string; actor: string; at: string };

const eventsKey = ({ id }: Series) => `series-events/${id}`;

/** Orders and tours that repeat. Those of the coming days are made when their series changes, and one more each day. */
export function seriesMethods(backend: Backend): Partial<ServiceImpl<typeof SeriesService>> {
  const { store, clock } = backend;
  const today = () => dayInGermany(clock.now());

  function find(context: HandlerContext, id: string): [Caller, Series] {
    const caller = callerWith(context, "fleetControl");
    const series = store.series.get(id);
    // A series that does not exist has no organization to match, so it gets the same answer as one
    // that belongs to somebody else.
    if (series?.organizationId !== caller.organizationId) throw notFound("series");
    return [caller, series];
  }

  function record(caller: Caller, series: Series, type: SeriesEventType, date: string): void {
    const events = (store.values.get(eventsKey(series)) ?? []) as Happening[];
    const happening = { type, date, actor: caller.name, at: clock.now().toISOString() };
    // New entries go to the front, so getSeries can hand out the list as it is.
    store.values.set(eventsKey(series), [happening, ...events] as JsonValue);
  }

  function save(caller: Caller, series: Series): Series {
    // The etag is a counter kept as text. A new series has none and gets "1" with its first save;
    // each later save adds one.
    series.etag = String(Number(series.etag || 0) + 1);
    series.updatedAt = timestampFromDate(clock.now());
    store.series.put(series.id, series, series.organizationId);
    // Runs with every save. Days that already have a record are left alone, so only new ones and
    // those just taken back are made.
    makeComingDays(backend, caller, series);
    return series;
  }

  /** `day`: what the history names, unless it is the first day that is concerned. */
  type Change = { type: SeriesEventType; from: string; to?: string; day?: string };
  /** Changes a series for the state that the caller knows; the days that are concerned are made anew. */
  function change(context: HandlerContext, request: { id: string; etag: string }, edit: (draft: Series) => Change) {
    const [caller, held] = find(context, request.id);
    // Both refusals come before the edit, so a stale or ended series loses none of its days.
    assertCurrent(request.etag, held.etag, "the series");
    if (held.status === SeriesStatus.ENDED) throw new ConnectError("the series has ended", Code.FailedPrecondition);
    // The edits work on a copy. One that throws, such as for a missing rule, leaves the stored
    // series as it was.
    const draft = clone(SeriesSchema, held);
    // The edit says from which day on it matters. If that day is past, today is used instead: of
    // 2027-03-01 and 2027-03-22, the last after sorting is 2027-03-22. Taking back has to precede
    // the save below, because a day that still has its record would not be made again with the new
    // values.
    const { type, from, to, day = from } = edit(draft);
    // What lies behind stays as it was.
    takeBackDays(backend, held, [from, today()].sort().at(-1) ?? from, to);
    record(caller, draft, type, day);
    return { result: save(caller, draft) };
  }

  const without = (dates: CalendarDate[], key: string) => dates.filter((date) => dayKey(date) !== key);
  // Removing the day before adding it keeps each date in the list once, however often the call is
  // repeated.
  const withDay = (dates: CalendarDate[], key: string): CalendarDate[] => [
    ...without(dates, key),
    { $typeName: "google.type.Date", ...toCalendarDate(key) },
  ];

  return {
    createSeries: ({ label, rule, timeZone, horizonDays, template }, context) => {
      const caller = callerWith(context, "fleetControl");
      // The rule needs its first day because the history entry below is dated with it.
      if (!rule?.startsOn || !template?.kind.case) throw invalid("a series needs a rule and what it repeats");
      const series = create(SeriesSchema, {
        id: randomUUID(),
        organizationId: caller.organizationId,
        status: SeriesStatus.ACTIVE,
        ...{ label, rule, timeZone, horizonDays, template },
        createdAt: timestampFromDate(clock.now()),
      });
      record(caller, series, SeriesEventType.CREATED, dayKey(rule.startsOn));
      return { result: save(caller, series) };
    },

    getSeries: ({ id }, context) => {
      const [, series] = find(context, id);
      const events = ((store.values.get(eventsKey(series)) ?? []) as Happening[]).map(
        ({ type, date, actor, at }): MessageInitShape<typeof SeriesEventSchema> => ({
          type,
          date: toCalendarDate(date),
          actorName: actor,
          occurredAt: timestampFromDate(new Date(at)),
        }),
      );
      return { series, events };
    },

    listSeries: ({ includeEnded }, context) => {
      const { organizationId } = callerWith(context, "fleetControl");
      const all = store.series.list(organizationId);
      return { series: all.filter(({ status }) => includeEnded || status !== SeriesStatus.ENDED) };
    },

    previewSeriesDates: ({ rule, count, fromDate }, context) => {
      callerWith(context, "fleetControl");
      if (!rule?.startsOn) throw invalid("the rule has no first day");
      // Without a day to start from, the preview begins with the first day of the rule.
      const from = dayKey(fromDate) || dayKey(rule.startsOn);
      // The rule is put into a bare series, so there are no skipped or extra dates, no pause and
      // no end. The 730 days bound the search for rules with rare dates.
      const days = plannedDays(create(SeriesSchema, { rule }), from, addDays(from, 730));
      const { SCHEDULED, HOLIDAY } = SeriesOccurrenceStatus;
      return {
        dates: days.slice(0, count || 10).map(({ key, kind, holidayName }) => ({
          date: toCalendarDate(key),
          kind: kind === "holiday" ? HOLIDAY : SCHEDULED,
          holidayName,
        })),
      };
    },

    listSeriesDays: ({ id, fromDate, toDate }, context) => {
      // The lookup comes first so that days are listed only for a series of the caller's own
      // organization.
      const [, series] = find(context, id);
      return { days: seriesDays(backend, series, dayKey(fromDate), dayKey(toDate)) };
    },

    updateSeries: (request, context) =>
      change(context, request, (draft) => {
        const { label, rule, horizonDays, template, effectiveFrom } = request;
        if (!rule || !template) throw invalid("a series needs a rule and what it repeats");
        // These fields are replaced as a whole. Skipped and extra dates are not among them and
        // outlive a new rule.
        Object.assign(draft, { label, rule, horizonDays, template });
        return { type: SeriesEventType.UPDATED, from: dayKey(effectiveFrom) || today() };
      }),

    setSeriesDate: (request, context) =>
      change(context, request, (draft) => {
        const key = dayKey(request.date);
        const { SKIP, RESTORE, ADD } = SeriesOccurrenceAction;
        // Today may still be changed. Keys compare as text in date order.
        if (!key || key < today()) throw invalid("name a day to come");
        if (request.action === SKIP) {
          // A day that was added by hand is skipped by dropping it from the extra dates. Others
          // need an entry among the skipped dates, since the rule would bring them back.
          const isExtra = draft.extraDates.some((date) => dayKey(date) === key);
          draft.extraDates = without(draft.extraDates, key);
          if (!isExtra) draft.skippedDates = withDay(draft.skippedDates, key);
        } else if (request.action === RESTORE) {
          draft.skippedDates = without(draft.skippedDates, key);
        } else if (request.action === ADD) {
          // A skip of the same day may remain, because plannedDays lets the extra date win.
          draft.extraDates = withDay(draft.extraDates, key);
        } else {
          throw invalid("say what to do with the day");
        }
        const { DATE_SKIPPED, DATE_RESTORED, DATE_ADDED } = SeriesEventType;
        // Other actions have been refused above, so the lookup finds a type for whatever gets
        // here.
        const type = { [SKIP]: DATE_SKIPPED, [RESTORE]: DATE_RESTORED, [ADD]: DATE_ADDED }[request.action];
        // The range is this one day; the orders of other days are left alone.
        return { type, from: key, to: key };
      }),

    pauseSeries: (request, context) =>
      change(context, request, (draft) => {
        const from = dayKey(request.fromDate) || today();
        Object.assign(draft, { status: SeriesStatus.PAUSED, pausedFrom: request.fromDate });
        return { type: SeriesEventType.PAUSED, from };
      }),

    resumeSeries: (request, context) =>
      change(context, request, (draft) => {
        // Once the pause is gone, plannedDays lists the days after it again, and the save makes
        // those within the horizon.
        Object.assign(draft, { status: SeriesStatus.ACTIVE, pausedFrom: undefined });
        return { type: SeriesEventType.RESUMED, from: dayKey(request.fromDate) || today() };
      }),

    endSeries: (request, context) =>
      change(context, request, (draft) => {
        const lastDate = dayKey(request.lastDate) || today();
        Object.assign(draft, { status: SeriesStatus.ENDED, lastDate: request.lastDate });
        // The last day is still driven, so taking back starts the day after. With 9 April as the
        // last date, days from 10 April on are concerned, while the history names 9 April.
        return { type: SeriesEventType.ENDED, from: addDays(lastDate, 1), day: lastDate };
      }),
  };
}
