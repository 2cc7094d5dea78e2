import { OrderProgressSegments } from "#app/order-detail/components";
import { tourPresentation } from "#app/tours";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";

/** How far a tour has come, in the steps that orders know too. */
export function TourStageBar({ tour, className }: { tour: Tour; className?: string }) {
  const { stage, progressClass } = tourPresentation(tour);
  return (
    <OrderProgressSegments
      activeSegmentIndex={stage.activeSegmentIndex}
      completedSegments={stage.completedSegments}
      paused={stage.paused}
      progressClass={progressClass}
      className={className}
    />
  );
}
