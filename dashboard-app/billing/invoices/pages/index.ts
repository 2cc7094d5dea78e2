export * from "./fleet-invoice-orders-page";
export * from "./fleet-invoice-workspace";
export * from "./fleet-invoices-frame";
