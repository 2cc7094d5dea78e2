/*
 * Turns series data into translated text for the dashboard: the repeat rule, dates, the status of
 * a series and the outcome of a single day. Each hook reads the translations or locale and returns
 * a function, so a component calls the hook once and can then use the result for many rows. Enum
 * values are mapped to text keys here, which keeps the generated protobuf types out of the
 * wording.
 */
import { useCallback, useMemo } from "react";
import { internalOrderStatusPresentation } from "#app/orders";
import { fromProtoDate } from "#app/runtime";
import type { RecurrenceRule } from "#sdk/gen/orders/v1/recurrence_pb";
import {
  type Series,
  type SeriesDay,
  SeriesDayIssue,
  SeriesDayState,
  SeriesStatus,
} from "#sdk/gen/orders/v1/series_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { describeRecurrenceRule, holidayRegionKey } from "../rules/series-rule";
import { noonOf } from "../rules/weekdays";

/** Says in words on which days something repeats. */
export function useSeriesRuleText() {
  const t = useTranslations("series");
  const locale = useLocale();
  return useCallback(
    (rule: RecurrenceRule | undefined, { holidays = true }: { holidays?: boolean } = {}): string => {
      const text = ruleText(rule);
      // An empty or unknown region has no key, so the rule is then worded without a holiday part.
      // Callers that show the region elsewhere switch this off with `holidays: false`.
      const region = holidays && rule && holidayRegionKey(rule.holidayRegion);
      return text && region ? t("rule.withoutHolidays", { rule: text, region: t(`regions.${region}`) }) : text;

      // A hoisted function declaration, which is why it can be called above although it stands
      // after the return.
      function ruleText(of: typeof rule): string {
        const description = describeRecurrenceRule(of, locale);
        switch (description?.kind) {
          case "daily":
            return t("rule.daily", description);
          case "weekly":
            return description.interval === 1 ? t("rule.weekly", description) : t("rule.weeklyInterval", description);
          case "monthlyDay":
            return t("rule.monthlyDay", description);
          case "monthlyWeekday": {
            const { position, weekday } = description;
            // Position -1 counts from the end of the month and becomes "last"; a position of 2 is
            // passed on as "2".
            return t("rule.monthlyWeekday", { position: position === -1 ? "last" : String(position), weekday });
          }
          // Covers a missing rule and a frequency that has no description. The empty text also
          // suppresses the holiday part.
          default:
            return "";
        }
      }
    },
    [t, locale],
  );
}

/** "Mon, 31/03" for a day such as "2026-03-31". */
export function useSeriesDayFormatter(): (dateKey: string) => string {
  const locale = useLocale();
  return useMemo(() => {
    const format = new Intl.DateTimeFormat(locale, {
      weekday: "short",
      day: "2-digit",
      month: "2-digit",
      timeZone: "UTC",
    });
    // An empty key gives empty text without reaching the formatter, so an unset date leaves a gap
    // in the sentence.
    return (dateKey) => (dateKey ? format.format(noonOf(dateKey)) : "");
  }, [locale]);
}

/** Where a series stands, in the words and colours of orders. */
export function useSeriesStatusPresentation() {
  const t = useTranslations("series.status");
  const dayOf = useSeriesDayFormatter();
  // This function is new on each render, unlike the memoized ones above, so it is a poor
  // dependency for an effect or memo.
  return ({ status, pausedFrom, lastDate }: Series) => {
    if (status === SeriesStatus.PAUSED) {
      const label = t("pausedFrom", { date: dayOf(fromProtoDate(pausedFrom)) });
      return { label, ...internalOrderStatusPresentation("needsAssignment") };
    }
    if (status === SeriesStatus.ENDED) {
      const label = t("endedAfter", { date: dayOf(fromProtoDate(lastDate)) });
      return { label, ...internalOrderStatusPresentation("cancelled") };
    }
    // Whatever is neither paused nor ended lands here, an unspecified status included.
    return { label: t("active"), ...internalOrderStatusPresentation("assigned") };
  };
}

/**
 * An unspecified state reads as planned, the same fallback that the lookup below uses for a value
 * without an entry.
 */
const stateKeys = {
  [SeriesDayState.UNSPECIFIED]: "planned",
  [SeriesDayState.PLANNED]: "planned",
  [SeriesDayState.CHANGED]: "changed",
  [SeriesDayState.HOLIDAY]: "holiday",
  [SeriesDayState.SKIPPED]: "skipped",
  [SeriesDayState.KEPT]: "kept",
} as const;

const issueKeys = {
  [SeriesDayIssue.UNSPECIFIED]: undefined,
  [SeriesDayIssue.DRIVER_MISSING]: "driverMissing",
  [SeriesDayIssue.VEHICLE_MISSING]: "vehicleMissing",
  [SeriesDayIssue.DRIVER_UNAVAILABLE]: "driverUnavailable",
  [SeriesDayIssue.VEHICLE_UNAVAILABLE]: "vehicleUnavailable",
  [SeriesDayIssue.DRIVER_INVALID]: "driverInvalid",
  [SeriesDayIssue.VEHICLE_INVALID]: "vehicleInvalid",
  [SeriesDayIssue.ORDER_NOT_CREATED]: "orderNotCreated",
} as const;

/** What became of one day of a series, and what is wrong with it. */
export function useSeriesDayText(): (day: SeriesDay) => { state: string; issue: string | null } {
  const t = useTranslations("series");
  return ({ state, issue, holidayName }) => {
    // No key, whether for an unspecified issue or an unmapped one, results in null rather than a
    // text.
    const issueKey = issueKeys[issue];
    return {
      state:
        state === SeriesDayState.HOLIDAY && holidayName
          ? t("days.holidayNamed", { name: holidayName })
          : t(`days.${stateKeys[state] ?? "planned"}`),
      issue: issueKey ? t(`issues.${issueKey}`) : null,
    };
  };
}
