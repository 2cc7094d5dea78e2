/*
 * Lets people set the start and end of a time window, or one point in time, through a calendar
 * shared by both sides and typed fields for each. The value and the mode belong to the parent.
 * Kept here are the side the calendar edits, the month it shows and the last valid value, which
 * the date and time setters receive as a reference. Every edit runs through one function that
 * passes it on even when it is invalid, so the error text reflects what the parent holds.
 */
import { de } from "date-fns/locale/de";
import { enUS } from "date-fns/locale/en-US";
import { Plus, X } from "lucide-react";
import { useId, useRef, useState } from "react";
import {
  DEFAULT_SLOT_MINUTES,
  isTimeWindowValid,
  setTimeWindowDate,
  setTimeWindowTime,
  switchTimeWindowMode,
  type TimeWindowMode,
  type TimeWindowSide,
  timeWindowBaseDate,
} from "#app/order-creation";
import { dateKeyToLocalNoon, localDateKey, type TimeWindowInput } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Calendar, TimeInput } from "#ui/fields";
import { Button, cn } from "#ui/foundation";
import { LocalDateInput } from "./local-date-input";

type StopTimeWindowEditorProps = {
  /**
   * Each side is a local date and time joined by T, such as 2026-05-01T08:30, and is split at that
   * letter below. A side may be missing.
   */
  value: TimeWindowInput;
  onChange: (window: TimeWindowInput) => void;
  mode: TimeWindowMode;
  onModeChange: (mode: TimeWindowMode) => void;
  /** A point in time is no choice. */
  windowOnly?: boolean;
  slotMinutes?: number;
};

