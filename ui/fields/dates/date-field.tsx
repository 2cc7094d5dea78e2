/*
 * Shows a date as a button that opens a calendar, with the value held by the caller as text. Next
 * to the button a visually hidden input carries the same value, so the browser's form validation
 * can stop a submission. The problem found in the value becomes that input's custom validity
 * message; when the browser reports it, the first invalid field opens its calendar and takes the
 * focus on its button. Choosing a day sends its text to onChange and closes the calendar.
 */
import { de } from "date-fns/locale/de";
import { enUS } from "date-fns/locale/en-US";
import { CalendarDays } from "lucide-react";
import { type ReactNode, useEffect, useId, useRef, useState } from "react";
import { useLocale, useTimeZone, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Popover, PopoverContent, PopoverTrigger } from "#ui/overlays";
import { Calendar, type CalendarProps } from "./calendar";
import {
  type DateProblem,
  dateProblem,
  dayText,
  firstShownMonth,
  isOutsideLimits,
  parseDay,
  todayIn,
} from "./calendar-days";

export type DateFieldProps = {
  label: string;
  hideLabel?: boolean;
  /** A day such as "2026-03-01", or an empty text. */
  value: string;
  onChange: (value: string) => void;
  /**
   * Both limits are themselves allowed; days beyond them are disabled in the calendar.
   */
  min?: string | undefined;
  max?: string | undefined;
  required?: boolean;
  disabled?: boolean;
  description?: ReactNode;
  /**
   * Takes the place of the description, turns the border to its error colour and is announced as
   * an alert. It doesn't block a submission, which depends on value, limits and required alone.
   */
  error?: ReactNode;
  placeholder?: string;
  size?: "sm" | "lg";
  captionLayout?: CalendarProps["captionLayout"];
  /** A day whose month the calendar shows while there is no value. */
  defaultMonth?: string;
  /**
   * Goes to the button, not to the hidden input, so focusing the element with this id reaches the
   * visible control.
   */
  id?: string;
  className?: string;
};

