import { useState } from "react";
import { formatLocalDate, parseLocalDate } from "#app/order-creation";
import { DISPLAY_TIME_ZONE, todayDateKey } from "#app/runtime";
import { useLocale } from "#ui/environment";
import { cn } from "#ui/foundation";

type LocalDateInputProps = {
  /** "2026-10-31", or nothing yet. */
  value: string | undefined;
  /** Earlier days are refused; a day without a year is the next one from here. */
  earliest?: string;
  onChange: (dateKey: string) => void;
  onFocus?: () => void;
  placeholder?: string;
  disabled?: boolean;
  /** The calendar beside it edits this date. */
  active?: boolean;
  "aria-label": string;
};

/** A date that is typed the way people write it: "1.5." in German, "5/1" in English. */
export function LocalDateInput({
  value,
  earliest = "",
  onChange,
  onFocus,
  placeholder,
  disabled,
  active = false,
  "aria-label": label,
}: LocalDateInputProps) {
  const locale = useLocale();
  const [typed, setTyped] = useState<string>();
  const [isInvalid, setInvalid] = useState(false);
  const shown = value ? formatLocalDate(value, locale) : "";
  const [typedFor, setTypedFor] = useState(value);
  if (typedFor !== value) {
    // Another day was picked: what was typed for the one before has had its time.
    setTypedFor(value);
    setTyped(undefined);
    setInvalid(false);
  }

  const entry = typed?.trim() ?? "";
  const year = Number((value || todayDateKey(DISPLAY_TIME_ZONE)).slice(0, 4));
  const dateKey = (earliest ? [year, year + 1] : [year])
    .map((fallbackYear) => parseLocalDate(entry, locale, fallbackYear))
    .find((date) => date !== null && date >= earliest);

  function take(): void {
    if (typed === undefined) return;
    if (!entry) {
      setTyped(undefined);
      setInvalid(false);
      return;
    }
    setInvalid(!dateKey);
    if (!dateKey) return;
    setTyped(undefined);
    if (dateKey !== value) onChange(dateKey);
  }

  return (
    <input
      type="text"
      inputMode="numeric"
      autoComplete="off"
      aria-label={label}
      aria-invalid={isInvalid || undefined}
      data-unread={(entry !== "" && !dateKey) || undefined}
      placeholder={placeholder}
      disabled={disabled}
      value={typed ?? shown}
      onChange={(event) => {
        setTyped(event.target.value);
        setInvalid(false);
      }}
      onFocus={(event) => {
        event.target.select();
        onFocus?.();
      }}
      onBlur={take}
      onKeyDown={(event) => {
        if (event.key !== "Enter") return;
        event.preventDefault();
        take();
      }}
      className={cn(
        "h-(--control-tool) w-full min-w-0 rounded-lg border-2 bg-white px-3 text-sm tabular-nums outline-none",
        "transition-colors placeholder:text-trovela-500 focus:border-trovela-navy disabled:opacity-50",
        isInvalid ? "border-field-error focus:border-field-error" : "border-trovela-creme",
        active && !isInvalid && "border-trovela-navy",
      )}
    />
  );
}
