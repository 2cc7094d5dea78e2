export * from "./cloud4log-fixtures-page";
export * from "./consignment-fixtures-page";
export * from "./interface-parts-page";
