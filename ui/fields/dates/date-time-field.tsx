/*
 * Joins a date field and a time input into one local date-time text. Both halves live in local
 * state, since the caller only ever receives a joined value or "" while a half is missing or
 * incomplete. Each edit updates the state and reports the joined result; a value from outside that
 * differs from that result replaces both halves.
 */
import { useId, useState } from "react";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { DateField } from "./date-field";
import { TimeInput } from "./time-input";
import { isCompleteTime } from "./time-options";

export type DateTimeFieldProps = {
  id?: string;
  label: string;
  /** Local date and time such as "2026-03-01T08:30"; empty while one of them is missing. */
  value: string;
  onChange: (value: string) => void;
  size?: "sm" | "lg";
  disabled?: boolean;
  className?: string;
};

/** Makes a time input match a date field of the same size. */
export const timeInputSizeClasses = {
  sm: "rounded-lg border-2",
  lg: "h-(--field-roomy) rounded-field border-2 text-base",
};

/** A day and a time of day side by side. */
export function DateTimeField({ id, label, value, onChange, size = "lg", disabled, className }: DateTimeFieldProps) {
  const t = useTranslations("dateField");
  const [parts, setParts] = useState(() => splitDateTime(value));
  // The value prop last seen, kept to notice when the caller changes it.
  const [given, setGiven] = useState(value);
  // True from a failed submission until the next edit; it shows the message below the fields.
  const [isAsked, setIsAsked] = useState(false);
  const ownId = useId();
  const dateId = id ?? ownId;
  const problemId = `${ownId}-problem`;

  // A half-typed time exists only here; it goes when the caller brings another value.
  if (value !== given) {
    setGiven(value);
    // Deleting a digit of "2026-03-01T08:30" reports "", and that "" comes back as the new value.
    // It equals the joined parts, so the date and the rest of the time stay.
    if (value !== joinDateTime(parts)) setParts(splitDateTime(value));
  }

  // Reports on every edit, so a complete value turns into "" as soon as one half is broken off.
  const edit = (change: Partial<DateTimeParts>) => {
    const next = { ...parts, ...change };
    setParts(next);
    setIsAsked(false);
    onChange(joinDateTime(next));
  };

  return (
    <div className={className}>
      <div className="flex gap-2">
        <DateField
          id={dateId}
          label={label}
          hideLabel
          size={size}
          disabled={disabled}
          value={parts.date}
          onChange={(date) => edit({ date })}
          className="flex-1"
        />
        <div className={cn("shrink-0", size === "sm" ? "w-28" : "w-32")}>
          <TimeInput
            label={t("timeLabel", { label })}
            disabled={disabled}
            value={parts.time}
            // One without the other counts as nothing.
            data-unread={Boolean(parts.date) !== Boolean(parts.time) || undefined}
            aria-describedby={isAsked ? problemId : undefined}
            onInvalid={() => {
              setIsAsked(true);
              // The date comes first: while it is missing, the focus goes to the date button,
              // which carries dateId, and the message asks for the date instead of the time.
              if (!parts.date) document.getElementById(dateId)?.focus();
            }}
            onValueChange={(time) => edit({ time })}
            className={timeInputSizeClasses[size] ?? timeInputSizeClasses.lg}
          />
        </div>
      </div>
      {isAsked && (
        <p id={problemId} role="alert" className="mt-1.5 text-destructive text-xs">
          {t(parts.date ? "timeRequired" : "required")}
        </p>
      )}
    </div>
  );
}

/**
 * Either half may be empty, and the time may be half typed.
 */
type DateTimeParts = { date: string; time: string };

/**
 * Characters 0 to 9 are the day and 11 to 15 the time; the "T" between them and any seconds are
 * dropped. An empty value gives two empty halves.
 */
function splitDateTime(value: string): DateTimeParts {
  return { date: value.slice(0, 10), time: value.slice(11, 16) };
}

function joinDateTime({ date, time }: DateTimeParts): string {
  return /^\d{4}-\d{2}-\d{2}$/.test(date) && isCompleteTime(time) ? `${date}T${time}` : "";
}
