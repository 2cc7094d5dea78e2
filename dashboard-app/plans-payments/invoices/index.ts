export * from "./fleet-tms-billing-section";
export { TmsInvoicePayContent } from "./tms-invoice-pay-panel";
