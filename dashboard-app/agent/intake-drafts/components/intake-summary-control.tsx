/*
 * Shows one labelled value as a button that opens a popover for changing it. Whether the popover
 * is open is the caller's state: each wanted change goes out through `onOpenChange` and takes
 * effect once `open` comes back changed. The editor itself arrives as `children`, so nothing is
 * stored here.
 */
import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import { Popover, PopoverContent, PopoverTrigger } from "#ui/overlays";

export type IntakeControlProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Something is missing here. */
  attention: boolean;
  /**
   * Reaches the trigger only; whether the popover shows still follows `open`.
   */
  disabled: boolean;
};

type IntakeSummaryControlProps = IntakeControlProps & {
  icon: LucideIcon;
  label: string;
  /**
   * Clamped to two lines on the button, which is why the full text is also its tooltip and part of
   * the trigger's accessible name.
   */
  value: string;
  /** Names the popover. */
  title?: string;
  /**
   * Goes to the popover's content, not to the trigger.
   */
  className?: string;
  children: ReactNode;
};

/** One fact of a draft, and the popover that changes it. */
export function IntakeSummaryControl({
  open,
  onOpenChange,
  attention,
  disabled,
  icon: Icon,
  label,
  value,
  title = label,
  className,
  children,
}: IntakeSummaryControlProps) {
  return (
    <Popover open={open} onOpenChange={(next) => onOpenChange(next)}>
      <PopoverTrigger
        disabled={disabled}
        aria-label={`${label}: ${value}`}
        className={cn(
          "flex min-w-0 items-center gap-2 rounded-lg border-2 bg-white px-3 py-1.5 text-start outline-none transition-colors",
          "enabled:hover:border-trovela-navy focus-visible:border-trovela-navy disabled:opacity-60",
          attention ? "border-amber-border bg-amber-bg" : "border-trovela-creme",
        )}
      >
        <Icon aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
        <span className="min-w-0">
          <span title={label} className="line-clamp-2 text-trovela-grey text-xs">
            {label}
          </span>
          <span title={value} className="wrap-anywhere line-clamp-2 font-medium text-sm">
            {value}
          </span>
        </span>
      </PopoverTrigger>
      <PopoverContent align="start" aria-label={title} className={cn("max-w-[calc(100vw-2rem)]", className)}>
        {children}
      </PopoverContent>
    </Popover>
  );
}
