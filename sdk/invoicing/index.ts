export * from "./calendar-day";
export * from "./invoice-totals";
