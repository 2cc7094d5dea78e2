import type { RouteCost } from "./route-cost";

export type RouteOptimizationStatus =
  | "idle"
  | "optimizing"
  | "reordered"
  | "unchanged"
  | "nothing_to_reorder"
  | "unreachable"
  | "unavailable"
  | "failed";

/** How the search for a faster order of the stops stands. */
export type RouteOptimization = {
  /** Every stop has a place, and enough of them can move. */
  ready: boolean;
  status: RouteOptimizationStatus;
  unreachableStopIds: readonly string[];
  reorder?:
    | {
        stopIds: readonly string[];
        previousStopIds: readonly string[];
        cost?: RouteCost | undefined;
        baseline?: RouteCost | undefined;
      }
    | undefined;
  optimize: () => void;
  undo: () => void;
};
