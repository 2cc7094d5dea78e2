/*
 * Draws a round info button that opens a popover with labelled amounts and, below a border, their
 * total. Nothing here adds up the rows or checks them against the total, so the caller must keep
 * the two in agreement. Rows and total go through the same `BreakdownLine`, which makes each a
 * term and its description in one list.
 */
import { Info } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import { Popover, PopoverContent, type PopoverContentProps, PopoverTrigger } from "./popover";

type PriceLine = { label: ReactNode; value: ReactNode };

export type PriceBreakdownPopoverProps = {
  /**
   * Used three times: as the accessible name of the button and of the popover, and as the visible
   * heading.
   */
  label: string;
  /**
   * `key` is taken out for React before the rest is spread, so it must be unique among the rows.
   */
  rows: (PriceLine & { key: string; tone?: "saving" | undefined })[];
  total: PriceLine;
  side?: PopoverContentProps["side"];
  align?: PopoverContentProps["align"];
  size?: "md" | "sm";
  testId?: string;
};

/** Shows what a price is made of. Values come in formatted. */
export function PriceBreakdownPopover({
  label,
  rows,
  total,
  side = "top",
  align = "end",
  size = "md",
  testId,
}: PriceBreakdownPopoverProps) {
  const small = size === "sm";
  return (
    <Popover>
      <PopoverTrigger
        type="button"
        openOnHover
        delay={100}
        aria-label={label}
        className={cn(
          "inline-flex shrink-0 items-center justify-center rounded-full text-trovela-navy transition-colors",
          "outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue",
          small ? "size-6" : "size-8",
        )}
      >
        <Info aria-hidden="true" className={small ? "size-3.5" : "size-4"} />
      </PopoverTrigger>
      <PopoverContent
        side={side}
        align={align}
        aria-label={label}
        className="w-80 max-w-[calc(100vw-2rem)] text-trovela-navy"
      >
        <p className="mb-3 font-semibold">{label}</p>
        <dl className="flex flex-col gap-2 text-sm" data-testid={testId}>
          {rows.map(({ key, tone, ...row }) => (
            <BreakdownLine key={key} {...row} className={tone === "saving" ? "text-green-text" : undefined} />
          ))}
          <BreakdownLine {...total} className="border-trovela-creme border-t pt-2 font-semibold" />
        </dl>
      </PopoverContent>
    </Popover>
  );
}

/**
 * The value never shrinks, so a long label wraps instead; digits of equal width keep the amounts
 * in line.
 */
function BreakdownLine({ label, value, className }: PriceLine & { className?: string | undefined }) {
  return (
    <div className={cn("flex justify-between gap-4", className)}>
      <dt>{label}</dt>
      <dd className="shrink-0 tabular-nums">{value}</dd>
    </div>
  );
}
