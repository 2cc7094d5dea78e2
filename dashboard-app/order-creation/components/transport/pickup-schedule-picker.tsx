/*
 * Lets the user choose between the soonest pickup and a day and time of their own. The schedule
 * belongs to the parent: each render derives the soonest and the chosen pickup from it and from
 * now, and each choice goes back through onChange. Calendar and typed date share changeDay, which
 * finds a time that the new day offers. Only the month on view is kept here.
 */
import { de } from "date-fns/locale/de";
import { enUS } from "date-fns/locale/en-US";
import { CalendarClock } from "lucide-react";
import { useRef, useState } from "react";
import {
  availablePickupSlots,
  defaultPickupSchedule,
  normalizePickupSchedule,
  type PickupSchedule,
} from "#app/order-creation";
import { dateKeyToLocalNoon, localDateKey, platformDate, zonedCalendarDay } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Calendar, focusUnread, SelectField } from "#ui/fields";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from "#ui/overlays";
import { LocalDateInput } from "../time-windows/local-date-input";

type PickupSchedulePickerProps = {
  schedule: PickupSchedule;
  onChange: (schedule: PickupSchedule) => void;
  /** By whose clocks the time is meant, unless they are the dashboard's own. */
  timeZone?: string;
  /**
   * When left out, the clock is read anew on each render, so the soonest pickup and the offered
   * times can move on between two renders.
   */
  now?: Date;
  /** The order is driven at that time on other days too. */
  repeats?: boolean;
};

