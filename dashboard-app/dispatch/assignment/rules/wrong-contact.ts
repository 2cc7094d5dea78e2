import { isValidBookingEmail } from "#app/order-creation/booking";
import { normalizePhoneNumber } from "#app/runtime/phones";
import type { ExternalDriver } from "./assignment-requests";

/** The field with which nobody could reach a driver. Empty ones are not wrong. */
export function wrongContact({ phone, email }: Pick<ExternalDriver, "phone" | "email">): "phone" | "email" | undefined {
  if (phone.trim() && !normalizePhoneNumber(phone)) return "phone";
  return email.trim() && !isValidBookingEmail(email) ? "email" : undefined;
}
