/*
 * Renders the two faces of a route optimization that runs elsewhere: a button that starts it and a
 * line that reports how it ended. Both read the same optimization object and hold no state of
 * their own, so its status decides which of them has something to show. After a reorder the line
 * offers the undo, and a helper turns the former order into numbers that rows can show beside the
 * current ones.
 */
import { ArrowDownUp } from "lucide-react";
import type { StopOptimization } from "#app/order-creation";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { RouteCostComparison } from "./route-cost-comparison";

/** The outlined look of actions on the whole route. */
export const OPTIMIZE_BUTTON_STYLE = "h-(--control-tool) gap-1.5 px-3 text-sm";

/** Offers to put the stops between pickup and drop-off into the fastest order. */
export function StopOrderOptimizeButton({ optimization }: { optimization: StopOptimization }) {
  const t = useTranslations("dashboardPlaceOrder");
  const { ready, status, optimize } = optimization;
  const isRunning = status === "optimizing";
  // A failed run keeps the button for another try, and a running one keeps it disabled with its
  // busy text. After any other outcome it goes away.
  if (!ready || !(isRunning || status === "idle" || status === "failed")) return null;
  return (
    <Button
      variant="outline"
      className={OPTIMIZE_BUTTON_STYLE}
      aria-busy={isRunning || undefined}
      disabled={isRunning}
      onClick={optimize}
    >
      <ArrowDownUp aria-hidden="true" />
      {t(isRunning ? "optimizingRoute" : "optimizeRoute")}
    </Button>
  );
}

/**
 * Outcomes whose text needs no values. Unreachable stops are missing here because their message
 * takes a count and numbers.
 */
const STATUS_TEXTS = {
  unchanged: "routeAlreadyOptimal",
  unavailable: "routeOptimizationUnavailable",
  failed: "routeOptimizationFailed",
} as const;

type StopOrderOptimizationStatusProps = { stopIds: readonly string[]; optimization: StopOptimization };

/** Tells what became of the wish for a better order, and takes it back. */
export function StopOrderOptimizationStatus({ stopIds, optimization }: StopOrderOptimizationStatusProps) {
  const t = useTranslations("dashboardPlaceOrder");
  const tOrder = useTranslations("routeOrder");
  const { status, reorder, undo, unreachableStopIds } = optimization;

  if (status === "reordered" && reorder) {
    return (
      <p role="status" className="mt-2 flex flex-wrap items-center gap-x-2 ps-9 text-sm">
        {tOrder("reordered")}
        <RouteCostComparison cost={reorder.cost} baseline={reorder.baseline} className="text-trovela-grey" />
        <Button variant="link" size="auto" className="text-sm" onClick={undo}>
          {tOrder("undo")}
        </Button>
      </p>
    );
  }

  // Unreachable ids become the numbers people see, in route order: with stops a, b, c and c, a
  // unreachable this gives 1 and 3.
  const numbers = stopIds.flatMap((id, index) => (unreachableStopIds.includes(id) ? [index + 1] : []));
  // A status without a text, such as idle, yields false. The paragraph then renders empty and its
  // empty:hidden class takes it out of the layout.
  const text =
    status === "unreachable"
      ? t("routeStopsUnreachable", { count: numbers.length, stops: numbers.join(", ") })
      : status in STATUS_TEXTS && t(STATUS_TEXTS[status as keyof typeof STATUS_TEXTS]);
  const isAlert = status === "failed" || status === "unreachable";
  return (
    <p
      role={isAlert ? "alert" : "status"}
      className={cn("mt-2 ps-9 text-sm empty:hidden", isAlert ? "text-destructive" : "text-trovela-grey")}
    >
      {text || null}
    </p>
  );
}

/** Where each stop stood before the last reorder, counted from 1. */
export function previousStopPositions({ status, reorder }: StopOptimization): Map<string, number> | null {
  // Null means there is nothing to compare with, so callers need no look at the status themselves.
  if (status !== "reordered" || !reorder) return null;
  return new Map(reorder.previousStopIds.map((id, index) => [id, index + 1]));
}
