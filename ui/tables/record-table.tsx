import "./record-cards.css";
import { type ComponentPropsWithoutRef, Fragment, type ReactNode } from "react";
import { cn } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import { actionsMark, CARD_ROW, cardCell } from "./card-cell";
import { PlaceholderRows } from "./placeholder-rows";
import { ACTIVE_ROW_CLASS, rowActivation } from "./row-activation";
import {
  TABLE_HEAD_ROW_CLASS,
  Table,
  TableBody,
  type TableCellProps,
  TableHead,
  TableHeader,
  TableRow,
  type TableRowProps,
  tableBodyCellVariants,
  tableRowVariants,
} from "./table";
import { useFirstRows } from "./use-first-rows";

export type RecordTableColumn<Data> = {
  id: string;
  header: ReactNode;
  cell: (record: Data) => ReactNode;
  headerClassName?: string;
  /** Classes of the column's cells. */
  className?: string;
  /** How many lines of text its cells hold, for the rows that stand here while records load. */
  lines?: number;
};

type RecordTableProps<Data> = {
  ariaLabel: string;
  columns: readonly RecordTableColumn<Data>[];
  /** Nothing while the first ones load; grey rows stand in their place. */
  records: readonly Data[] | undefined;
  getId: (record: Data) => string;
  /** Classes of every row, such as its height. */
  rowClassName?: string;
  getRowProps?: (record: Data) => ComponentPropsWithoutRef<"tr">;
  /** Comes right above a row, such as the heading of a group. */
  renderBeforeRow?: (record: Data, index: number) => ReactNode;
  /** Opens the record of a row; rows then take clicks and the keyboard. */
  onActivate?: (record: Data) => void;
  size?: TableCellProps["size"];
  tone?: TableRowProps["tone"];
  /** How many rows a new table draws at once, as for `DataTable`. */
  firstRows?: number;
};

/**
 * Records as they come, in rows that may open them. It is small, for pages that open first; `DataTable` also sorts and selects.
 */
export function RecordTable<Data>({
  ariaLabel,
  columns,
  records,
  getId,
  rowClassName,
  getRowProps,
  renderBeforeRow,
  onActivate,
  size,
  tone,
  firstRows,
}: RecordTableProps<Data>) {
  const shownRows = useFirstRows(firstRows);
  const everyRowClassName = cn(tableRowVariants({ tone }), onActivate && ACTIVE_ROW_CLASS, rowClassName);
  return (
    <Table role="table" aria-label={ariaLabel} aria-busy={!records || undefined} className="record-table">
      <TableHeader role="rowgroup">
        <TableRow role="row" tone={tone} className={TABLE_HEAD_ROW_CLASS}>
          {columns.map(({ id, header, headerClassName }) => (
            <TableHead key={id} role="columnheader" {...actionsMark(id)} size={size} className={headerClassName}>
              {header}
            </TableHead>
          ))}
        </TableRow>
      </TableHeader>
      <TableBody role="rowgroup" ref={nextFocusRef} className={tableBodyCellVariants({ size })}>
        {records?.slice(0, shownRows).map((record, index) => {
          const { className, ...rowProps } = getRowProps?.(record) ?? {};
          return (
            <Fragment key={getId(record)}>
              {renderBeforeRow?.(record, index)}
              <tr
                {...CARD_ROW}
                {...rowProps}
                className={cn(everyRowClassName, className)}
                {...rowActivation(onActivate && (() => onActivate(record)), rowProps)}
              >
                {columns.map(({ id, header, cell, className: cellClassName }) => (
                  <td key={id} {...cardCell(id, header)} className={cellClassName}>
                    {cell(record)}
                  </td>
                ))}
              </tr>
            </Fragment>
          );
        }) ?? <PlaceholderRows columns={columns} className={rowClassName} />}
      </TableBody>
    </Table>
  );
}
