/*
 * Moves a day view back, forward or to today, and refreshes it. The component holds no day of its
 * own: the arrows work out a neighbouring date key from the day prop and report it through
 * onChange, and the parent passes the new day back in.
 */
import { ChevronLeft, ChevronRight, RefreshCw } from "lucide-react";
import { addDaysToDateKey } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";

type FacilityDayNavigatorProps = {
  day: string;
  /**
   * The moment at which the day begins, used for the label alone. The label stays blank while it
   * is undefined.
   */
  dayStart: Date | undefined;
  timeZone: string;
  isFetching: boolean;
  /** Nothing leads to today. */
  onChange: (day: string | undefined) => void;
  onRefresh: () => void;
};

export function FacilityDayNavigator({
  day,
  dayStart,
  timeZone,
  isFetching,
  onChange,
  onRefresh,
}: FacilityDayNavigatorProps) {
  const t = useTranslations("facilityOperations");
  const locale = useLocale();
  // Formats in the given time zone and not the viewer's. Midnight in Berlin in winter is 23:00 UTC
  // on the evening before, so formatting in UTC would name the wrong day.
  const format = new Intl.DateTimeFormat(locale, { weekday: "short", day: "2-digit", month: "short", timeZone });
  return (
    <div className="flex items-center gap-1">
      <Button
        variant="ghost"
        size="chat"
        aria-label={t("previousDay")}
        onClick={() => onChange(addDaysToDateKey(day, -1))}
      >
        <ChevronLeft aria-hidden="true" />
      </Button>
      <span className="min-w-28 text-center font-semibold">{dayStart && format.format(dayStart)}</span>
      <Button variant="ghost" size="chat" aria-label={t("nextDay")} onClick={() => onChange(addDaysToDateKey(day, 1))}>
        <ChevronRight aria-hidden="true" />
      </Button>
      <Button variant="outline" size="chat" onClick={() => onChange(undefined)}>
        {t("today")}
      </Button>
      <Button variant="ghost" size="chat" aria-label={t("refresh")} disabled={isFetching} onClick={onRefresh}>
        <RefreshCw aria-hidden="true" className={cn(isFetching && "animate-spin")} />
      </Button>
    </div>
  );
}
