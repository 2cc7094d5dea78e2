import "./record-cards.css";
import { flexRender, type RowData, useTable } from "@tanstack/react-table";
import { type ComponentPropsWithoutRef, Fragment, type ReactNode } from "react";
import { cn } from "#ui/foundation";
import { actionsMark, CARD_ROW, cardCell } from "./card-cell";
import { type DataTableBehavior, type DataTableRow, dataTableOptions } from "./data-table-options";
import { PlaceholderRows } from "./placeholder-rows";
import { ACTIVE_ROW_CLASS, rowActivation } from "./row-activation";
import { SortButton } from "./sort-button";
import {
  TABLE_CHECKBOX_CELL_CLASS,
  TABLE_HEAD_ROW_CLASS,
  Table,
  TableBody,
  TableCell,
  type TableCellProps,
  TableHead,
  TableHeader,
  TableRow,
  type TableRowProps,
  tableBodyCellVariants,
  tableRowVariants,
} from "./table";
import { useFirstRows } from "./use-first-rows";
import { useRowsInSight } from "./use-rows-in-sight";

export type DataTableProps<Data extends RowData> = DataTableBehavior<Data> & {
  /** Grey rows stand in the body while this holds. */
  isLoading?: boolean;
  emptyContent?: ReactNode;
  /** Classes of every row, such as its height. */
  rowClassName?: string;
  getRowProps?: (row: DataTableRow<Data>) => ComponentPropsWithoutRef<"tr">;
  /** Comes right above a row, such as the heading of a group. */
  renderBeforeRow?: (row: DataTableRow<Data>) => ReactNode;
  /** Opens the record of a row; rows then take clicks and the keyboard. */
  onRowActivate?: (row: DataTableRow<Data>) => void;
  tableClassName?: string;
  headerRowClassName?: string;
  appearance?: "default" | "administration";
  size?: TableCellProps["size"];
  tone?: TableRowProps["tone"];
  ariaLabel?: string;
  /**
   * How many rows a new table draws at once, as many as a window shows; the others follow right after. Its columns need
   * widths of their own, or they move when the others come.
   */
  firstRows?: number;
  /**
   * How high every row is, in pixels, for tables of hundreds of rows: only those in sight are then drawn, unless they are
   * cards. Its columns need widths of their own, as with `firstRows`.
   */
  rowHeight?: number;
};

