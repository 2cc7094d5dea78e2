/*
 * Offers the periods of a report in a filter menu. The menu deals in strings and the reports in
 * numbers of days, so a period is written as text on the way in and parsed on the way out. The
 * chosen period belongs to the caller.
 */
import { CalendarDays } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { FilterMenu } from "#ui/tables";
import { ANALYTICS_RANGE_DAYS, type AnalyticsRangeDays, parseAnalyticsRangeDays } from "../rules/analytics-range";

type PeriodSelectProps = { period: AnalyticsRangeDays; onPeriodChange: (days: AnalyticsRangeDays) => void };

/** How far a report looks back. */
export function PeriodSelect({ period, onPeriodChange }: PeriodSelectProps) {
  const t = useTranslations("orderAnalytics");
  return (
    <FilterMenu
      name={t("period")}
      icon={CalendarDays}
      value={String(period)}
      choices={ANALYTICS_RANGE_DAYS.map((days) => ({ value: String(days), title: t("lastDays", { days }) }))}
      onChoose={(days) => onPeriodChange(parseAnalyticsRangeDays(days))}
    />
  );
}
