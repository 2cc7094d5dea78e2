import { Search } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { useDebouncedValue } from "#app/runtime";

type SearchFieldProps = { label: string; value: string; onSearch: (text: string) => void };

const SETTLED_MS = 250;

/** A search that follows the typing after a short rest. The way back brings earlier texts into it again. */
export function SearchField({ label, value, onSearch }: SearchFieldProps) {
  const [typed, setTyped] = useState(value);
  const [seen, setSeen] = useState(value);
  const [sent, setSent] = useState(value);
  const settled = useDebouncedValue(typed.trim(), SETTLED_MS);

  // The address has changed by itself, not by what was typed here.
  if (value !== seen) {
    setSeen(value);
    if (value !== sent) {
      setSent(value);
      setTyped(value);
    }
  }

  const search = useEffectEvent((text: string) => {
    if (text === value || text !== typed.trim()) return;
    setSent(text);
    onSearch(text);
  });
  useEffect(() => search(settled), [settled]);

  return (
    <label className="flex h-(--control-tool) min-w-30 flex-[0_1_17rem] items-center gap-2 rounded-md bg-white px-3 text-sm shadow-xs focus-within:ring-2 focus-within:ring-trovela-blue">
      <Search aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
      <input
        type="search"
        aria-label={label}
        placeholder={label}
        value={typed}
        maxLength={128}
        onChange={({ target }) => setTyped(target.value)}
        className="min-w-0 flex-1 truncate bg-transparent outline-none placeholder:text-trovela-grey"
      />
    </label>
  );
}
