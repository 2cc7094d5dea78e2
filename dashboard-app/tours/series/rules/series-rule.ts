import { create, equals } from "@bufbuild/protobuf";
import { fromProtoDate, toProtoDate } from "#app/runtime";
import { RecurrenceFrequency, type RecurrenceRule, RecurrenceRuleSchema } from "#sdk/gen/orders/v1/recurrence_pb";
import type { Series } from "#sdk/gen/orders/v1/series_pb";
import { isoWeekday, shortWeekdayName, weekdayListText } from "./weekdays";

export const SERIES_TIME_ZONE = "Europe/Berlin";

/** Germany and its states, whose public holidays a series can leave out. */
export const SERIES_HOLIDAY_REGIONS = [
  "DE",
  "DE-BW",
  "DE-BY",
  "DE-BE",
  "DE-BB",
  "DE-HB",
  "DE-HH",
  "DE-HE",
  "DE-MV",
  "DE-NI",
  "DE-NW",
  "DE-RP",
  "DE-SL",
  "DE-SN",
  "DE-ST",
  "DE-SH",
  "DE-TH",
] as const;

type HolidayRegion = (typeof SERIES_HOLIDAY_REGIONS)[number];
type RegionKey = HolidayRegion extends infer Code ? (Code extends `DE-${infer State}` ? State : Code) : never;

/** The key of a region under the `series.regions` texts, or nothing for a region without a text. */
export function holidayRegionKey(region: string): RegionKey | undefined {
  const known = SERIES_HOLIDAY_REGIONS.find((code) => code === region);
  return known?.replace(/^DE-/, "") as RegionKey | undefined;
}

export type SeriesTemplateChoice = "weekdays" | "weekly";

/** How an order is to be repeated, as somebody sets it up. */
export type SeriesDraft = {
  template: SeriesTemplateChoice;
  /** A schedule that the form cannot set up. It holds until another one is chosen. */
  kept?: RecurrenceRule | undefined;
  /** 1 for Monday to 7 for Sunday; none for the weekday of the first day. */
  weekdays: number[];
  /** A day such as "2026-03-31", or empty for no end. */
  endsOn: string;
  /** Empty to keep public holidays. */
  holidayRegion: string;
  /** So many days ahead the orders are created. */
  horizonDays: number;
  label?: string | undefined;
};

export const DEFAULT_HORIZON_DAYS = 14;
export const MAX_SERIES_LABEL_LENGTH = 80;

export const defaultSeriesDraft: SeriesDraft = {
  template: "weekdays",
  weekdays: [],
  endsOn: "",
  holidayRegion: "DE-NW",
  horizonDays: DEFAULT_HORIZON_DAYS,
};

const WORKING_DAYS = [1, 2, 3, 4, 5];

type WeeklyRuleInput = Pick<SeriesDraft, "template" | "weekdays" | "endsOn" | "holidayRegion"> & { startsOn: string };

export function weeklyRuleFromTemplate(input: WeeklyRuleInput): RecurrenceRule {
  const { template, startsOn, endsOn, holidayRegion } = input;
  const weekdays = input.weekdays.length > 0 ? [...input.weekdays] : [isoWeekday(startsOn)];
  return create(RecurrenceRuleSchema, {
    frequency: RecurrenceFrequency.WEEKLY,
    interval: 1,
    weekdays: template === "weekdays" ? WORKING_DAYS : weekdays.sort((a, b) => a - b),
    startsOn: toProtoDate(startsOn),
    end: endsOn ? { case: "endsOn", value: toProtoDate(endsOn) } : { case: undefined },
    holidayRegion,
  });
}

/** Nothing while there is no first day. */
export function seriesRuleFromDraft(draft: SeriesDraft, startsOn: string | undefined): RecurrenceRule | undefined {
  if (!startsOn) return undefined;
  const rule = weeklyRuleFromTemplate({ ...draft, startsOn });
  const { kept } = draft;
  if (!kept) return rule;
  const end = rule.end.case || kept.end.case === "endsOn" ? rule.end : kept.end;
  return { ...kept, end, holidayRegion: rule.holidayRegion };
}

export function seriesRepeatPreset({ frequency, weekdays }: RecurrenceRule): SeriesTemplateChoice {
  const isWorkingWeek = weekdays.length === 5 && WORKING_DAYS.every((day) => weekdays.includes(day));
  return frequency === RecurrenceFrequency.WEEKLY && isWorkingWeek ? "weekdays" : "weekly";
}

export function seriesDraftFromSeries({ rule, horizonDays, label }: Series): SeriesDraft {
  return {
    template: rule ? seriesRepeatPreset(rule) : "weekly",
    kept: rule && (rule.frequency !== RecurrenceFrequency.WEEKLY || rule.interval > 1) ? rule : undefined,
    weekdays: [...(rule?.weekdays ?? [])],
    endsOn: rule?.end.case === "endsOn" ? fromProtoDate(rule.end.value) : "",
    holidayRegion: rule?.holidayRegion ?? "",
    horizonDays: horizonDays || DEFAULT_HORIZON_DAYS,
    label,
  };
}

/**
 * The rule of a series after it was edited. Whoever left the schedule alone keeps the one that is stored, whatever it says.
 */
export function editedSeriesRule(series: Series, draft: SeriesDraft): RecurrenceRule | undefined {
  const startsOn = fromProtoDate(series.rule?.startsOn);
  const before = seriesRuleFromDraft(seriesDraftFromSeries(series), startsOn);
  const after = seriesRuleFromDraft(draft, startsOn);
  const isUntouched = before && after && equals(RecurrenceRuleSchema, before, after);
  return isUntouched ? series.rule : after;
}

export type RecurrenceRuleDescription =
  | { kind: "daily"; interval: number }
  | { kind: "weekly"; interval: number; weekdays: string }
  | { kind: "monthlyDay"; interval: number; day: number }
  | { kind: "monthlyWeekday"; interval: number; position: number; weekday: string };

export function describeRecurrenceRule(
  rule: RecurrenceRule | undefined,
  locale: string,
): RecurrenceRuleDescription | null {
  if (!rule) return null;
  const interval = Math.max(1, rule.interval);
  if (rule.frequency === RecurrenceFrequency.DAILY) return { kind: "daily", interval };
  if (rule.frequency === RecurrenceFrequency.WEEKLY) {
    return { kind: "weekly", interval, weekdays: weekdayListText(rule.weekdays, locale) };
  }
  if (rule.frequency !== RecurrenceFrequency.MONTHLY) return null;
  if (rule.monthDay) return { kind: "monthlyDay", interval, day: rule.monthDay };
  const weekday = shortWeekdayName(rule.monthWeekday, locale);
  return { kind: "monthlyWeekday", interval, position: rule.monthWeekdayPosition, weekday };
}
