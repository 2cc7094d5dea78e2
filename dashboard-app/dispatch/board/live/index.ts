// For whoever works on the same orders and drivers as the board: one reading of them serves all.
export * from "../components/live-assign-driver-drawer";
export * from "../data/use-board-orders";
export { useHeldOrders } from "../data/use-held-orders";
export * from "../data/use-job-counts";
export * from "../data/use-live-fleet-drivers";
export { boardOrderGroup, isDueBefore } from "../rules/board-orders";
