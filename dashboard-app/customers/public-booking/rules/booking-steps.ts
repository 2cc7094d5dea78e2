import { type BookingContent, bookingContentIncludesTransport } from "#app/customers/booking-pages";

/** The questions that a customer answers one after another. */
export type BookingStep = "route" | "vehicle" | "contact";

export const bookingSteps = (content: BookingContent): BookingStep[] =>
  bookingContentIncludesTransport(content) ? ["route", "vehicle", "contact"] : ["route", "contact"];

type StepState = { routeReady: boolean; transportStepComplete: boolean };

export function canContinueBookingStep(step: BookingStep, { routeReady, transportStepComplete }: StepState): boolean {
  if (step === "route") return routeReady;
  return step !== "vehicle" || transportStepComplete;
}

/** The step in which a mistake can be put right. */
export function stepOfBookingError(key: string): BookingStep | undefined {
  if (/^(pickup|dropoff|stop)/.test(key)) return "route";
  if (/^(vehicle|shipment|goods)/.test(key)) return "vehicle";
  return key.startsWith("customer") ? "contact" : undefined;
}
