/*
 * Offers a time of day as a text input with a list of suggestions. The caller holds the text and
 * hears of each change, even a half-typed one; leaving the field, or pressing Enter with nothing
 * marked in the list, rewrites what can be read as a time to "HH:mm". Whether the last change came
 * from typing decides if the list is narrowed to matching times or shown whole and scrolled to the
 * current one.
 */
import { Autocomplete } from "@base-ui/react/autocomplete";
import { Clock } from "lucide-react";
import { type ComponentPropsWithRef, useMemo, useRef, useState } from "react";
import { cn } from "#ui/foundation";
import { keepOnEscape } from "../keep-on-escape";
import { completedTime, isCompleteTime, TIME_PATTERN, timeOptions } from "./time-options";

export type TimeInputProps = Omit<
  ComponentPropsWithRef<"input">,
  "value" | "defaultValue" | "onChange" | "onKeyDown" | "step"
> & {
  /** "HH:mm", or what has been typed of it so far. */
  value: string;
  /**
   * Gets the raw text while typing, so the caller must keep incomplete times and hand them back as
   * value.
   */
  onValueChange: (value: string) => void;
  label: string;
  /** Minutes between two times of the list. */
  step?: number;
};

/** A time of day, typed or taken from a list. Once the field is left, "8:30" is a time too. */
export function TimeInput({
  value,
  onValueChange,
  label,
  step = 30,
  disabled,
  className,
  onBlur,
  ...props
}: TimeInputProps) {
  const list = useRef<HTMLDivElement>(null);
  const [typed, setTyped] = useState(false);
  // Depends on value because a complete time off the step, such as 08:10 at 30 minutes, is added
  // at its place.
  const times = useMemo(() => timeOptions(step, value), [step, value]);
  // Typing "08" leaves 08:00 and 08:30 at the default step; opened by a click, the list keeps
  // every time, so another one can be picked.
  const shown = typed ? times.filter((time) => time.startsWith(value)) : times;

  const scrollToCurrent = () => {
    const current = list.current?.querySelector<HTMLElement>("[data-current]");
    // Nothing to scroll to while the list isn't rendered or no entry equals the value.
    if (!list.current || !current) return;
    // Centres the current time. At the default step 08:00 has 16 rows of 36px and 6px padding
    // above it, so its offset is 582; in a list 240px high that gives 582 - (240 - 36) / 2 = 480.
    // The offset counts from the list because the list is positioned.
    list.current.scrollTop = current.offsetTop - (list.current.clientHeight - current.offsetHeight) / 2;
  };

  function complete(): void {
    // "830" becomes "08:30", while "25" can't be completed and stays as typed. A time already
    // complete isn't reported again.
    const time = completedTime(value);
    if (time && time !== value) onValueChange(time);
  }

  return (
    <Autocomplete.Root
      items={times}
      filteredItems={shown}
      value={value}
      disabled={disabled}
      openOnInputClick
      onOpenChange={(open, details) => {
        if (!open) return;
        const byTyping = details.reason === "input-change";
        // Who corrects a complete time knows what to type; the list would only be in the way.
        if (byTyping && isCompleteTime(value)) {
          // Cancelling keeps the list closed; value is still the text of the last render here,
          // from before this keystroke.
          details.cancel();
          return;
        }
        setTyped(byTyping);
        // Waits a frame so that the list is in the page and can be measured.
        if (!byTyping) requestAnimationFrame(scrollToCurrent);
      }}
      onValueChange={(next, details) => {
        // Picking an entry isn't typing, so the filter is lifted again.
        setTyped(details.reason === "input-change");
        onValueChange(next);
      }}
    >
      <div className="relative w-full">
        <Autocomplete.Input
          placeholder="HH:mm"
          {...props}
          onKeyDown={(event) => {
            keepOnEscape(event);
            // Else Enter takes the time that is marked in the list.
            if (event.key === "Enter" && !event.currentTarget.hasAttribute("aria-activedescendant")) complete();
          }}
          onBlur={(event) => {
            // Completes first, so the caller has been sent the finished time before its own onBlur
            // runs.
            complete();
            onBlur?.(event);
          }}
          type="text"
          inputMode="numeric"
          autoComplete="off"
          pattern={TIME_PATTERN}
          {...(value && !isCompleteTime(value) && { "data-unread": true })}
          maxLength={5}
          aria-label={label}
          className={cn(
            "h-(--control-tool) w-full rounded-md border border-trovela-creme bg-white ps-3 pe-10 text-sm text-trovela-navy",
            "tabular-nums outline-none user-invalid:border-field-error focus:ring-2 focus:ring-trovela-creme/60 disabled:opacity-50",
            className,
          )}
        />
        <Autocomplete.Trigger
          tabIndex={-1}
          aria-hidden="true"
          className="absolute inset-y-0 end-1 flex w-8 items-center justify-center text-trovela-grey data-disabled:opacity-50"
        >
          <Clock className="size-4" />
        </Autocomplete.Trigger>
      </div>
      <Autocomplete.Portal>
        <Autocomplete.Positioner sideOffset={6} className="z-(--layer-toast) outline-none data-empty:hidden">
          <Autocomplete.Popup className="w-(--anchor-width) min-w-28 rounded-lg bg-white text-trovela-navy shadow-float">
            <Autocomplete.List
              ref={list}
              className="relative max-h-[min(15rem,var(--available-height))] overflow-y-auto overscroll-contain p-1.5"
            >
              {(time: string) => (
                <Autocomplete.Item
                  key={time}
                  value={time}
                  data-current={time === value || undefined}
                  className={cn(
                    "flex h-9 cursor-default select-none items-center justify-center rounded-md text-sm tabular-nums outline-none",
                    "data-current:bg-trovela-creme/60 data-current:font-semibold data-highlighted:bg-trovela-creme",
                  )}
                >
                  {time}
                </Autocomplete.Item>
              )}
            </Autocomplete.List>
          </Autocomplete.Popup>
        </Autocomplete.Positioner>
      </Autocomplete.Portal>
    </Autocomplete.Root>
  );
}
