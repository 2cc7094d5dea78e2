import { useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger } from "#ui/fields";
import { ANALYTICS_RANGE_DAYS, type AnalyticsRangeDays } from "../rules/analytics-range";

type PeriodSelectProps = { period: AnalyticsRangeDays; onPeriodChange: (days: AnalyticsRangeDays) => void };

/** How far a report looks back. */
export function PeriodSelect({ period, onPeriodChange }: PeriodSelectProps) {
  const t = useTranslations("orderAnalytics");
  return (
    <Select value={period} onValueChange={(days) => days && onPeriodChange(days)}>
      <SelectTrigger size="sm" aria-label={t("period")} className="w-44">
        <span>{t("lastDays", { days: period })}</span>
      </SelectTrigger>
      <SelectContent>
        {ANALYTICS_RANGE_DAYS.map((days) => (
          <SelectItem key={days} value={days}>
            {t("lastDays", { days })}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
