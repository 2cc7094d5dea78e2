export * from "./tms-files";
export * from "./tms-invoice-queries";
