/*
 * Shows one piece of context as a chip with a button to take it off. It keeps no state: the caller
 * gives the label as a function of the context and removes the context itself in onRemove.
 */
import { Paperclip, X } from "lucide-react";

type SupportContextChipProps<Context> = {
  /**
   * The optional address serves as the tooltip of the chip; the visible text comes from label,
   * which gets the whole context.
   */
  context: Context & { address?: string };
  label: (context: Context) => string;
  removeLabel: string;
  disabled: boolean;
  onRemove: () => void;
};

/** What goes along with the next message, unless it is taken off. */
export function SupportContextChip<Context>(props: SupportContextChipProps<Context>) {
  const { context, label, removeLabel, disabled, onRemove } = props;
  return (
    <span
      title={context.address}
      className="flex max-w-full items-center gap-1.5 rounded-md border bg-trovela-surface py-1 ps-2 pe-1 text-xs"
    >
      <Paperclip aria-hidden="true" className="size-3.5 shrink-0 text-trovela-grey" />
      <span className="truncate">{label(context)}</span>
      <button
        type="button"
        aria-label={removeLabel}
        disabled={disabled}
        onClick={onRemove}
        className="rounded p-1 outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50"
      >
        <X aria-hidden="true" className="size-3.5" />
      </button>
    </span>
  );
}
