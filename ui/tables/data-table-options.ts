import {
  type ColumnDef,
  columnVisibilityFeature,
  createPaginatedRowModel,
  createSortedRowModel,
  metaHelper,
  type Row,
  type RowData,
  rowPaginationFeature,
  rowSelectionFeature,
  rowSortingFeature,
  sortFn_alphanumeric,
  sortFn_datetime,
  sortFn_text,
  type TableOptions,
  tableFeatures,
} from "@tanstack/react-table";

export type DataTableColumnMeta = {
  headerClassName?: string;
  /** Classes of the column's cells. */
  className?: string;
  /** How many lines of text its cells hold, for the rows that stand here while records load. */
  lines?: number;
  /** Names the column in its sort button. */
  sortLabel?: string;
};

/** What every data table can do. */
export const dataTableFeatures = tableFeatures({
  columnVisibilityFeature,
  rowSelectionFeature,
  rowSortingFeature,
  sortedRowModel: createSortedRowModel(),
  sortFns: { alphanumeric: sortFn_alphanumeric, datetime: sortFn_datetime, text: sortFn_text },
  rowPaginationFeature,
  paginatedRowModel: createPaginatedRowModel(),
  columnMeta: metaHelper<DataTableColumnMeta>(),
});

type Features = typeof dataTableFeatures;

// Columns of one table hold values of different types.
// biome-ignore lint/suspicious/noExplicitAny: the library has no type for "some value".
export type DataTableColumn<Data extends RowData> = ColumnDef<Features, Data, any>;
export type DataTableRow<Data extends RowData> = Row<Features, Data>;

type Options<Data extends RowData> = TableOptions<Features, Data>;
type State = NonNullable<Options<RowData>["state"]>;

/** State that a caller may keep itself; what it leaves out, the table keeps. */
export type DataTableState = {
  sorting?: State["sorting"];
  columnVisibility?: State["columnVisibility"];
  rowSelection?: State["rowSelection"];
  pagination?: State["pagination"];
};

export type DataTableBehavior<Data extends RowData> = DataTableState &
  Pick<Options<Data>, "data" | "getRowId" | "atoms"> &
  Pick<
    Options<Data>,
    | "enableSorting"
    | "manualSorting"
    | "enableMultiSort"
    | "enableSortingRemoval"
    | "onSortingChange"
    | "enableHiding"
    | "onColumnVisibilityChange"
    | "enableRowSelection"
    | "enableMultiRowSelection"
    | "enableRowRangeSelection"
    | "onRowSelectionChange"
    | "manualPagination"
    | "autoResetPageIndex"
    | "pageCount"
    | "rowCount"
    | "onPaginationChange"
  > & { columns: readonly DataTableColumn<Data>[] };

/** Rows come sorted and paged from the server, unless the caller says otherwise. */
export function dataTableOptions<Data extends RowData>({
  columns,
  sorting,
  columnVisibility,
  rowSelection,
  pagination,
  enableSorting = false,
  manualSorting = true,
  enableMultiSort = false,
  enableRowSelection = false,
  manualPagination = true,
  ...options
}: DataTableBehavior<Data>): Options<Data> {
  return {
    // The library reads an option that is there as set, even when it is undefined.
    ...withoutUndefined(options),
    features: dataTableFeatures,
    columns: columns as Options<Data>["columns"],
    state: withoutUndefined({ sorting, columnVisibility, rowSelection, pagination }),
    enableSorting,
    manualSorting,
    enableMultiSort,
    enableRowSelection,
    manualPagination,
  } as Options<Data>;
}

function withoutUndefined<Values extends object>(values: Values): Values {
  return Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined)) as Values;
}
