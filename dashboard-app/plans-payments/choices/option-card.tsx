/*
 * Draws a selectable card as a toggle button with a check mark in its corner. The card keeps no
 * state: the parent passes in whether it is selected and is told of clicks, so that only one card
 * of a group is selected is up to the parent.
 */
import { Check } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";

type TmsChoiceMarkProps = { selected: boolean; round?: boolean };

/** Shows at a glance which option is chosen. */
export function TmsChoiceMark({ selected, round = true }: TmsChoiceMarkProps) {
  // Hidden from assistive technology because it only repeats visually what the surrounding control
  // has to announce; in the card, aria-pressed does that.
  return (
    <span
      aria-hidden="true"
      className={cn(
        "flex size-5.5 shrink-0 items-center justify-center border-2",
        round ? "rounded-full" : "rounded-md",
        selected ? "border-trovela-navy bg-trovela-navy text-white" : "border-trovela-creme-dark bg-white",
      )}
    >
      {selected && <Check className="size-3.5" strokeWidth={3} />}
    </span>
  );
}

type OptionCardProps = {
  selected: boolean;
  disabled?: boolean | undefined;
  /**
   * Also called on a click on the card that is already selected, so choosing the same option twice
   * must do no harm.
   */
  onSelect: () => void;
  title: ReactNode;
  chip?: ReactNode;
  /**
   * Rendered inside a button, where HTML allows only phrasing content: pass spans rather than
   * paragraphs or blocks.
   */
  children?: ReactNode;
};

/** One of several cards, of which one is chosen. */
export function OptionCard({ selected, disabled, onSelect, title, chip, children }: OptionCardProps) {
  return (
    <button
      type="button"
      aria-pressed={selected}
      disabled={disabled}
      onClick={onSelect}
      className={cn(
        "flex flex-col rounded-xl border-2 bg-white p-4 text-start text-sm outline-none transition-colors",
        "focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2",
        "disabled:pointer-events-none disabled:opacity-50",
        selected ? "border-trovela-navy" : "border-trovela-creme hover:border-trovela-creme-dark",
      )}
    >
      <span className="flex w-full items-start justify-between gap-3">
        <span className="flex flex-wrap items-center gap-2 font-semibold">
          {title}
          {chip}
        </span>
        <TmsChoiceMark selected={selected} />
      </span>
      {children}
    </button>
  );
}
