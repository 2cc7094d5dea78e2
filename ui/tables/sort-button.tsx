/*
 * Draws a column's heading as a button whose arrow shows the present order while its aria-label
 * names the next one; the column holds both, so nothing is stored here.
 */
import type { Header, RowData } from "@tanstack/react-table";
import { ArrowDown, ArrowUp, ChevronsUpDown } from "lucide-react";
import type { ReactNode } from "react";
import type { dataTableFeatures } from "./data-table-options";

type SortButtonProps<Data extends RowData> = {
  header: Header<typeof dataTableFeatures, Data, unknown>;
  /**
   * Seen but not read out, as the button's aria-label replaces it.
   */
  children: ReactNode;
};

/** The head of a column that sorts its table. */
export function SortButton<Data extends RowData>({ header: { column }, children }: SortButtonProps<Data>) {
  const sorted = column.getIsSorted();
  const next = column.getNextSortingOrder();
  // `next` is false when a press would remove the sorting. A column sorted "asc" with "desc" next
  // shows the upward arrow and says "descending".
  const nextOrder = next === "asc" ? "ascending" : next === "desc" ? "descending" : "clear sorting";
  const Icon = sorted === "asc" ? ArrowUp : sorted === "desc" ? ArrowDown : ChevronsUpDown;
  return (
    <button
      type="button"
      onClick={column.getToggleSortingHandler()}
      aria-label={`Sort by ${column.columnDef.meta?.sortLabel ?? column.id}: ${nextOrder}`}
      className="inline-flex items-center gap-1 rounded-sm outline-none focus-visible:ring-2 focus-visible:ring-trovela-yellow focus-visible:ring-offset-2"
    >
      {children}
      <Icon aria-hidden="true" className={sorted ? "size-3.5" : "size-3.5 text-muted-foreground"} />
    </button>
  );
}
