/*
 * Exercises the e-mail review's functions with plain data, from the message for an outcome through
 * time windows and form values to the choice of a driver. The cases share no state and may run in
 * any order.
 */
import { expect, it } from "vitest";
import { emailReviewOrderPrefill, matchEmailIntakeDriver } from "./email-order-prefill";
import {
  emailIntakeBusinessPartner,
  emailIntakeOutcomeMessage,
  emailIntakeTourNoticeKind,
  parseEmailIntakeStringList,
} from "./intake-outcome";
import { intakeWindowsFromDraft, intakeWindowsWithPickupPoint } from "./intake-windows";

// A failed sender check wins over the reason, and an unknown reason gets the general message.
// "toString" stands for names that every plain object inherits, which must not pass for a known
// reason.
it.each([
  ["intake_rate_limited", undefined, "emailIntake.orderCreationRejected"],
  ["empty_email", "failed", "emailIntake.senderAuthFailed"],
  ["something_new", undefined, "emailIntake.incomplete"],
  ["toString", undefined, "emailIntake.incomplete"],
])("tells of %s with sender %s: %s", (reason, sender, key) => {
  expect(emailIntakeOutcomeMessage(reason, sender)).toBe(key);
});

it("knows news of a customer's tour", () => {
  const change = { "email_intake.reason": "external_tms_change_review", "email_intake.tour_order_id": "o" };
  // A change counts only with its id, whereas the cancellation below needs none.
  expect(emailIntakeTourNoticeKind(change)).toBeNull();
  expect(emailIntakeTourNoticeKind({ ...change, "email_intake.change_id": "c" })).toBe("change");
  expect(emailIntakeTourNoticeKind({ "email_intake.reason": "external_tms_tour_cancelled" })).toBe("cancelled");
  expect(emailIntakeBusinessPartner({ "email_intake.crm_account_id": " " })).toBeUndefined();
  // Blank and non-string entries are dropped, and text that is not JSON gives an empty list
  // instead of an error.
  expect([parseEmailIntakeStringList('["a"," ",1]'), parseEmailIntakeStringList("{")]).toEqual([["a"], []]);
});

const point = (date = "", time = "", timeEnd = "") => ({ date, time, timeEnd });

it("reads when goods are wanted", () => {
  const times = {
    pickup: point("2026-03-02", "10:00", "09:00"),
    stops: [point("", "12:00"), point("2026-03-01", "12:00"), point("", "", "15:00"), point("", "9:30")],
    dropoff: point("2026-03-03"),
  };
  // Without a `start` only the end is compared, so an unexpected start would go unnoticed.
  const range = (start: string | undefined, end: string) => expect.objectContaining({ ...(start && { start }), end });
  // A stop with only "12:00" takes the pickup's date, and a drop-off with only a date covers the
  // whole day. The pickup, whose end of 09:00 lies before its start of 10:00, gives null.
  expect(intakeWindowsFromDraft(times)).toEqual([
    null,
    range("2026-03-02T12:00", "2026-03-02T12:00"),
    null,
    range(undefined, "2026-03-02T15:00"),
    null,
    range("2026-03-03T00:00", "2026-03-03T23:59"),
  ]);
  // The same pickup becomes a single point here, with 10:00 as both start and end.
  expect(intakeWindowsWithPickupPoint(times)[0]).toEqual(range("2026-03-02T10:00", "2026-03-02T10:00"));
});

it("fills the form from an e-mail", () => {
  const partner = { accountId: "crm", displayName: "Kaffee Kranz", shortName: "KK" };
  const prefill = emailReviewOrderPrefill(
    {
      pickup: { address: " Ring 1 ", shipment_numbers: ["S1", " "] },
      stops: [{}, {}],
      dropoff: { contact_phone: "0221" },
      notes: "Klingeln",
      vehicle_hint: "Hebebühne",
      driver_assignment: { mode: "specific", name: "Ayla", phone: "+49 171" },
      external_tms: { tour_number: "T-1", system: "SAP" },
    },
    { businessPartner: partner },
  );
  // The partner's "KK" replaces "SAP", and the blank shipment number is gone.
  expect(prefill).toMatchObject({
    driverNotes: "Klingeln\n\nVehicle: Hebebühne\n\nRequested driver: Ayla · +49 171",
    externalTmsReference: {
      system: "KK",
      tourNumber: "T-1",
      stops: [{ stopId: "email-review-pickup-0", shipmentNumbers: ["S1"] }],
    },
    crmContext: { crmAccountId: "crm" },
  });
  // Cuts off the 13 characters of "email-review-".
  expect(prefill.stops.map(({ id }) => id.slice(13))).toEqual(["pickup-0", "stop-1", "stop-2", "dropoff-3"]);
  expect(prefill).not.toHaveProperty("shipmentDetails");
});

it("finds the driver whom an e-mail asks for, or nobody", () => {
  const ayla = { name: "Ayla Demir", email: "a@f.example", phone: "+49171555" };
  const drivers = [
    ayla,
    { name: "Jonas", email: "A@f.example ", phone: "+49172" },
    { name: "Tanja", status: "pending" },
  ];
  // Jonas has the same e-mail once case and spaces are ignored, so the result is null although the
  // phone fits only Ayla.
  expect(matchEmailIntakeDriver({ email: "a@f.example", phone: ayla.phone }, drivers)).toBeNull();
  // Nobody has this e-mail, so the phone decides, compared without its spaces.
  expect(matchEmailIntakeDriver({ email: "new@f.example", phone: "+49 171 555" }, drivers)).toBe(ayla);
  // The name fits, but Tanja is still pending.
  expect(matchEmailIntakeDriver({ name: " tanja" }, drivers)).toBeNull();
});
