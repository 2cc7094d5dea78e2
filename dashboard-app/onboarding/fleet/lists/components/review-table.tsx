/*
 * Lays out heads and rows as a real table from the `sm` breakpoint up, and as wrapping blocks
 * without a head row below it.
 */
import type { ReactNode } from "react";

/**
 * Cells belong to heads by position, so a row needs them in the same order and number. The heads
 * must differ from one another and the ids be unique, because both serve as React keys.
 */
type ReviewTableProps = { heads: readonly string[]; rows: readonly { id: number; cells: readonly ReactNode[] }[] };

/** What was read from a list: a table, or in narrow windows a block for each row. */
export function ReviewTable({ heads, rows }: ReviewTableProps) {
  return (
    <div className="thin-scrollbar max-h-120 overflow-y-auto rounded-xl border border-trovela-creme">
      <table className="block w-full text-start text-sm sm:table">
        <thead className="sticky top-0 z-1 hidden bg-trovela-surface text-trovela-grey sm:table-header-group">
          <tr>
            {heads.map((head) => (
              <th key={head} scope="col" className="px-4 py-2.5 text-start font-medium">
                {head}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="block divide-y divide-trovela-creme sm:table-row-group">
          {rows.map(({ id, cells }) => (
            <tr key={id} className="flex flex-wrap items-center gap-x-3 gap-y-2 p-3 sm:table-row sm:p-0">
              {cells.map((cell, index) => (
                <td key={heads[index]} className="wrap-anywhere sm:px-4 sm:py-2">
                  {cell}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
