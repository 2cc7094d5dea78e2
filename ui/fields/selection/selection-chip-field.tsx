/*
 * Sums up a selection in one button: a chip for each of the first few options, then one chip that
 * counts the rest, or the placeholder when nothing is chosen. It keeps no state. The caller owns
 * the selection and `open`, and a click only calls `onClick`, so the caller has to open the drawer
 * and pass the new `open` back.
 */
import { ChevronDown } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";

/**
 * With six options chosen, four get a chip and `overflowLabel` receives 2. With exactly four,
 * there is no extra chip.
 */
const SHOWN_CHIPS = 4;

/**
 * Shared with the drawer, which lists the same options in full.
 */
export type SelectionOption = {
  /**
   * Has to be unique within a list: it is the React key, and the drawer finds and reports selected
   * options by it.
   */
  id: string;
  label: string;
  /**
   * Appears only in the drawer; the chips are typed without it.
   */
  description?: ReactNode;
  icon?: ReactNode;
  disabled?: boolean;
};

export type SelectionChipFieldProps = {
  id?: string;
  /**
   * The order matters, since the chips are taken from the front.
   */
  selectedOptions: readonly Pick<SelectionOption, "id" | "label" | "icon">[];
  placeholder: ReactNode;
  /**
   * Reaches the button through the rest props, together with `id`, `disabled` and
   * `aria-describedby`.
   */
  onClick: () => void;
  /** Whether the drawer that the field opens is open. */
  open: boolean;
  disabled?: boolean;
  /** Names the choices that found no room, "+3" for example. */
  overflowLabel: (hiddenCount: number) => string;
  className?: string;
  /** Says what is chosen here, when no visible label does. */
  label?: string;
  "aria-describedby"?: string;
};

/** Shows what was chosen as chips and opens a `SelectionDrawer` to change it. */
export function SelectionChipField({
  selectedOptions,
  placeholder,
  open,
  overflowLabel,
  className,
  label,
  ...button
}: SelectionChipFieldProps) {
  const shown = selectedOptions.slice(0, SHOWN_CHIPS);
  // Cannot fall below zero, because the slice is never longer than the selection.
  const hiddenCount = selectedOptions.length - shown.length;
  const chip = "inline-flex h-6 max-w-full items-center gap-1 rounded-md bg-trovela-creme px-2 font-medium text-xs";
  return (
    <button
      {...button}
      type="button"
      aria-haspopup="dialog"
      aria-expanded={open}
      className={cn(
        "flex min-h-(--control-tool) w-full items-center justify-between gap-2 rounded-lg border-2 border-trovela-creme",
        "bg-white px-3 py-1 text-start text-sm text-trovela-navy outline-none transition-colors",
        "enabled:hover:border-trovela-navy focus-visible:border-trovela-navy aria-expanded:border-trovela-navy",
        "disabled:cursor-not-allowed disabled:opacity-50",
        className,
      )}
    >
      {label && <span className="sr-only">{label}: </span>}
      {shown.length === 0 ? (
        <span className="truncate text-trovela-grey">{placeholder}</span>
      ) : (
        <span className="flex min-w-0 flex-wrap gap-1">
          {shown.map((option) => (
            <span key={option.id} className={chip}>
              {option.icon}
              <span className="truncate">{option.label}</span>
            </span>
          ))}
          {hiddenCount > 0 && <span className={chip}>{overflowLabel(hiddenCount)}</span>}
        </span>
      )}
      <ChevronDown aria-hidden="true" className="size-4 shrink-0 opacity-50" />
    </button>
  );
}
