/*
 * Tests which tours dispatchers keep in view on 5 May 2026. Dispatched and running tours count
 * whatever their day, a planned one only on the day itself, and a completed one not even then.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { TourSchema, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { isWatched } from "./map-tours";

const { PLANNED, DISPATCHED, IN_PROGRESS, COMPLETED } = TourStatus;

it.each([
  { name: "one of today", status: PLANNED, day: 5, watched: true },
  { name: "one that is over", status: COMPLETED, day: 5, watched: false },
  { name: "one that was on the road at midnight", status: IN_PROGRESS, day: 4, watched: true },
  { name: "one that never began", status: DISPATCHED, day: 3, watched: true },
  { name: "a plan of yesterday that came to nothing", status: PLANNED, day: 4, watched: false },
])("watches $name: $watched", ({ status, day, watched }) => {
  // Only the day varies, so 4 and 3 stand for tours from before today.
  const tour = create(TourSchema, { status, planningDate: { year: 2026, month: 5, day } });
  expect(isWatched(tour, "2026-05-05")).toBe(watched);
});
