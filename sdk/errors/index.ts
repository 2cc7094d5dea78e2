export type * from "./refusal-reasons";

/** Under which the platform files the reasons of its refusals. */
export const ORDERS_ERROR_DOMAIN = "trovela";
export const PAYMENTS_ERROR_DOMAIN = "payments.trovela";
