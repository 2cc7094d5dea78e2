import { cn, Skeleton } from "#ui/foundation";

export type PlaceholderColumn = {
  id: string;
  className?: string | undefined;
  /** How many lines of text a cell holds: one, unless this says otherwise. */
  lines?: number | undefined;
};

type PlaceholderRowsProps = {
  columns: readonly PlaceholderColumn[];
  /** Classes of the rows that will stand here, so that these are as high. */
  className?: string | undefined;
};

const ROWS = Array.from({ length: 8 }, (_, row) => row);

/** Stand in a table's body while its records load: a grey bar for each line of a cell. */
export function PlaceholderRows({ columns, className }: PlaceholderRowsProps) {
  return ROWS.map((row) => (
    <tr key={row} className={cn("border-trovela-creme border-b", className)}>
      {columns.map(({ id, className: cellClassName, lines = 1 }) => (
        <td key={id} className={cellClassName}>
          {Array.from({ length: lines }, (_, line) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: nothing tells them apart.
            <div key={line}>
              <Skeleton
                className={cn("inline-block h-3 align-middle", line === 0 ? "w-3/4 min-w-16" : "w-1/2 min-w-10")}
              />
            </div>
          ))}
        </td>
      ))}
    </tr>
  ));
}
