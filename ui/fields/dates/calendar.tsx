/*
 * Wraps DayPicker with its own look, locale texts, day labels and day button. Calendar first
 * settles the locale and today's date in the zone of the environment, then derives from them the
 * labels and, for captions with dropdowns, the range of years. What the caller passes in
 * classNames, components and labels is spread over these defaults, so it replaces them entry by
 * entry.
 */
import { ChevronDown, ChevronLeft, ChevronRight, ChevronUp } from "lucide-react";
import { useEffect, useRef } from "react";
import {
  type ChevronProps,
  type ClassNames,
  type DayButtonProps,
  DayPicker,
  type DayPickerProps,
  getDefaultClassNames,
  type Labels,
} from "react-day-picker";
import { de } from "react-day-picker/locale/de";
import { useTimeZone } from "#ui/environment";
import { cn } from "#ui/foundation";
import { todayIn } from "./calendar-days";

export type CalendarProps = DayPickerProps;

/**
 * Keyed by the code of a date-fns locale, since that is how resolveCalendarLocale finds the
 * replacement.
 */
const CALENDAR_LOCALES: Record<string, DayPickerProps["locale"]> = { de };

/** Adds the calendar's own texts to a locale of the date library. */
export function resolveCalendarLocale(locale: DayPickerProps["locale"]): DayPickerProps["locale"] {
  // Labels already present are left alone, and without a locale DayPicker falls back to its own.
  if (!locale || locale.labels) return locale;
  // A plain German locale has the code "de" and is swapped for the entry above; "en-US" has no
  // entry and comes back unchanged, so Calendar adds dayLabel to it.
  return (locale.code && CALENDAR_LOCALES[locale.code]) || locale;
}

/** One or more months to choose days from. */
export function Calendar({
  className,
  classNames,
  showOutsideDays = false,
  captionLayout = "label",
  startMonth,
  endMonth,
  components,
  locale,
  labels,
  ...props
}: CalendarProps) {
  const calendarLocale = resolveCalendarLocale(locale);
  // Passed before the other props, so a caller can still set another today.
  const today = todayIn(useTimeZone());
  const year = today.getFullYear();
  // Dropdowns need a finite list of years. In 2026 they run from January 1906 to December 2036
  // unless the caller sets startMonth or endMonth; a plain label leaves both ends open.
  const hasDropdowns = captionLayout !== "label";
  return (
    <DayPicker
      today={today}
      {...props}
      className={cn("p-3", className)}
      classNames={{ ...calendarClassNames(hasDropdowns), ...classNames }}
      showOutsideDays={showOutsideDays}
      captionLayout={captionLayout}
      startMonth={startMonth ?? (hasDropdowns ? new Date(year - 120, 0) : undefined)}
      endMonth={endMonth ?? (hasDropdowns ? new Date(year + 10, 11) : undefined)}
      components={{ Chevron: CalendarChevron, DayButton: CalendarDayButton, ...components }}
      locale={calendarLocale}
      labels={calendarLocale?.labels ? labels : { labelDayButton: dayLabel, ...labels }}
    />
  );
}

/** The package's own English label says "1st" for a button that shows "1", which speech control does not find. */
const dayLabel: Labels["labelDayButton"] = (date, { today, selected }, options) => {
  // Gives "Today, Sunday, March 1, 2026, selected", which contains the visible "1". It is used
  // only when the locale brings no labels, because its added words are English.
  const day = new Intl.DateTimeFormat(options?.locale?.code ?? "en-US", { dateStyle: "full" }).format(date);
  return `${today ? "Today, " : ""}${day}${selected ? ", selected" : ""}`;
};

/**
 * Each entry keeps DayPicker's default class next to the new ones. The navigation lies across the
 * top of the months, so it lets pointer events through to the dropdowns below and only its buttons
 * take them back. The dropdown itself is transparent and stretched over the caption label, which
 * is what the user sees.
 */
function calendarClassNames(hasDropdowns: boolean): Partial<ClassNames> {
  const defaults = getDefaultClassNames();
  const navButton = [
    "inline-flex size-8 items-center justify-center rounded-md border border-trovela-creme text-trovela-navy outline-none",
    "pointer-events-auto hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-navy",
    "aria-disabled:cursor-not-allowed aria-disabled:opacity-40",
  ];
  return {
    months: cn("relative flex flex-wrap gap-6", defaults.months),
    nav: cn("pointer-events-none absolute inset-x-0 top-0 z-1 flex justify-between", defaults.nav),
    button_previous: cn(navButton, defaults.button_previous),
    button_next: cn(navButton, defaults.button_next),
    month_caption: cn("flex h-8 items-center justify-center px-10", defaults.month_caption),
    caption_label: cn(
      hasDropdowns
        ? "flex h-9 items-center gap-1 px-2 font-medium text-sm text-trovela-navy [&>svg]:size-3.5 [&>svg]:text-trovela-grey"
        : "whitespace-nowrap font-bold text-base text-trovela-navy",
      defaults.caption_label,
    ),
    dropdowns: cn("flex h-9 items-center gap-2", defaults.dropdowns),
    dropdown_root: cn(
      "relative rounded-lg border-2 border-trovela-creme bg-white focus-within:border-trovela-navy",
      defaults.dropdown_root,
    ),
    dropdown: cn("absolute inset-0 w-full cursor-pointer opacity-0", defaults.dropdown),
    month_grid: cn("w-full border-separate border-spacing-x-0 border-spacing-y-1", defaults.month_grid),
    weekday: cn("min-w-9 py-2 font-bold text-sm text-trovela-grey", defaults.weekday),
    day: cn("p-0 text-center", defaults.day),
    outside: cn("text-trovela-grey-muted", defaults.outside),
    hidden: cn("invisible", defaults.hidden),
  };
}

/**
 * The keys are DayPicker's orientation names; a chevron without one points down.
 */
const chevrons = { up: ChevronUp, down: ChevronDown, left: ChevronLeft, right: ChevronRight };

function CalendarChevron({ orientation = "down", className }: ChevronProps) {
  const Icon = chevrons[orientation];
  return <Icon aria-hidden="true" className={cn("size-4", className)} />;
}

/** One day of the grid. */
export function CalendarDayButton({ day: _, modifiers, className, ...props }: DayButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  // DayPicker tells which day has the focus through this modifier, and a custom day button has to
  // move the real focus itself. Without this, arrow keys would change the modifier but leave the
  // browser's focus on the old day.
  useEffect(() => {
    if (modifiers.focused) button.current?.focus();
  }, [modifiers.focused]);

  return (
    <button
      ref={button}
      type="button"
      {...props}
      className={cn(
        "inline-flex size-9 items-center justify-center rounded-full text-sm outline-none",
        "focus-visible:ring-2 focus-visible:ring-trovela-navy focus-visible:ring-offset-2",
        dayLook(modifiers),
        !modifiers.selected && !modifiers.disabled && "hover:bg-trovela-creme",
        className,
      )}
    />
  );
}

/**
 * The first match wins, so the order matters: a selected day looks selected even when disabled,
 * and today looks disabled when it can't be chosen.
 */
function dayLook(modifiers: DayButtonProps["modifiers"]): string {
  if (modifiers.selected) return "bg-trovela-navy font-bold text-white";
  if (modifiers.disabled) return "cursor-not-allowed text-trovela-grey-muted";
  if (modifiers.today) return "bg-trovela-surface font-medium text-trovela-navy";
  if (modifiers.outside) return "text-trovela-grey-muted";
  return "cursor-pointer text-trovela-navy";
}
