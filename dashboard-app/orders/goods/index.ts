export * from "./goods-allocations";
export * from "./goods-allocations-grid";
export * from "./milli-quantity";
export * from "./order-allocations";
export * from "./use-allocation-texts";
