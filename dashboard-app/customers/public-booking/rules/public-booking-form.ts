import {
  defaultPickupSchedule,
  isStopArea,
  normalizePickupSchedule,
  type OrderStop,
  type PickupSchedule,
} from "#app/order-creation";
import { isValidBookingEmail } from "#app/order-creation/booking";
import { hasValidCoordinates, localDateKey } from "#app/runtime";
import { normalizePhoneNumber } from "#app/runtime/phones";

/** Who books, as typed. */
export type BookingForm = {
  customerName: string;
  customerEmail: string;
  customerPhone: string;
  reference: string;
  notes: string;
};

export const EMPTY_BOOKING_FORM: BookingForm = Object.freeze({
  customerName: "",
  customerEmail: "",
  customerPhone: "",
  reference: "",
  notes: "",
});

export const trimBookingForm = (form: BookingForm): BookingForm => ({
  customerName: form.customerName.trim(),
  customerEmail: form.customerEmail.trim(),
  customerPhone: form.customerPhone.trim(),
  reference: form.reference.trim(),
  notes: form.notes.trim(),
});

export const normalizeBookingPhone = (text: string): string | null => normalizePhoneNumber(text, { countryHint: "DE" });

export type BookingValidationKey =
  | `${"pickup" | "dropoff"}${"Required" | "CoordinatesRequired" | "ExactLocationRequired"}`
  | "stopCoordinatesRequired"
  | "stopExactLocationRequired"
  | "customerNameRequired"
  | "customerPhoneRequired"
  | "customerPhoneInvalid"
  | "customerEmailRequired"
  | "customerEmailInvalid";

export type BookingValidation = {
  ok: boolean;
  firstErrorKey: BookingValidationKey | undefined;
  /** Where the first mistake in the route is; a stop on the way by its position in the whole list. */
  routeTarget: "pickup" | "dropoff" | number | undefined;
  errors: ReadonlySet<BookingValidationKey>;
};

type BookingInput = { form: BookingForm; requireCustomerEmail: boolean; stops: readonly OrderStop[] };
type Finding = { key: BookingValidationKey; target?: "pickup" | "dropoff" | number };

/** What a booking still lacks before it can be sent. */
export function validateBooking({ form, requireCustomerEmail, stops }: BookingInput): BookingValidation {
  const findings = [
    endFinding("pickup", stops[0]),
    endFinding("dropoff", stops.length > 1 ? stops.at(-1) : undefined),
    wayFinding(stops),
    ...contactFindings(trimBookingForm(form), requireCustomerEmail),
  ].filter((finding) => finding !== undefined);
  return {
    ok: findings.length === 0,
    firstErrorKey: findings[0]?.key,
    routeTarget: findings.find(({ target }) => target !== undefined)?.target,
    errors: new Set(findings.map(({ key }) => key)),
  };
}

function endFinding(target: "pickup" | "dropoff", stop: OrderStop | undefined): Finding | undefined {
  if (!stop?.address.trim()) return { key: `${target}Required`, target };
  if (!hasValidCoordinates(stop)) return { key: `${target}CoordinatesRequired`, target };
  return isStopArea(stop) ? { key: `${target}ExactLocationRequired`, target } : undefined;
}

/** Stops on the way that are still empty are left out of the order. */
function wayFinding(stops: readonly OrderStop[]): Finding | undefined {
  for (const [index, stop] of stops.entries()) {
    if (index === 0 || index === stops.length - 1 || !stop.address.trim()) continue;
    if (!hasValidCoordinates(stop)) return { key: "stopCoordinatesRequired" };
    if (isStopArea(stop)) return { key: "stopExactLocationRequired", target: index };
  }
  return undefined;
}

function contactFindings(form: BookingForm, requireCustomerEmail: boolean): Finding[] {
  const { customerName, customerPhone, customerEmail } = form;
  const findings: Finding[] = [];
  if (!customerName) findings.push({ key: "customerNameRequired" });
  if (!customerPhone) findings.push({ key: "customerPhoneRequired" });
  else if (!normalizeBookingPhone(customerPhone)) findings.push({ key: "customerPhoneInvalid" });
  if (!customerEmail && requireCustomerEmail) findings.push({ key: "customerEmailRequired" });
  else if (customerEmail && !isValidBookingEmail(customerEmail)) findings.push({ key: "customerEmailInvalid" });
  return findings;
}

export const toIsoDate = (date: Date): string => localDateKey(date);

/** The beginning of a day by the clock of this device. */
export function fromIsoDate(text: string): Date {
  const [year = 0, month = 1, day = 1] = text.split("-").map(Number);
  return new Date(year, month - 1, day);
}

/** Customers mean their own clocks, and their zone goes along with the booking. */
export const customerTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;

/** A day such as "2026-03-09" and a time such as "09:30". */
export type BookingSchedule = { scheduledDate: string; selectedTime: string };

const toBookingSchedule = ({ date, time }: PickupSchedule): BookingSchedule => ({
  scheduledDate: toIsoDate(date),
  selectedTime: time,
});

/** The soonest pickup: at the next half hour. */
export const defaultBookingSchedule = (now: Date): BookingSchedule =>
  toBookingSchedule(defaultPickupSchedule(now, customerTimeZone()));

/** A pickup that lies in the past moves to the next half hour. */
export const normalizeBookingSchedule = (
  { scheduledDate, selectedTime }: BookingSchedule,
  now: Date,
): BookingSchedule =>
  toBookingSchedule(normalizePickupSchedule(fromIsoDate(scheduledDate), selectedTime, now, customerTimeZone()));

export function isImmediateBookingSchedule({ scheduledDate, selectedTime }: BookingSchedule, now: Date): boolean {
  const soonest = defaultBookingSchedule(now);
  return scheduledDate === soonest.scheduledDate && selectedTime === soonest.selectedTime;
}

/** An address without its country. */
export function shortBookingAddress(address: string): string {
  const parts = address
    .split(",")
    .map((part) => part.trim())
    .filter(Boolean);
  return (parts.length >= 3 ? parts.slice(0, -1) : parts).join(", ");
}
