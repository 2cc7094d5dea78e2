/*
 * Checks which gap is named first by changing parts of an otherwise complete order. Several rows
 * leave two gaps at once, so they test the order of the checks and not just that a gap is found.
 */
import { expect, it } from "vitest";
import { firstBlockingIssue, type ReviewedParts } from "./first-blocking-issue";

const place = (id: string) => ({ id, address: "Lindenallee 12, Köln", latitude: 50.9, longitude: 7 });
/**
 * The route is left unresolved so that the stops really are checked. Insurance, contact and
 * payment are absent, which means they do not apply.
 */
const complete: ReviewedParts = {
  stops: [
    { ...place("a"), type: "pickup" },
    { ...place("b"), type: "dropoff" },
  ],
  routeResolved: false,
  vehicleChosen: true,
  scheduleChosen: true,
};
const unpaid = { payment: { methodChosen: false, detailsComplete: false } };

// Each change is laid over the complete order; toSpliced copies the stops, so no row alters the
// next one's input.
it.each<[string, Partial<ReviewedParts>, string | undefined]>([
  ["nothing", {}, undefined],
  [
    "a stop on the way without a position",
    { stops: complete.stops.toSpliced(1, 0, { id: "c", type: "stop", address: "?" }) },
    "missing",
  ],
  ["vehicle and time", { vehicleChosen: false, scheduleChosen: false }, "chooseVehicle"],
  ["a cargo value and a way to pay", { insurance: { value: "50.000,01" }, ...unpaid }, "enterInsuranceValue"],
  [
    "billing details and a way to pay",
    { contact: { emailValid: true, billingComplete: false }, ...unpaid },
    "completeBilling",
  ],
  ["the card", { payment: { methodChosen: true, detailsComplete: false } }, "completePayment"],
])("without %s, the first issue is right", (_, change, issue) => {
  expect(firstBlockingIssue({ ...complete, ...change })).toBe(issue);
});