/** When the driver comes: as soon as possible, or at a time of the user's choice. */
export function PickupSchedulePicker({
  schedule,
  onChange,
  timeZone,
  now = platformDate(),
  repeats = false,
}: PickupSchedulePickerProps) {
  const t = useTranslations("dashboardPlaceOrder");
  const tPickup = useTranslations("fleetDispatch");
  const locale = useLocale();
  // Serves twice: to focus the first input on opening, and to find a date that could not be read
  // on closing. Such a date keeps the popover open, except when Escape is pressed.
  const panel = useRef<HTMLDivElement>(null);
  // Undefined means that the calendar shows the month of the chosen day. It is reset when the
  // popover opens or closes, so that paging through months leaves no trace.
  const [month, setMonth] = useState<Date>();
  const soonest = defaultPickupSchedule(now, timeZone);
  // What is shown is the normalized schedule, not the one passed in. The parent is not told of a
  // difference; it gets a new schedule when the user chooses something.
  const chosen = normalizePickupSchedule(schedule.date, schedule.time, now, timeZone);
  // An order that repeats is never shown as soonest, even if day and time are the same, because
  // its time holds for other days too. The day is compared by key, since two dates of one day may
  // differ in their hour.
  const isSoonest =
    !repeats && localDateKey(chosen.date) === localDateKey(soonest.date) && chosen.time === soonest.time;
  // "de-AT" gives de, and whatever does not start with "de" gives enUS. This also sets the first
  // day of the week: Monday for de, Sunday for enUS. The text on the button uses the full locale
  // instead.
  const calendarLocale = locale.startsWith("de") ? de : enUS;
  const times = availablePickupSlots(chosen, now, timeZone);

  // Keeps the chosen time if the new day offers it, and otherwise takes the first one offered.
  // With 14:30 chosen and 15:00 and 15:30 on offer, the result is 15:00. A day without any slot
  // falls back to the soonest pickup, so the day changes as well.
  function changeDay(day: Date): void {
    const slots = availablePickupSlots({ date: day, time: chosen.time }, now, timeZone);
    const time = slots.includes(chosen.time) ? chosen.time : slots[0];
    onChange(time ? { date: day, time } : soonest);
  }

  // No time zone is given here, so the date is read in the browser's own zone. The date in a
  // schedule therefore stands for a local calendar day, while timeZone goes to the functions that
  // work out the slots.
  const dayText = chosen.date.toLocaleDateString(locale, { weekday: "short", day: "numeric", month: "short" });
  const text = isSoonest ? t("scheduleTimePlaceholder") : `${dayText}, ${chosen.time}`;
  const choice = "h-11 rounded-field px-3 font-medium text-sm";
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a frame and a minimum width of its own.
    <div
      role="group"
      aria-label={tPickup("pickup")}
      className="flex flex-wrap items-center gap-2 @min-[24rem]:justify-end"
    >
      <span className="w-full text-sm text-trovela-grey @min-[24rem]:w-auto">{tPickup("pickup")}</span>
      <Button variant="outline" aria-pressed={isSoonest} className={choice} onClick={() => onChange(soonest)}>
        {t("scheduleTimeNow")}
      </Button>
      <Popover
        onOpenChange={(open, details) => {
          // A day that could not be read would be taken for the one before.
          if (!open && details.reason !== "escape-key" && focusUnread(panel.current)) details.cancel();
          else setMonth(undefined);
        }}
      >
        <PopoverTrigger
          aria-label={`${tPickup("pickup")}: ${text}`}
          className={cn(buttonVariants({ variant: "outline" }), choice, !isSoonest && "border-trovela-navy")}
        >
          <CalendarClock aria-hidden="true" />
          {text}
        </PopoverTrigger>
        <PopoverContent
          align="end"
          className="w-auto"
          // What is typed is quicker than what is looked up.
          initialFocus={() => panel.current?.querySelector("input") ?? true}
        >
          <PopoverTitle className="mb-3 font-semibold text-base">
            {tPickup("pickup")}: {t("scheduleTimePlaceholder")}
          </PopoverTitle>
          <div ref={panel} className="flex flex-col gap-4 sm:flex-row">
            <Calendar
              mode="single"
              required
              selected={chosen.date}
              onSelect={changeDay}
              today={zonedCalendarDay(now, timeZone)}
              month={month ?? chosen.date}
              onMonthChange={setMonth}
              disabled={{ before: soonest.date }}
              locale={calendarLocale}
              weekStartsOn={calendarLocale.options?.weekStartsOn ?? 0}
              className="p-0"
            />
            <PickupDayAndTime
              day={localDateKey(chosen.date)}
              earliest={localDateKey(soonest.date)}
              time={chosen.time}
              times={times}
              onDay={(dateKey) => {
                const day = dateKeyToLocalNoon(dateKey);
                // A typed day does not turn the calendar's page by itself, so the month is set
                // along with it.
                setMonth(day);
                changeDay(day);
              }}
              onTime={(time) => onChange({ date: chosen.date, time })}
            />
          </div>
        </PopoverContent>
      </Popover>
    </div>
  );
}

type PickupDayAndTimeProps = {
  day: string;
  /**
   * A date key like day, taken from the soonest pickup. The calendar blocks the days before the
   * same date.
   */
  earliest: string;
  time: string;
  times: readonly string[];
  onDay: (dateKey: string) => void;
  onTime: (time: string) => void;
};

/**
 * The typed way to the same choice as the calendar, plus the list of times. It keeps no schedule
 * of its own: a new day goes through changeDay in the parent, which may change the time too.
 */
function PickupDayAndTime({ day, earliest, time, times, onDay, onTime }: PickupDayAndTimeProps) {
  const t = useTranslations("timeWindows");
  return (
    <div className="flex w-36 flex-col gap-4">
      <div className="flex flex-col gap-1.5">
        <span aria-hidden="true" className="font-medium text-label">
          {t("date")}
        </span>
        <LocalDateInput
          value={day}
          earliest={earliest}
          onChange={onDay}
          placeholder={t("datePlaceholder")}
          aria-label={t("date")}
        />
      </div>
      <SelectField
        id="pickup-time"
        size="sm"
        label={t("point")}
        value={time}
        options={times.map((slot) => ({ value: slot, label: slot }))}
        onValueChange={onTime}
      />
    </div>
  );
}
