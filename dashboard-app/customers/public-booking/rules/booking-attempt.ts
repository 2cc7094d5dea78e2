import { Code, ConnectError } from "@connectrpc/connect";
import type { FleetBookingRequest } from "#app/order-creation/booking";
import { byReason, classifyClientError } from "#app/runtime";

/** A booking that was sent and whose outcome nobody knows, or whose checkout is open until `expiresAt`. */
export type BookingAttempt = { input: string; request: FleetBookingRequest; isImmediate: boolean; expiresAt?: string };

/** A booking that has no key of its own yet. */
export type UnsentBooking = Omit<FleetBookingRequest, "idempotencyKey">;

type AttemptInput = { request: UnsentBooking; isImmediate: boolean; now: Date; newKey: () => string };

/**
 * The request to send. When the answer to the last one was lost, the same booking goes out under the same key, word for
 * word, so that it is placed once. A price that was asked anew or is missing and a pickup "now" that is now later make no
 * other booking.
 */
export function bookingAttempt(
  last: BookingAttempt | undefined,
  { request, isImmediate, now, newKey }: AttemptInput,
): BookingAttempt {
  const { quoteId: _, quotedAmountCents: amount, requestedPickupDate, requestedPickupTime, ...booking } = request;
  const input = JSON.stringify(booking, (_, value) => (typeof value === "bigint" ? `${value}` : value));
  if (last?.input === input && !(last.expiresAt && Date.parse(last.expiresAt) <= now.getTime())) {
    const {
      quotedAmountCents: lastAmount,
      requestedPickupDate: lastDate,
      requestedPickupTime: lastTime,
    } = last.request;
    const isSamePrice = amount === undefined || lastAmount === undefined || amount === lastAmount;
    const isSameTime = requestedPickupDate === lastDate && requestedPickupTime === lastTime;
    if (isSamePrice && (isSameTime || (isImmediate && last.isImmediate))) return last;
  }
  return { input, isImmediate, request: { ...request, idempotencyKey: newKey() } };
}

export type SubmitErrorKey = "submit" | "rateLimited" | "monthFull" | "invalid";

/** What to tell the customer about a booking that failed, and whether it can still have been placed. */
export function bookingFailure(error: unknown): { key: SubmitErrorKey; isRefused: boolean } {
  const { code } = ConnectError.from(error);
  if (code === Code.ResourceExhausted) return { key: "rateLimited", isRefused: true };
  const isRefused = classifyClientError(error) === "expected";
  const refused = byReason(error, { TMS_VOLUME_CEILING_REACHED: "monthFull" }) ?? "invalid";
  return { key: isRefused ? refused : "submit", isRefused };
}
