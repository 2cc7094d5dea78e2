import type { Tour } from "#sdk/gen/orders/v1/tour_pb";

export type TourPlanGap = "stops" | "driver" | "vehicle" | "shift";

/** What still keeps a tour from being sent, in the order a dispatcher fills it in. */
export function tourPlanGaps(tour: Tour): TourPlanGap[] {
  const gaps: TourPlanGap[] = [];
  if (tour.stops.length === 0) gaps.push("stops");
  // A member without a user account could not receive the tour.
  if (!tour.assignedMemberId.trim() || !tour.assignedDriverUserId.trim()) gaps.push("driver");
  if (!tour.assignedFleetVehicleId.trim()) gaps.push("vehicle");
  if (!tour.shiftWindow?.start || !tour.shiftWindow.end) gaps.push("shift");
  return gaps;
}
