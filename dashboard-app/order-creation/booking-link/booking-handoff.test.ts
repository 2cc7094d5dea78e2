/*
 * Follows a booking through the whole link: a payload is encoded, parsed back and turned into a
 * draft and form state. The sample booking below is the base for most cases, and the helpers swap
 * in a few fields before encoding, so a refusal can be traced to the one thing that was changed. A
 * refused link shows as undefined from the parser, while a link that would be too long fails
 * earlier, in the encoder.
 */
import { expect, it } from "vitest";
import { type BookingHandoff, bookingHandoffPath, encodeBookingHandoff, parseBookingHandoff } from "./booking-handoff";
import { bookingHandoffToOrder } from "./booking-handoff-order";

/**
 * The extra fields come last, so they can add coordinates or replace a text.
 */
const stop = (address: string, more = {}) => ({ address, name: "", phone: "", email: "", details: "", ...more });

/**
 * Several values need tidying on purpose: the code has spaces and small letters, Bonn's latitude
 * of 91 is out of range, and a quantity of 0 has to reach the form as "1".
 */
const given = {
  accountType: "business",
  promoCode: " summer-10 ",
  prefill: {
    version: 1,
    stops: [stop("Köln", { latitude: 50.9, longitude: 6.9 }), stop("Bonn", { latitude: 91, longitude: "7" })],
    customer: { name: "Jana", email: "", phone: "0221" },
    pickupDate: "2026-03-02",
    pickupTime: "09:15",
    vehicleTypeId: "long-van",
    items: [{ quantity: 0, unitWeightGrams: 1500, dimensions: { lengthMm: 1200 }, categoryKey: "" }],
    extras: [{ extraId: "helper", optionIds: ["one"], quantity: 2 }],
  },
};
type Given = typeof given;

/**
 * The cast lets malformed payloads past the type check. The parser takes the bare text, and the
 * "#" and "=" of the prefix would fail its character check.
 */
const linkWith = (handoff: object) => encodeBookingHandoff(handoff as BookingHandoff).slice("#booking=".length);
/**
 * Replaces whole fields of the prefill; nested objects are not merged.
 */
const withPrefill = (prefill: object) => linkWith({ ...given, prefill: { ...given.prefill, ...prefill } });

it("carries a booking from a link into the form", () => {
  const handoff = parseBookingHandoff(linkWith({ ...given, secret: "dropped" }));
  if (!handoff) throw new Error("The link was not read");
  expect(handoff).not.toHaveProperty("secret");
  expect(bookingHandoffPath("de", handoff)).toMatch(/^\/de\/business-booking\?booking=[\w-]+$/);

  const { form, draft } = bookingHandoffToOrder(handoff, new Date(2026, 0, 1));
  expect(draft).toMatchObject({ promoCode: "SUMMER-10", paymentMethod: "cash", contact: { name: "Jana" } });
  // Central European Time is one hour ahead of UTC in early March, so 09:15 becomes 08:15.
  expect(draft.scheduledAt).toBe("2026-03-02T08:15:00.000Z");
  expect(form.stops).toMatchObject([{ type: "pickup", latitude: 50.9 }, { type: "dropoff" }]);
  expect(form.stops[1]).not.toHaveProperty("latitude");
  expect(form.goodsProfile.items).toMatchObject([{ quantity: "1", unitWeightKg: "1.5", lengthCm: "120", widthCm: "" }]);
  expect(form.extras.selected).toMatchObject({ helper: { optionIds: ["one"], quantity: 2 } });
  // By this moment the pickup in March has passed, so the time moves on from 10:10 to 10:30.
  expect(bookingHandoffToOrder(handoff, new Date("2026-06-01T10:10:00+02:00")).form.selectedTime).toBe("10:30");
});

const [first = stop("")] = given.prefill.stops;
const [extra] = given.prefill.extras as [Given["prefill"]["extras"][number]];
// Rows on limits go just past them: 33 characters where 32 fit, 21 stops where 20 do, 1000 of an
// extra where 999 do. "abcd" passes the character check and fails while it is being decoded.
it.each([
  ["no text", ""],
  ["other characters", "a.b"],
  ["no JSON", "abcd"],
  ["a bad code", linkWith({ ...given, promoCode: "-ABC" })],
  ["a code that is too long", linkWith({ ...given, promoCode: "A".repeat(33) })],
  ["a single stop", withPrefill({ stops: [first] })],
  ["too many stops", withPrefill({ stops: Array(21).fill(first) })],
  ["a number for a phone", withPrefill({ stops: [first, { ...first, phone: 1 }] })],
  ["no such time", withPrefill({ pickupTime: "24:00" })],
  ["an extra twice", withPrefill({ extras: [extra, extra] })],
  ["too many of an extra", withPrefill({ extras: [{ ...extra, quantity: 1000 }] })],
])("takes nothing from a link with %s", (_, link) => expect(parseBookingHandoff(link)).toBeUndefined());

it("takes stops that nobody has located", () => {
  const stops = [stop("Köln"), stop("Bonn")];
  expect(parseBookingHandoff(withPrefill({ stops }))?.prefill.stops).toEqual(stops);
});

// Each text is within its own limit, but 20 stops of 2000 characters make 40,000, well over the
// 24,000 a link may have.
it("makes no link that nobody could open", () => {
  const details = "x".repeat(2000);
  expect(() => withPrefill({ stops: Array(20).fill({ ...first, details }) })).toThrow("Shorten the booking details");
});
