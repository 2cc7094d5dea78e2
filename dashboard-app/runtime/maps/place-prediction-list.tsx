/*
 * Shows the places offered below an address field, or a status text while they are being searched
 * for. The parent owns the entries, the active index and the ids; this component draws them,
 * scrolls the active one into view and reports a click through `onPick`. The buttons are out of
 * the tab order, so moving by keyboard is left to the parent.
 */
import { type ReactNode, useEffect, useRef } from "react";
import { cn } from "#ui/foundation";
import type { PredictionEntry } from "./use-place-predictions";

type PlacePredictionListProps = {
  id: string;
  /**
   * Has to give a different id for each index, since the result becomes the DOM id of that option.
   */
  optionId: (index: number) => string;
  entries: readonly PredictionEntry[];
  /** The entry that the arrow keys have reached. */
  activeIndex: number;
  /**
   * Names the listbox only when it is a plain string; any other node leaves it without an
   * accessible name.
   */
  label: ReactNode;
  /**
   * While this holds text, it replaces the listbox, so the element with `id` is not on the page.
   */
  searchingText: string | undefined;
  /**
   * Runs on click. The default of the mouse press before it is prevented, because the press would
   * otherwise take the focus from the field.
   */
  onPick: (entry: PredictionEntry) => void;
};

/** The places below an address field. The field keeps the focus all the while. */
export function PlacePredictionList({
  id,
  optionId,
  entries,
  activeIndex,
  label,
  searchingText,
  onPick,
}: PlacePredictionListProps) {
  // Holds the button of the active entry, and null when the index fits no entry.
  const active = useRef<HTMLButtonElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another entry has become the active one.
  useEffect(() => {
    // With "nearest", an entry that is already in view does not move the list.
    active.current?.scrollIntoView({ block: "nearest" });
  }, [activeIndex]);

  return (
    <div className="absolute inset-x-0 top-full z-(--layer-popup) mt-1 max-h-72 overflow-y-auto rounded-lg bg-white p-1 shadow-float">
      {searchingText ? (
        <p role="status" className="px-3 py-2 text-sm text-trovela-grey">
          {searchingText}
        </p>
      ) : (
        <div role="listbox" id={id} aria-label={typeof label === "string" ? label : undefined}>
          {entries.map((entry, index) => (
            <button
              key={entry.placeId}
              ref={index === activeIndex ? active : undefined}
              type="button"
              role="option"
              id={optionId(index)}
              tabIndex={-1}
              aria-selected={index === activeIndex}
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => onPick(entry)}
              className={cn(
                "block w-full rounded-md px-3 py-2 text-start hover:bg-trovela-creme",
                index === activeIndex && "bg-trovela-creme",
              )}
            >
              <span className="block truncate font-medium text-sm text-trovela-navy">{entry.title}</span>
              {entry.subtitle && <span className="block truncate text-trovela-grey text-xs">{entry.subtitle}</span>}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