/** A list of records with sorting, selection and rows that open their record. */
export function DataTable<Data extends RowData>({
  isLoading = false,
  emptyContent,
  rowClassName,
  getRowProps,
  renderBeforeRow,
  onRowActivate,
  tableClassName,
  headerRowClassName,
  appearance = "default",
  size,
  tone = appearance === "administration" ? "brand" : undefined,
  ariaLabel,
  firstRows,
  rowHeight,
  ...behavior
}: DataTableProps<Data>) {
  const table = useTable(dataTableOptions(behavior));
  const administration = appearance === "administration";
  const rows = table.getRowModel().rows;
  const shownRows = useFirstRows(firstRows);
  const inSight = useRowsInSight(rows.length, rowHeight);
  const everyRowClassName = cn(
    tableRowVariants({ tone }),
    administration && [
      "group/row data-[state=selected]:shadow-[inset_3px_0_var(--color-trovela-navy)]",
      "rtl:data-[state=selected]:shadow-[inset_-3px_0_var(--color-trovela-navy)]",
    ],
    onRowActivate && ACTIVE_ROW_CLASS,
    rowClassName,
  );

  // A long table draws a thousand cells: their padding stands at the body, and only what a column adds at each cell.
  const visibleColumns = table.getVisibleLeafColumns().map((column) => ({
    id: column.id,
    template: column.columnDef.cell,
    lines: column.columnDef.meta?.lines,
    marks: cardCell(column.id, column.columnDef.header as ReactNode),
    className:
      cn(behavior.enableRowSelection && TABLE_CHECKBOX_CELL_CLASS, column.columnDef.meta?.className) || undefined,
  }));

  const renderRow = (row: DataTableRow<Data>, position: number) => {
    const { className, onClick, onKeyDown, tabIndex, ...rowProps } = getRowProps?.(row) ?? {};
    const cells = row.getAllCellsByColumnId();
    return (
      <tr
        {...CARD_ROW}
        className={className ? cn(everyRowClassName, className) : everyRowClassName}
        data-state={row.getIsSelected() ? "selected" : undefined}
        aria-selected={behavior.enableRowSelection ? row.getIsSelected() : undefined}
        aria-rowindex={inSight.isLong ? position + 2 : undefined}
        {...rowActivation(onRowActivate && (() => onRowActivate(row)), { onClick, onKeyDown, tabIndex })}
        {...rowProps}
      >
        {visibleColumns.map(({ id, template, marks, className }) => {
          const cell = cells[id];
          return (
            <td key={id} {...marks} className={className}>
              {cell && flexRender(template, cell.getContext())}
            </td>
          );
        })}
      </tr>
    );
  };

  const noRows = emptyContent ?? (
    <TableRow tone={tone}>
      <TableCell
        size={size}
        colSpan={Math.max(1, visibleColumns.length)}
        className="py-8 text-center text-muted-foreground text-sm"
      >
        No results
      </TableCell>
    </TableRow>
  );

  return (
    <div
      data-appearance={appearance}
      className={cn(
        "overflow-x-auto",
        administration && "overflow-hidden rounded-xl border border-trovela-creme/80 bg-white shadow-xs",
      )}
    >
      <Table
        role="table"
        aria-label={ariaLabel}
        aria-busy={isLoading || undefined}
        aria-rowcount={inSight.isLong ? rows.length + 1 : undefined}
        className={cn("record-table", administration && "text-sm", tableClassName)}
      >
        <TableHeader role="rowgroup">
          {table.getHeaderGroups().map((group) => (
            <TableRow
              key={group.id}
              role="row"
              tone={tone}
              className={cn(administration && TABLE_HEAD_ROW_CLASS, headerRowClassName)}
            >
              {group.headers.map((header) => {
                if (header.isPlaceholder) return <TableHead key={header.id} colSpan={header.colSpan} />;
                const sortable = header.column.getCanSort();
                const content = <table.FlexRender header={header} />;
                return (
                  <TableHead
                    key={header.id}
                    role="columnheader"
                    {...actionsMark(header.column.id)}
                    colSpan={header.colSpan}
                    size={size}
                    className={header.column.columnDef.meta?.headerClassName}
                    aria-sort={sortable ? ariaSort(header.column.getIsSorted()) : undefined}
                  >
                    {sortable ? <SortButton header={header}>{content}</SortButton> : content}
                  </TableHead>
                );
              })}
            </TableRow>
          ))}
        </TableHeader>
        <TableBody role="rowgroup" ref={inSight.bodyRef} className={tableBodyCellVariants({ size })}>
          {isLoading ? (
            <PlaceholderRows columns={visibleColumns} className={rowClassName} />
          ) : rows.length === 0 ? (
            noRows
          ) : (
            <>
              <Gap height={inSight.above} />
              {rows.slice(inSight.start, Math.min(inSight.end, shownRows)).map((row, index) => (
                <Fragment key={row.id}>
                  {renderBeforeRow?.(row)}
                  {renderRow(row, inSight.start + index)}
                </Fragment>
              ))}
              <Gap height={inSight.below} />
            </>
          )}
        </TableBody>
      </Table>
    </div>
  );
}

/** Stands where rows out of sight would be. */
const Gap = ({ height }: { height: number }) =>
  height > 0 && (
    // biome-ignore lint/a11y/noAriaHiddenOnFocusable: a row of a plain table takes no focus.
    <tr aria-hidden="true">
      <td className="p-0!" style={{ height }} />
    </tr>
  );

function ariaSort(sorted: false | "asc" | "desc") {
  if (!sorted) return "none";
  return sorted === "asc" ? "ascending" : "descending";
}
