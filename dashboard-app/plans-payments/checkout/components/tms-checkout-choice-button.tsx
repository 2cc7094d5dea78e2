/*
 * Draws one option of a choice as a button that stays pressed while it is selected. The caller
 * holds the selection: the button reports a click through `onSelect` and changes its look when
 * `selected` comes back.
 */
import type { LucideIcon } from "lucide-react";
import { cn } from "#ui/foundation";

type TmsCheckoutChoiceButtonProps = {
  selected: boolean;
  disabled?: boolean;
  icon: LucideIcon;
  label: string;
  onSelect: () => void;
};

/** One of few ways, with its sign. */
export function TmsCheckoutChoiceButton({ selected, disabled, icon: Icon, ...props }: TmsCheckoutChoiceButtonProps) {
  // `type="button"` keeps a click from submitting a surrounding form; `aria-pressed` says in words
  // what the border colour shows.
  return (
    <button
      type="button"
      aria-pressed={selected}
      disabled={disabled}
      onClick={props.onSelect}
      className={cn(
        "flex min-h-12 flex-1 items-center justify-center gap-2 rounded-xl border-2 bg-white px-4 font-medium text-sm",
        "outline-none transition-colors focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2",
        "disabled:pointer-events-none disabled:opacity-50",
        selected ? "border-trovela-navy" : "border-trovela-creme hover:border-trovela-creme-dark",
      )}
    >
      <Icon aria-hidden="true" className="size-5 shrink-0" />
      {props.label}
    </button>
  );
}
