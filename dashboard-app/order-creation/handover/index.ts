export type { OrderScope } from "./begun-order";
export * from "./email-order";
export * from "./use-order-handover";
