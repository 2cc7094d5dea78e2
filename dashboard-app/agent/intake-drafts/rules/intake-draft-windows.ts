import {
  type IntakeRouteTimes,
  intakeWindowsFromDraft as windowsOfRoute,
  intakeWindowsWithPickupPoint as windowsOfRouteWithPickup,
} from "#app/order-creation/email-review";
import type { TimeWindowInput } from "#app/runtime";
import type { IntakeWindow } from "#sdk/agent";
import type { IntakeFields, IntakeStop } from "./intake-route";

/** Nothing where no time was named, null where it cannot be. */
export type IntakeArrival = IntakeWindow | null | undefined;

const timesOf = (fields: IntakeFields, stops: readonly IntakeStop[]): IntakeRouteTimes => ({
  pickup: { date: fields.pickupDate, time: fields.pickupTime, timeEnd: fields.pickupTimeEnd },
  stops,
  dropoff: { date: fields.dropoffDate, time: fields.dropoffTime, timeEnd: fields.dropoffTimeEnd },
});

// All of these windows are hard and on the platform's clocks.
const asIntake = <Absent extends null | undefined>(windows: (TimeWindowInput | Absent)[]) =>
  windows as (IntakeWindow | Absent)[];

/** The windows that a draft names, from the pickup to the drop-off. */
export const intakeWindowsFromDraft = (fields: IntakeFields, stops: readonly IntakeStop[] = []) =>
  asIntake(windowsOfRoute(timesOf(fields, stops)));

/** The same without those that cannot be. A pickup without an end is wanted at its very minute. */
export const intakeWindowsWithPickupPoint = (fields: IntakeFields, stops: readonly IntakeStop[] = []) =>
  asIntake(windowsOfRouteWithPickup(timesOf(fields, stops)));

/** When each point of the route is served, as far as the draft says. */
export function intakeArrivalWindows(fields: IntakeFields, stops: readonly IntakeStop[] = []): IntakeArrival[] {
  const named = intakeWindowsFromDraft(fields, stops);
  return intakeWindowsWithPickupPoint(fields, stops).map((window, index) => window ?? named[index]);
}

/** The pickup's day and time, as the fields of a draft hold them. */
export function pickupFieldsFromWindow(
  window: Pick<IntakeWindow, "start" | "end"> | null | undefined,
): Pick<IntakeFields, "pickupDate" | "pickupTime"> {
  const [pickupDate = "", pickupTime = ""] = (window?.start ?? window?.end ?? "").split("T");
  return { pickupDate, pickupTime };
}
