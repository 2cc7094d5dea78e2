import { useEffect, useEffectEvent, useState } from "react";
import { useDebouncedValue } from "#app/runtime";
import { SearchField } from "#ui/tables";

type OrdersSearchProps = { label: string; value: string; onSearch: (text: string) => void };

const SETTLED_MS = 250;

/** A search that follows the typing after a short rest. The way back brings earlier texts into it again. */
export function OrdersSearch({ label, value, onSearch }: OrdersSearchProps) {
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

  return <SearchField label={label} value={typed} onChange={setTyped} />;
}
