import { normalizePhoneNumber } from "#app/runtime/phones";
import { isValidBookingEmail } from "./booking-email";

/** The field with which nobody could reach somebody. Empty ones are not wrong. */
export function wrongContact({
  phone = "",
  email = "",
}: {
  phone?: string;
  email?: string;
}): "phone" | "email" | undefined {
  if (phone.trim() && !normalizePhoneNumber(phone)) return "phone";
  return email.trim() && !isValidBookingEmail(email) ? "email" : undefined;
}
