/*
 * Draws the bar above the schedule: today, back and forward, a date picker, the choice of day or
 * week, the tour planner and the switch to other views. It keeps no date or mode of its own; these
 * come in as props, and each change goes out through a callback. Its only state is whether the
 * picker is open. The arrow keys take the same way as the back and forward buttons, through
 * onMove.
 */
import { de } from "date-fns/locale/de";
import { enUS } from "date-fns/locale/en-US";
import { ChevronLeft, ChevronRight, Route } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import type { DispatchView } from "#app/dispatch/board";
import { DispatchViewSwitcher } from "#app/dispatch/board/components";
import { dateKeyToLocalNoon, localDateKey } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Calendar, ToggleGroup, ToggleGroupItem } from "#ui/fields";
import { arrowStep, Button, cn } from "#ui/foundation";
import { Popover, PopoverContent, PopoverTrigger } from "#ui/overlays";
import { formatSchedulerRangeTitle, type SchedulerMode } from "../rules/scheduler-time";

type SchedulerToolbarProps = {
  mode: SchedulerMode;
  days: readonly string[];
  /**
   * The day that is marked in the calendar, and the month the calendar opens with.
   */
  anchor: string;
  today: string;
  defaultView: DispatchView;
  onModeChange: (mode: SchedulerMode) => void;
  /** One day or one week back or forward. */
  onMove: (step: 1 | -1) => void;
  onToday: () => void;
  onPickDate: (day: string) => void;
  onPlanTour: () => void;
};

/**
 * Sets the order of the toggles; each entry also completes a translation key, such as view.day.
 */
const MODES = ["day", "week"] as const;

const barButton = cn(
  "inline-flex h-8 items-center justify-center rounded-md px-2.5 font-medium text-sm text-trovela-grey outline-none hover:text-trovela-navy",
  "focus-visible:ring-2 focus-visible:ring-trovela-blue [&_svg]:size-4",
);
const bar = "flex gap-1 rounded-lg border border-trovela-creme bg-white p-1";

/** Leads through the days and weeks. */
export function SchedulerToolbar({
  mode,
  days,
  anchor,
  today,
  defaultView,
  onModeChange,
  onMove,
  onToday,
  onPickDate,
  onPlanTour,
}: SchedulerToolbarProps) {
  const t = useTranslations("fleetScheduler");
  const locale = useLocale();
  const [isPicking, setPicking] = useState(false);
  // The calendar works with Date objects and the schedule with day keys: the key is converted
  // here, and the picked date back again in onSelect.
  const selected = dateKeyToLocalNoon(anchor);
  const title = formatSchedulerRangeTitle(mode, days, locale, today);

  // Reads the current onMove on each key press, although the listener is added only once. A plain
  // function would keep the callback of the first render.
  const moveByKey = useEffectEvent((event: KeyboardEvent) => {
    const step = arrowStep(event);
    // Arrow keys count only while the body is the target, so fields, toggles and the calendar keep
    // their own use of them. Combinations with Meta, Ctrl or Alt are left to the browser.
    if (!step || event.metaKey || event.ctrlKey || event.altKey || event.target !== document.body) return;
    // Keeps the browser from scrolling with the same key press. It comes after the checks, so
    // other keys keep their effect.
    event.preventDefault();
    onMove(step);
  });
  // No dependencies are needed, as an effect event does not belong among them. The cleanup removes
  // the very function that this run added.
  useEffect(() => {
    window.addEventListener("keydown", moveByKey);
    return () => window.removeEventListener("keydown", moveByKey);
  }, []);

  return (
    <div className="flex shrink-0 flex-wrap items-center gap-2 px-4 pt-4 pb-3">
      <div className={bar}>
        <button type="button" className={barButton} onClick={onToday}>
          {t("actions.today")}
        </button>
        <button
          type="button"
          className={barButton}
          aria-label={t(mode === "day" ? "actions.previousDay" : "actions.previousWeek")}
          onClick={() => onMove(-1)}
        >
          <ChevronLeft aria-hidden="true" />
        </button>
        <button
          type="button"
          className={barButton}
          aria-label={t(mode === "day" ? "actions.nextDay" : "actions.nextWeek")}
          onClick={() => onMove(1)}
        >
          <ChevronRight aria-hidden="true" />
        </button>
      </div>
      <Popover open={isPicking} onOpenChange={setPicking}>
        <PopoverTrigger
          type="button"
          aria-label={`${title}, ${t("actions.pickDate")}`}
          className="rounded-md px-2 py-1 font-semibold text-lg outline-none hover:text-trovela-blue focus-visible:ring-2 focus-visible:ring-trovela-blue"
        >
          {title}
        </PopoverTrigger>
        <PopoverContent align="start" aria-label={t("actions.pickDate")} className="w-auto p-0">
          <Calendar
            mode="single"
            required
            autoFocus
            selected={selected}
            defaultMonth={selected}
            weekStartsOn={1}
            showWeekNumber={mode === "week"}
            locale={locale.startsWith("de") ? de : enUS}
            onSelect={(date: Date) => {
              // The popover is controlled by isPicking, so it has to be closed here once a day is
              // picked.
              setPicking(false);
              onPickDate(localDateKey(date));
            }}
          />
        </PopoverContent>
      </Popover>
      <ToggleGroup
        aria-label={t("view.label")}
        value={mode}
        onValueChange={(next) => onModeChange(next as SchedulerMode)}
        className="ms-auto"
      >
        {MODES.map((entry) => (
          <ToggleGroupItem key={entry} value={entry} className="h-8 py-0">
            {t(`view.${entry}`)}
          </ToggleGroupItem>
        ))}
      </ToggleGroup>
      <Button size="chat" className="h-10" onClick={onPlanTour}>
        <Route aria-hidden="true" />
        {t("tourPlanner.actions.open")}
      </Button>
      <DispatchViewSwitcher defaultView={defaultView} variant="inline" />
    </div>
  );
}
