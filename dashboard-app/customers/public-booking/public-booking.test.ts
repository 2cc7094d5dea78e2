/*
 * Checks the rules of the public booking form as pure functions, with no page rendered and no
 * server called. The cases follow a booking's course: the route and the contact are validated, the
 * pickup time is normalized, the request gets its key, and a failure is turned into a message key.
 * The goods, the pin on the map, the address and colour helpers and the step of a mistake follow.
 * Clock and keys are handed in, so the time and key cases don't depend on when they run.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { defaultGoodsProfile, type OrderStop } from "#app/order-creation";
import { accentStyle } from "./rules/accent-color";
import { bookingAttempt, bookingFailure } from "./rules/booking-attempt";
import { findShipmentIssue, transportRequirementFor } from "./rules/booking-goods";
import { stepOfBookingError } from "./rules/booking-steps";
import {
  EMPTY_BOOKING_FORM,
  isImmediateBookingSchedule,
  normalizeBookingSchedule,
  shortBookingAddress,
  validateBooking,
} from "./rules/public-booking-form";
import { isReorderedByHand, stopPinAfterChange } from "./rules/stop-pin";

/**
 * Has coordinates and no `locationPrecision`, so a stop built on it counts as an exact place.
 */
const located = { address: "Lindenallee 12, 50968 Köln", latitude: 50.9, longitude: 6.9 };
/**
 * The default applies only when no place is given. An explicit `{}` therefore makes a stop with an
 * empty address and no position.
 */
const stop = (id: string, place: Partial<OrderStop> = located): OrderStop => ({
  id,
  type: "stop",
  address: "",
  ...place,
});
/**
 * Differs from `located` in its precision alone, so it passes the check for coordinates and fails
 * only the one for an exact spot.
 */
const area = { ...located, locationPrecision: "area" };
/**
 * Passes without an e-mail address because the cases below set `requireCustomerEmail` to false.
 */
const form = { ...EMPTY_BOOKING_FORM, customerName: "Ute Brenner", customerPhone: "0221 555 12345" };

// Findings come in a fixed order: pickup, dropoff, stops on the way, contact. Two empty stops thus
// report the pickup first, and an empty stop between two good ones is no mistake. A vague stop on
// the way is named by its index, 2 for the third of four, while one without coordinates yields a
// key but no target.
it.each([
  { name: "a whole booking", stops: [stop("a"), stop("b", {}), stop("c")], first: undefined, target: undefined },
  { name: "nothing", stops: [stop("a", {}), stop("b", {})], first: "pickupRequired", target: "pickup" },
  {
    name: "an address that was only typed",
    stops: [stop("a"), stop("b", { address: "Bonn" })],
    first: "dropoffCoordinatesRequired",
    target: "dropoff",
  },
  {
    name: "a stop on the way without a position",
    stops: [stop("a"), stop("b", { address: "Bonn" }), stop("c")],
    first: "stopCoordinatesRequired",
    target: undefined,
  },
  {
    name: "a stop that is only a street",
    stops: [stop("a"), stop("b"), stop("c", area), stop("d")],
    first: "stopExactLocationRequired",
    target: 2,
  },
  {
    name: "a phone number that nobody can call",
    stops: [stop("a"), stop("b")],
    form: { ...form, customerPhone: "12" },
    first: "customerPhoneInvalid",
    target: undefined,
  },
  {
    name: "an e-mail address that nobody asked for and that is wrong",
    stops: [stop("a"), stop("b")],
    form: { ...form, customerEmail: `${"a".repeat(250)}@b.de` },
    first: "customerEmailInvalid",
    target: undefined,
  },
])("finds in $name first: $first", ({ stops, first, target, ...given }) => {
  const validation = validateBooking({ form: given.form ?? form, requireCustomerEmail: false, stops });
  expect(validation).toMatchObject({ ok: !first, firstErrorKey: first, routeTarget: target });
});

// At 10:07 a pickup at 09:30 is past and becomes 10:30, which is also the soonest one and so
// counts as immediate. At 23:45 the next half hour is midnight, so the date has to move as well.
// 14:00 is still ahead and stays.
it.each([
  ["10:07", "09:30", "2026-03-09", "10:30", true],
  ["23:45", "09:30", "2026-03-10", "00:00", true],
  ["10:07", "14:00", "2026-03-09", "14:00", false],
])("at %s moves a pickup of %s to %s %s", (clock, time, scheduledDate, selectedTime, isImmediate) => {
  // Without a zone suffix the text is read by the clock of the machine, the same clock that
  // `fromIsoDate` and `customerTimeZone` use.
  const now = new Date(`2026-03-09T${clock}:00`);
  const schedule = normalizeBookingSchedule({ scheduledDate: "2026-03-09", selectedTime: time }, now);
  expect(schedule).toEqual({ scheduledDate, selectedTime });
  expect(isImmediateBookingSchedule(schedule, now)).toBe(isImmediate);
});

