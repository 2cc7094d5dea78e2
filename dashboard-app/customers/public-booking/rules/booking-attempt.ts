import { Code, ConnectError } from "@connectrpc/connect";
import type { FleetBookingRequest } from "#app/customers/booking";
import { classifyClientError } from "#app/runtime";

/** A booking that was sent and whose outcome nobody knows. */
export type BookingAttempt = { input: string; request: FleetBookingRequest };

type AttemptInput = { request: FleetBookingRequest; isImmediate: boolean; newKey: () => string };

/**
 * The request to send. When the answer to the last one was lost, the same booking goes out under the same key, word for
 * word, so that it is placed once. A price that was asked anew and a pickup "now" that is now later make no other booking.
 */
export function bookingAttempt(last: BookingAttempt | undefined, { request, isImmediate, newKey }: AttemptInput) {
  const { quoteId: _, requestedPickupDate, requestedPickupTime, ...booking } = request;
  const pickup = isImmediate ? "now" : `${requestedPickupDate} ${requestedPickupTime}`;
  const input = JSON.stringify([booking, pickup], (_, value) => (typeof value === "bigint" ? `${value}` : value));
  return last?.input === input ? last : { input, request: { ...request, idempotencyKey: newKey() } };
}

export type SubmitErrorKey = "submit" | "rateLimited" | "invalid";

/** What to tell the customer about a booking that failed, and whether it can still have been placed. */
export function bookingFailure(error: unknown): { key: SubmitErrorKey; isRefused: boolean } {
  const { code } = ConnectError.from(error);
  if (code === Code.ResourceExhausted) return { key: "rateLimited", isRefused: true };
  const isRefused = classifyClientError(error) === "expected";
  return { key: isRefused ? "invalid" : "submit", isRefused };
}
