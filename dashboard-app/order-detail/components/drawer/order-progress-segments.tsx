import { progressSegments } from "#app/orders";
import { cn } from "#ui/foundation";
import "./order-progress.css";

type OrderProgressSegmentsProps = {
  activeSegmentIndex: number | null;
  completedSegments: number;
  paused?: boolean;
  /** The fill in the tone of the order's state. */
  progressClass: string;
  className?: string;
};

/** How far an order has come, in four steps. Its state says the same in words. */
export function OrderProgressSegments({
  activeSegmentIndex,
  completedSegments,
  paused = false,
  progressClass,
  className,
}: OrderProgressSegmentsProps) {
  const segments = progressSegments({
    activeSegmentIndex,
    segmentCount: completedSegments,
    activeSegmentPaused: paused,
  });
  return (
    <div aria-hidden="true" className={cn("grid grid-cols-4 gap-1", className)}>
      {segments.map((state, index) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: the steps keep their places.
          key={index}
          data-progress-index={index}
          data-progress-state={state}
          data-progress-paused={state === "active" && paused ? "" : undefined}
          className="h-1.5 overflow-hidden rounded-full bg-trovela-creme"
        >
          <span className={cn("order-progress-fill block h-full rounded-full", progressClass)} />
        </span>
      ))}
    </div>
  );
}