/** Edits when a stop is served: a calendar for the days, fields for what is quicker typed. */
export function StopTimeWindowEditor({
  value,
  onChange,
  mode,
  onModeChange,
  windowOnly = false,
  slotMinutes = DEFAULT_SLOT_MINUTES,
}: StopTimeWindowEditorProps) {
  const t = useTranslations("timeWindows");
  const locale = useLocale();
  const errorId = useId();
  const fields = useRef<HTMLDivElement>(null);
  // The side asked for last, by focusing its date field. What the calendar really edits is
  // activeSide.
  const [chosenSide, setChosenSide] = useState<TimeWindowSide>("start");
  // Starts with the given value without checking it.
  const [lastValid, setLastValid] = useState(value);

  // An empty end cannot hold the calendar while a start exists: with end chosen but only the start
  // set, a click on a day changes the start. If both are empty, the chosen side stands.
  const activeSide = !value[chosenSide] && value.start ? "start" : chosenSide;
  const baseDate = timeWindowBaseDate(value);
  const dateOf = (side: TimeWindowSide) => value[side]?.split("T")[0];
  // Noon keeps the day clear of clock changes around midnight. A side without a date shows the
  // base date as selected.
  const activeDate = dateKeyToLocalNoon(dateOf(activeSide) || baseDate);
  // Separate from the value, so that people can leaf through months without changing anything. The
  // price is that each path that changes a date from here has to move the month itself.
  const [month, setMonth] = useState(() => dateKeyToLocalNoon(dateOf("start") || baseDate));
  // Also decides on which day the week starts. Every locale that does not begin with de gets the
  // US calendar.
  const calendarLocale = locale.startsWith("de") ? de : enUS;
  const isValid = isTimeWindowValid(value, mode);
  const edit = { mode, slotMinutes, lastValid };

  // An invalid value still goes to the parent, but lastValid stays behind at the one before it.
  function change(next: TimeWindowInput): void {
    if (isTimeWindowValid(next, mode)) setLastValid(next);
    onChange(next);
  }

  // A typed date may lie in another month, so the calendar turns to it.
  function changeDate(side: TimeWindowSide, dateKey: string): void {
    setMonth(dateKeyToLocalNoon(dateKey));
    change(setTimeWindowDate(value, side, dateKey, edit));
  }

  // A point has no end, so the calendar goes back to the start. Focus waits for the next frame,
  // when the parent's new mode has had a chance to render, and takes the last input: one of the
  // end's after adding it, one of the start's after removing it.
  function switchMode(next: TimeWindowMode): void {
    const switched = switchTimeWindowMode(value, next, slotMinutes);
    setChosenSide("start");
    // Reads the switched value, since the value prop still holds the old one until the next
    // render.
    setMonth(dateKeyToLocalNoon(switched.start?.split("T")[0] || baseDate));
    setLastValid(switched);
    onModeChange(next);
    onChange(switched);
    // The pressed button goes away: on to the side that is new, or alone.
    requestAnimationFrame(() => [...(fields.current?.querySelectorAll("input") ?? [])].at(-1)?.focus());
  }

  const sides: TimeWindowSide[] = mode === "point" ? ["start"] : ["start", "end"];
  return (
    <div className="flex flex-col gap-4 sm:flex-row">
      <Calendar
        mode="single"
        required
        selected={activeDate}
        onSelect={(day) => changeDate(activeSide, localDateKey(day))}
        month={month}
        onMonthChange={setMonth}
        locale={calendarLocale}
        weekStartsOn={calendarLocale.options?.weekStartsOn ?? 0}
        className="shrink-0 p-0"
      />
      <div ref={fields} className="flex min-w-0 flex-1 flex-col gap-3">
        {sides.map((side) => {
          // In point mode the single side is start, but it is labelled as a point.
          const label = t(mode === "point" ? "point" : side);
          // Undefined while the side is empty. Its date field is then disabled and shows the
          // placeholder for any time, and the time field is the way to give the side a value.
          const date = dateOf(side);
          return (
            // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a frame and a minimum width of its own.
            <div key={side} role="group" aria-label={label} className="flex flex-col gap-1.5">
              <div className="flex h-5 items-center justify-between font-medium text-sm">
                {label}
                {side === "end" && !windowOnly && (
                  <button
                    type="button"
                    aria-label={t("removeEnd")}
                    title={t("removeEnd")}
                    onClick={() => switchMode("point")}
                    className="rounded-sm p-0.5 text-trovela-grey outline-none hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue"
                  >
                    <X aria-hidden="true" className="size-4" />
                  </button>
                )}
              </div>
              <LocalDateInput
                value={date}
                onChange={(dateKey) => changeDate(side, dateKey)}
                onFocus={() => {
                  // From now on, days clicked in the calendar go to this side.
                  setChosenSide(side);
                  if (date) setMonth(dateKeyToLocalNoon(date));
                }}
                placeholder={t(date ? "datePlaceholder" : "any")}
                disabled={!value[side]}
                active={mode === "window" && side === activeSide}
                aria-label={`${label}: ${t("date")}`}
              />
              <TimeInput
                label={label}
                value={value[side]?.split("T")[1] ?? ""}
                onValueChange={(time) => change(setTimeWindowTime(value, side, time, edit))}
                step={slotMinutes}
                required={mode === "point"}
                {...(mode === "window" && { placeholder: t("any") })}
                aria-invalid={!isValid || undefined}
                aria-describedby={isValid ? undefined : errorId}
                className={cn("rounded-lg border-2", !isValid && "border-field-error")}
              />
            </div>
          );
        })}
        {mode === "point" && !windowOnly && (
          <Button
            variant="ghost"
            aria-label={t("addEnd")}
            title={t("addEnd")}
            onClick={() => switchMode("window")}
            className="h-9 justify-start gap-1.5 self-start px-2 text-sm"
          >
            <Plus aria-hidden="true" />
            {t("endTime")}
          </Button>
        )}
        <p id={errorId} role="status" className="text-destructive text-xs empty:hidden">
          {isValid ? null : t(mode === "point" ? "invalidPoint" : "invalid")}
        </p>
      </div>
    </div>
  );
}
