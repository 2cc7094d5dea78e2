import type { StopDeliveryInfo } from "#app/order-creation";
import { isValidBookingEmail } from "#app/order-creation/booking";

export type Reach = "phone" | "email";

/** Where nobody would get a call or a message. What was there before may stay as it is. */
export async function unreachableFields(contact: StopDeliveryInfo, before: StopDeliveryInfo): Promise<Reach[]> {
  const typed = (field: Reach) => (contact[field] === before[field] ? "" : (contact[field]?.trim() ?? ""));
  const [phone, email] = [typed("phone"), typed("email")];
  const isPhoneWrong = phone && (await import("#app/runtime/phones")).normalizePhoneNumber(phone) === null;
  return [
    ...(isPhoneWrong ? ["phone" as const] : []),
    ...(email && !isValidBookingEmail(email) ? ["email" as const] : []),
  ];
}
