/*
 * Lets the reader narrow the order list to a span of days, picked by two clicks in a calendar that
 * is loaded late. The chosen days live with the parent as day keys and come in as props; the
 * component itself holds only whether the popover is open and the first click of an unfinished
 * choice. The parent hears of a choice when the second day is clicked or the filter is cleared.
 */
import { CalendarDays } from "lucide-react";
import { useState } from "react";
import { dateKeyToLocalNoon, localDateKey } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { LateTrigger } from "#ui/overlays";
import { useFilterTrigger } from "#ui/tables";

/**
 * The import stays dynamic so that the calendar and its locales are kept out of the first load.
 */
const loadCalendar = () => import("./late-calendar");

type Days = { from?: string | undefined; to?: string | undefined };
type DateRangeFilterProps = Days & { onChoose: (days: Days) => void };

const dayOf = (key: string | undefined) => (key ? dateKeyToLocalNoon(key) : undefined);

/**
 * Gives undefined unless both days are there, so the button then shows no choice.
 */
function describeDays(locale: string, start: Date | undefined, end: Date | undefined): string | undefined {
  return start && end && new Intl.DateTimeFormat(locale, { day: "numeric", month: "short" }).formatRange(start, end);
}

/** Narrows a list to the orders that were made within some days. */
export function DateRangeFilter({ from, to, onChoose }: DateRangeFilterProps) {
  const t = useTranslations("ordersList");
  const locale = useLocale();
  const [open, setOpen] = useState(false);
  // The first day is chosen, the last one not yet.
  const [first, setFirst] = useState<Date>();
  const [start, end] = [dayOf(from), dayOf(to)];
  // A range with one open end is described as a single day: with only from set, that day stands in
  // for both ends.
  const shown = describeDays(locale, start ?? end, end ?? start);
  const button = useFilterTrigger({ name: t("columns.created"), choice: shown, icon: CalendarDays });

  // The first click is only remembered, and the popover stays open.
  const choose = (day: Date) => {
    if (!first) return setFirst(day);
    // The days may be clicked in either order: the 12th and then the 8th gives 8 to 12. The same
    // day twice gives a range of one day.
    const [earlier, later] = first <= day ? [first, day] : [day, first];
    setFirst(undefined);
    setOpen(false);
    onChoose({ from: localDateKey(earlier), to: localDateKey(later) });
  };

  return (
    <LateTrigger load={loadCalendar} popup="dialog" button={button}>
      {({ Calendar, Popover, PopoverContent, PopoverTrigger, de, enUS }, trigger) => {
        // Locales such as "de-AT" get the German calendar, all others the US English one.
        const calendarLocale = locale.startsWith("de") ? de : enUS;
        return (
          <Popover
            open={open}
            onOpenChange={(isOpen) => {
              // Closing or reopening drops a half-made choice, so the next click counts as a first
              // day again.
              setOpen(isOpen);
              setFirst(undefined);
            }}
          >
            <PopoverTrigger {...trigger} />
            <PopoverContent align="start" className="flex w-auto flex-col p-0" aria-label={t("columns.created")}>
              <Calendar
                mode="range"
                autoFocus
                selected={first ? { from: first } : { from: start, to: end }}
                onSelect={(_range, day) => choose(day)}
                defaultMonth={end ?? start}
                locale={calendarLocale}
                weekStartsOn={calendarLocale.options?.weekStartsOn ?? 0}
              />
              {shown && (
                <Button
                  variant="ghost"
                  size="chat"
                  className="mx-3 mb-3"
                  onClick={() => {
                    setOpen(false);
                    // Empty days take the filter away.
                    onChoose({});
                  }}
                >
                  {t("filters.anyDate")}
                </Button>
              )}
            </PopoverContent>
          </Popover>
        );
      }}
    </LateTrigger>
  );
}