/** A day, chosen from a calendar. */
export function DateField({
  label,
  hideLabel = false,
  value,
  onChange,
  min,
  max,
  required = false,
  disabled = false,
  description,
  error,
  placeholder,
  size = "lg",
  captionLayout = "label",
  defaultMonth,
  id,
  className,
}: DateFieldProps) {
  const t = useTranslations("dateField");
  const locale = useLocale();
  const timeZone = useTimeZone();
  const generatedId = useId();
  // The button is labelled by the label's id and its own, so its name is the label followed by the
  // date it shows.
  const ids = {
    label: `${generatedId}-label`,
    description: `${generatedId}-description`,
    error: `${generatedId}-error`,
    trigger: id ?? `${generatedId}-trigger`,
  };
  const trigger = useRef<HTMLButtonElement>(null);
  const validation = useRef<HTMLInputElement>(null);
  // Keeps who opened the calendar, because that decides the focus: a user's click moves it into
  // the grid, a failed submission leaves it on the button.
  const [open, setOpen] = useState<"by-user" | "by-validation" | false>(false);

  // "de-AT" counts as German and starts the week on Monday; a locale that doesn't begin with "de"
  // gets US English and a Sunday start.
  const calendarLocale = locale.startsWith("de") ? de : enUS;
  const day = parseDay(value);
  const small = size === "sm";
  // A required but empty field is not marked here; only an error from the caller or a readable day
  // outside the limits is.
  const invalid = Boolean(error) || (day !== undefined && isOutsideLimits(value, { min, max }));
  const message = problemMessage(dateProblem(value, { min, max, required }), t, locale);

  // An empty message clears the custom error, so this has to run for "" too, or a corrected date
  // would go on blocking the form.
  useEffect(() => validation.current?.setCustomValidity(message), [message]);

  const choose = (chosen: Date | undefined) => {
    // Clicking the selected day again deselects it and arrives as undefined. An optional field is
    // emptied, a required one keeps its day, and the calendar stays open in both cases.
    if (!chosen) {
      if (!required) onChange("");
      return;
    }
    onChange(dayText(chosen));
    setOpen(false);
  };

  return (
    <div className={cn("relative flex min-w-0 flex-col gap-1.5", className)}>
      <label
        id={ids.label}
        htmlFor={ids.trigger}
        className={cn("font-medium text-label text-trovela-navy", hideLabel && "sr-only")}
      >
        {label}
      </label>
      <Popover open={open !== false} onOpenChange={(next) => setOpen(next && "by-user")}>
        <PopoverTrigger
          ref={trigger}
          type="button"
          id={ids.trigger}
          disabled={disabled}
          aria-labelledby={`${ids.label} ${ids.trigger}`}
          aria-describedby={error ? ids.error : description ? ids.description : undefined}
          aria-invalid={invalid || undefined}
          className={cn(
            "flex w-full items-center justify-between gap-2 border-2 bg-white px-3 text-start text-trovela-navy outline-none",
            "transition-colors focus-visible:ring-2 focus-visible:ring-trovela-navy",
            "disabled:cursor-not-allowed disabled:opacity-50",
            small ? "h-(--control-tool) rounded-lg text-sm" : "h-(--field-roomy) rounded-field text-base",
            invalid ? "border-field-error" : "border-trovela-creme enabled:hover:border-trovela-navy",
          )}
        >
          <span className={cn("truncate", !day && "text-trovela-grey")}>
            {day ? formatDay(day, locale) : (placeholder ?? t("placeholder"))}
          </span>
          <CalendarDays aria-hidden="true" className={cn("shrink-0 text-trovela-grey", small ? "size-4" : "size-5")} />
        </PopoverTrigger>
        <PopoverContent
          align="start"
          aria-label={label}
          className="w-auto p-0"
          // Sent here by a failed submission, the user first hears which field it is.
          initialFocus={open === "by-validation" ? false : undefined}
        >
          <Calendar
            mode="single"
            autoFocus={open === "by-user"}
            selected={day}
            onSelect={choose}
            defaultMonth={firstShownMonth({ value, defaultMonth, min, max }, todayIn(timeZone))}
            captionLayout={captionLayout}
            startMonth={captionLayout === "dropdown" ? parseDay(min) : undefined}
            endMonth={captionLayout === "dropdown" ? parseDay(max) : undefined}
            locale={calendarLocale}
            weekStartsOn={calendarLocale.options?.weekStartsOn ?? 0}
            disabled={(candidate) => isOutsideLimits(dayText(candidate), { min, max })}
          />
        </PopoverContent>
      </Popover>
      {/* Lets the form know the date and whether it may be submitted. */}
      <input
        ref={validation}
        value={value}
        onChange={() => {}}
        required={required}
        disabled={disabled}
        tabIndex={-1}
        aria-hidden="true"
        className="sr-only"
        onInvalid={(event) => {
          // Suppresses the browser's own bubble, which would point at an input nobody sees.
          event.preventDefault();
          // Each invalid control of the form gets its own event, so without this check several
          // calendars would open and compete for the focus.
          if (!isFirstInvalidControl(event.currentTarget)) return;
          setOpen("by-validation");
          trigger.current?.focus();
        }}
      />
      {description && !error && (
        <p id={ids.description} className="text-trovela-grey text-xs">
          {description}
        </p>
      )}
      {error && (
        <p id={ids.error} role="alert" className="text-destructive text-xs">
          {error}
        </p>
      )}
    </div>
  );
}

/**
 * No time zone is passed on purpose of the value: parseDay gives midnight on this computer's
 * clock, and formatting in another zone could show the day before.
 */
function formatDay(day: Date, locale: string): string {
  return new Intl.DateTimeFormat(locale, { dateStyle: "medium" }).format(day);
}

function problemMessage(
  problem: DateProblem | undefined,
  t: ReturnType<typeof useTranslations<"dateField">>,
  locale: string,
): string {
  // The keys of the problems are also those of the texts. No problem gives "", which is what
  // clears the validity message.
  switch (problem?.key) {
    case "required":
      return t("required");
    case "between":
      return t("between", { min: formatDay(problem.min, locale), max: formatDay(problem.max, locale) });
    case "notBefore":
    case "notAfter":
      return t(problem.key, { date: formatDay(problem.date, locale) });
    default:
      return "";
  }
}

/** Of several invalid fields only the first may take the focus. */
function isFirstInvalidControl(control: HTMLInputElement): boolean {
  // The selector names the controls because forms and fieldsets match :invalid as well. The first
  // match is the first in document order; an input without a form counts as first.
  const first = control.form?.querySelector(":is(input, select, textarea):invalid");
  return !first || first === control;
}
