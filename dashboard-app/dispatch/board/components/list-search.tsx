/*
 * A controlled search input that keeps no text of its own: the parent passes the value and
 * receives the new text, not the event.
 */
import { Search } from "lucide-react";

/**
 * The label serves as both accessible name and placeholder, so it is still announced after typing
 * hides it.
 */
type ListSearchProps = { label: string; value: string; onChange: (text: string) => void };

/** The small search field in the head of a list. */
export function ListSearch({ label, value, onChange }: ListSearchProps) {
  return (
    <label className="relative flex items-center">
      <Search aria-hidden="true" className="pointer-events-none absolute start-2.5 size-3.5 text-trovela-grey" />
      <input
        type="search"
        aria-label={label}
        placeholder={label}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        className="h-8 w-full min-w-0 rounded-md bg-trovela-surface ps-8 pe-2 text-sm outline-none placeholder:text-trovela-grey focus-visible:ring-2 focus-visible:ring-trovela-blue"
      />
    </label>
  );
}