it("sends a booking whose outcome is unknown again under the same key, and another one under its own", () => {
  // Shared by all the sends below, so their order matters. A key is drawn only for a new attempt,
  // which is why "2" further down also proves that none of the sends in between took one.
  const keys = ["1", "2", "3", "4"].values();
  const now = new Date("2026-03-09T10:07:00Z");
  const send = (last: Parameters<typeof bookingAttempt>[0], change: object, isImmediate = true) =>
    bookingAttempt(last, {
      request: { ...form, stops: [], quoteId: "q1", quotedAmountCents: 8900, requestedPickupTime: "10:30", ...change },
      isImmediate,
      now,
      newKey: () => keys.next().value ?? "",
    });
  const first = send(undefined, {});
  // `toBe` compares identity: the old attempt comes back whole, with its first quote and time.
  // 10:30 against 11:00 is tolerated because both are immediate and the amount is still 8900.
  expect(send(first, { quoteId: "q2", requestedPickupTime: "11:00" })).toBe(first);
  expect(send(first, { quoteId: undefined, quotedAmountCents: undefined })).toBe(first);
  // No longer immediate, but the same date and time are enough on their own.
  expect(send(first, {}, false)).toBe(first);
  // The checkout is open until 10:30 and now is 10:07, so the attempt still holds. With 10:00, in
  // the last case, it has run out and a new key is drawn.
  const checkout = { ...first, expiresAt: "2026-03-09T10:30:00Z" };
  expect(send(checkout, {})).toBe(checkout);
  expect(send(first, { quotedAmountCents: 9900 }).request.idempotencyKey).toBe("2");
  expect(send(first, { requestedPickupTime: "11:00" }, false).request.idempotencyKey).toBe("3");
  expect(send({ ...first, expiresAt: "2026-03-09T10:00:00Z" }, {}).request.idempotencyKey).toBe("4");
});

// A refusal means that nothing was placed. A lost connection leaves that open, so it has to come
// back with `isRefused` false.
it.each([
  [new ConnectError("", Code.ResourceExhausted), "rateLimited", true],
  [new ConnectError("", Code.InvalidArgument), "invalid", true],
  [new ConnectError("", Code.Unavailable), "submit", false],
  [new TypeError("Failed to fetch"), "submit", false],
])("says of %s: %s", (error, key, isRefused) => {
  expect(bookingFailure(error)).toEqual({ key, isRefused });
});

it("asks for a vehicle, or for the goods where the fleet chooses it", () => {
  const goods = defaultGoodsProfile();
  // Changing the size preset alone is enough for the untouched goods to count as filled in.
  const pallet = { items: goods.items.map((item) => ({ ...item, sizePreset: "euro_pallet" as const })) };
  expect(findShipmentIssue(goods, false, transportRequirementFor(true))).toBe("vehicleRequired");
  expect(findShipmentIssue(goods, true, transportRequirementFor(true))).toBeUndefined();
  expect(findShipmentIssue(goods, false, transportRequirementFor(false))).toBe("shipmentRequired");
  expect(findShipmentIssue(pallet, false, transportRequirementFor(false))).toBeUndefined();
});

it("asks for the exact spot of a street until its address changes", () => {
  const [a, b] = [stop("a"), stop("b", area)];
  // Stop b gets an address that is only a street, which opens the pin when `opensItself` is set.
  // After that the pin hangs on the address: it survives reordering and a more exact position, and
  // goes once the address is emptied.
  const change = { current: [a, stop("b", {})], next: [a, b], opensItself: true };
  expect(stopPinAfterChange(null, change)).toBe("b");
  expect(stopPinAfterChange(null, { ...change, opensItself: false })).toBeNull();
  expect(stopPinAfterChange("b", { current: [a, b], next: [b, a], opensItself: false })).toBe("b");
  expect(stopPinAfterChange("b", { current: [a, b], next: [a, stop("b")], opensItself: false })).toBe("b");
  expect(stopPinAfterChange("b", { current: [a, b], next: [a, stop("b", {})], opensItself: false })).toBeNull();
  // The second pair moves b from index 1 to 2, but only because c was added, so it is not a
  // reordering.
  expect([isReorderedByHand([a, b], [b, a]), isReorderedByHand([a, b], [a, stop("c"), b])]).toEqual([true, false]);
});

it("keeps small things readable", () => {
  expect(shortBookingAddress("Lindenallee 12, 50968 Köln, Deutschland")).toBe("Lindenallee 12, 50968 Köln");
  expect(shortBookingAddress("Köln, Deutschland")).toBe("Köln, Deutschland");
  // #fc0 is doubled to #ffcc00, with a luminance of about 0.64, above the limit of 0.179, so its
  // text is black. #0f5c4a comes to about 0.08 and gets white.
  expect([accentStyle("#fc0")?.color, accentStyle("#0f5c4a")?.color, accentStyle("url(x)")]).toEqual([
    "#000000",
    "#ffffff",
    undefined,
  ]);
  expect(["stopCoordinatesRequired", "goodsInvalid", "customerNameRequired", "submit"].map(stepOfBookingError)).toEqual(
    ["route", "vehicle", "contact", undefined],
  );
});
