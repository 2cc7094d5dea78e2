import { type CargoInsuranceState, cargoInsuranceIssue } from "../rules/cargo-insurance";
import { findRouteIssue, type RouteIssue } from "../rules/next-form-step";
import type { OrderStop } from "../rules/order-stop";

export type ReviewIssue =
  | RouteIssue["kind"]
  | "chooseVehicle"
  | "choosePickupTime"
  | "enterInsuranceValue"
  | "enterEmail"
  | "completeBilling"
  | "choosePayment"
  | "completePayment";

export type ReviewedParts = {
  stops: readonly OrderStop[];
  /** Somebody has already found the route to be fine. */
  routeResolved: boolean;
  vehicleChosen: boolean;
  scheduleChosen: boolean;
  insurance?: CargoInsuranceState;
  contact?: { emailValid: boolean; billingComplete: boolean };
  payment?: { methodChosen: boolean; detailsComplete: boolean };
};

/** The first thing that still keeps an order from being sent, in the order in which it is filled in. */
export function firstBlockingIssue(parts: ReviewedParts): ReviewIssue | undefined {
  const { stops, insurance, contact, payment } = parts;
  const route = parts.routeResolved ? undefined : findRouteIssue(stops);
  if (route) return route.kind;
  if (!parts.vehicleChosen) return "chooseVehicle";
  if (!parts.scheduleChosen) return "choosePickupTime";
  if (insurance && cargoInsuranceIssue(insurance)) return "enterInsuranceValue";
  if (contact && !contact.emailValid) return "enterEmail";
  if (contact && !contact.billingComplete) return "completeBilling";
  if (payment && !payment.methodChosen) return "choosePayment";
  return payment && !payment.detailsComplete ? "completePayment" : undefined;
}
