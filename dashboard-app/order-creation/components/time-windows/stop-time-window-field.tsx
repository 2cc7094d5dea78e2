/*
 * Shows a stop's time window on a button and opens a popover to change it. The window belongs to
 * the parent: it comes in as value, goes to StopTimeWindowPanel with the remaining settings, and
 * comes back through onChange. Clicks on the button and the panel's own closing end in the same
 * setter, so the open state has one owner, either the parent or this component.
 */
import { useRef, useState } from "react";
import { formatTimeWindowInput, formatTimeWindowInputLines, type TimeWindowInput } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Popover, PopoverContent, PopoverTrigger } from "#ui/overlays";
import { StopTimeWindowPanel, type TimeWindowSettings } from "./stop-time-window-panel";
import { useTimeWindowLabels } from "./use-time-window-labels";

type StopTimeWindowFieldProps = TimeWindowSettings & {
  value: TimeWindowInput | undefined;
  onChange: (window: TimeWindowInput | undefined) => void;
  label?: string;
  /** Shown while there is no window. */
  emptyLabel?: string;
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  disabled?: boolean;
  className?: string;
};

/** When a stop is served, and the popover that changes it. */
export function StopTimeWindowField({
  value,
  onChange,
  label,
  emptyLabel,
  open,
  onOpenChange,
  disabled = false,
  className,
  ...settings
}: StopTimeWindowFieldProps) {
  const t = useTranslations("timeWindows");
  const locale = useLocale();
  const labels = useTimeWindowLabels();
  // Lets the popover put the first focus on the first input of the panel. While there is none,
  // true leaves the choice to the popover.
  const panel = useRef<HTMLDivElement>(null);
  const [isOpenHere, setOpenHere] = useState(false);
  // A given open wins, even when it is false. Pass open and onOpenChange together: with
  // onOpenChange alone the local state is never set, and the popover stays closed.
  const isOpen = open ?? isOpenHere;
  const setOpen = onOpenChange ?? setOpenHere;

  const text = (value && formatTimeWindowInput(value, locale, { labels })) || emptyLabel;
  // Without a window there is one line: emptyLabel, or the word for adding when that is missing
  // too.
  const lines = (value && formatTimeWindowInputLines(value, locale, { labels })) || [text || t("add")];
  // With the label "Pickup" and no window, the name is "Pickup: " and then emptyLabel or the word
  // for adding. Without a label, the word for editing needs a window that has a text.
  const name = label ? `${label}: ${text || t("add")}` : value && text ? `${t("edit")}: ${text}` : t("add");

  return (
    <Popover open={isOpen} onOpenChange={(next) => setOpen(next)}>
      <PopoverTrigger
        disabled={disabled}
        aria-label={name}
        title={text || t("add")}
        className={cn(
          "flex h-(--field-roomy) min-w-0 flex-col justify-center rounded-field border-2 border-trovela-creme bg-white px-3",
          "text-start text-sm leading-5 outline-none transition-colors enabled:hover:border-trovela-navy disabled:opacity-60",
          "focus-visible:border-trovela-navy data-popup-open:border-trovela-navy",
          !value && "text-trovela-grey",
          className,
        )}
      >
        {lines.map((line) => (
          <span key={line} className={cn("w-full", lines.length > 1 ? "truncate" : "line-clamp-2")}>
            {line}
          </span>
        ))}
      </PopoverTrigger>
      <PopoverContent
        align="end"
        aria-label={label ? `${label}: ${t("add")}` : t("add")}
        className="w-[min(30rem,calc(100vw-2rem))]"
        // What is typed is quicker than what is looked up.
        initialFocus={() => panel.current?.querySelector("input") ?? true}
      >
        <div ref={panel}>
          <StopTimeWindowPanel {...settings} value={value} onChange={onChange} onClose={() => setOpen(false)} />
        </div>
      </PopoverContent>
    </Popover>
  );
}
