/*
 * Renders a toggle item with a label and a capped count; which item is pressed is up to the
 * surrounding group.
 */
import { useFormatter } from "#ui/environment";
import { ToggleGroupItem } from "#ui/fields";

/**
 * A count of zero or none is hidden unless showZero is set.
 */
type DispatchFilterChipProps = { value: string; label: string; count?: number | undefined; showZero?: boolean };

/**
 * 99 is still written out, 100 becomes "99+".
 */
const MAX_COUNT = 99;

/** Narrows a list, and tells how much would be left. Stands in a toggle group. */
export function DispatchFilterChip({ value, label, count = 0, showZero = false }: DispatchFilterChipProps) {
  const format = useFormatter();
  return (
    <ToggleGroupItem
      value={value}
      className="gap-1 whitespace-nowrap px-2 py-1 text-[13px] data-pressed:bg-trovela-creme data-pressed:shadow-none"
    >
      {label}
      {(count > 0 || showZero) && (
        <span className="text-trovela-grey text-xs tabular-nums">
          {count > MAX_COUNT ? `${MAX_COUNT}+` : format.number(count)}
        </span>
      )}
    </ToggleGroupItem>
  );
}
