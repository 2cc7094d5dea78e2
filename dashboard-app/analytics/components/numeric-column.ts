import type { DataTableColumnMeta } from "#ui/tables";

/** How tables show figures. */
export const NUMERIC_COLUMN: DataTableColumnMeta = Object.freeze({
  className: "whitespace-nowrap text-right tabular-nums",
  headerClassName: "text-right",
});
