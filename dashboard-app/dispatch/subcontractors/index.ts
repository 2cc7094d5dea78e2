export * from "./lane-subcontractor-list";
export * from "./lane-subcontractors";
export * from "./subcontract-form";
export * from "./subcontract-plate-fields";
export * from "./subcontractor-directory";
export * from "./subcontractor-directory-picker";
