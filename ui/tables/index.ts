export * from "./administration";
export * from "./data-table";
export {
  type DataTableColumn,
  type DataTableColumnMeta,
  type DataTableRow,
  dataTableFeatures,
} from "./data-table-options";
export * from "./empty-state";
export * from "./filter-menu";
export * from "./load-failure";
export * from "./placeholder-rows";
export * from "./record-table";
export * from "./search-field";
export * from "./table";
export * from "./toolbar";
export * from "./toolbar-button";
