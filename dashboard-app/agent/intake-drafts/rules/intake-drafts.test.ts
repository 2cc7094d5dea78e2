/*
 * Tests the rules that read windows from a draft, find its issues, apply a user's edits and fill
 * the order form. `draftWith` builds a draft that has no issues on the fixed day, and the cases
 * override only what they are about. Expected windows are written in the short form that `sides`
 * makes.
 */
import { expect, it } from "vitest";
import { type IntakeDraft, type IntakeDraftEdit, intakeDraftSchema } from "#sdk/agent";
import { applyIntakeDraftEdits } from "./apply-intake-draft-edits";
import { intakeDraftIssues, normalizeIntakeAddress } from "./intake-draft-issues";
import { intakeDraftToOrderForm } from "./intake-draft-to-order-form";
import { intakeWindowsFromDraft, intakeWindowsWithPickupPoint } from "./intake-draft-windows";

/**
 * Written year first like the draft's dates, because the check for the past compares text. It lies
 * twelve days before the default pickup.
 */
const TODAY = "2026-10-01";
const id = "3f1c7f0e-52a9-4f5e-9d5b-0c8a3f1f5a10";
const contact = { contactName: "", contactPhone: "", contactEmail: "", details: "" };
const stopAt = (address: string, times = {}) => ({ address, ...contact, ...times });
const place = (address: string, match: "exact" | "suggested" = "exact") => ({
  address,
  latitude: 50.9,
  longitude: 6.9,
  match,
});

/**
 * `fields` and `rest` are spread last, so they win over the defaults. The reference has blanks
 * around it here and is expected as "R-1" in the order.
 */
function draftWith(fields = {}, rest = {}): IntakeDraft {
  return intakeDraftSchema.parse({
    id,
    source: { id: "mail-1", kind: "email", label: "Order", conversationId: id, row: null, sheet: null, excerpt: "" },
    fields: {
      reference: " R-1 ",
      pickupAddress: "Lindenallee 12, Köln",
      dropoffAddress: "Hafenstraße 3, Bonn",
      pickupDate: "2026-10-13",
      pickupTime: "10:00",
      customerName: "Bergmann",
      customerEmail: "post@bergmann.example",
      customerPhone: "",
      pickupContactName: "",
      pickupContactPhone: "",
      pickupContactEmail: "",
      pickupDetails: "",
      dropoffContactName: "",
      dropoffContactPhone: "",
      dropoffContactEmail: "",
      dropoffDetails: "",
      shipment: "",
      notes: "",
      ...fields,
    },
    additionalStops: [],
    issues: [],
    duplicates: [],
    ...rest,
  });
}

/**
 * Cuts off year and month, so "2026-10-13T14:30" reads "13T14:30". Null and undefined pass through
 * unchanged, which keeps an impossible window apart from one never named.
 */
const sides = (window: { start?: string | undefined; end?: string | undefined } | null | undefined) =>
  window && [window.start?.slice(8), window.end?.slice(8)];

// The pickup is on the 13th. A time alone falls on that day, and a day alone runs from 00:00 to
// 23:59. The null cases are a day before the pickup and a time without its leading zero.
it.each([
  { times: {}, window: undefined },
  { times: { time: "14:30" }, window: ["13T14:30", "13T14:30"] },
  { times: { timeEnd: "14:30" }, window: [undefined, "13T14:30"] },
  { times: { date: "2026-10-14" }, window: ["14T00:00", "14T23:59"] },
  { times: { date: "2026-10-12" }, window: null },
  { times: { time: "9:30" }, window: null },
])("a stop with $times is served at $window", ({ times, window }) => {
  const { fields } = draftWith();
  // Index 1 is the stop, right after the pickup.
  expect(
    sides(intakeWindowsFromDraft(fields, [{ ...stopAt("A"), date: "", time: "", timeEnd: "", ...times }])[1]),
  ).toEqual(window);
});

it("takes the start for a pickup whose end comes before it", () => {
  const { fields } = draftWith({ pickupTimeEnd: "09:00" });
  // An end at 09:00 before a start at 10:00 is null for the plain reader, while the other drops
  // the end and keeps 10:00 as a single minute.
  expect(intakeWindowsFromDraft(fields)[0]).toBeNull();
  expect(sides(intakeWindowsWithPickupPoint(fields)[0])).toEqual(["13T10:00", "13T10:00"]);
});

// The lists are compared in order. Date and time are checked apart from each other, so a missing
// day and a malformed time are both reported.
it.each([
  { fields: {}, issues: [] },
  { fields: { pickupDate: "2026-02-30" }, issues: ["invalidDate"] },
  { fields: { pickupDate: "2026-09-30" }, issues: ["pastDate"] },
  { fields: { pickupDate: "", pickupTime: "9:30" }, issues: ["pickupDate", "invalidTime"] },
  { fields: { dropoffAddress: "lindenallee 12 KÖLN." }, issues: ["sameAddress"] },
  { fields: { pickupAddress: "", dropoffAddress: "" }, issues: ["pickupAddress", "dropoffAddress"] },
  { fields: { customerEmail: "" }, issues: ["customerContact"] },
  { fields: { customerEmail: "post@" }, issues: ["invalidEmail"] },
  { fields: { dropoffDate: "2026-10-12" }, issues: ["invalidTimeWindow"] },
])("a draft with $fields has the issues $issues", ({ fields, issues }) => {
  // No windows are passed, so they are read from the fields. That is how a drop-off on the 12th, a
  // day before the pickup, becomes "invalidTimeWindow".
  expect(intakeDraftIssues(draftWith(fields).fields, TODAY)).toEqual(issues);
});

// Normalising folds capitals and strips marks but leaves ß as it is, so the two spellings stay two
// addresses.
it("tells ß from ss", () => {
  expect(normalizeIntakeAddress("Hafenstraße 3")).not.toBe(normalizeIntakeAddress("Hafenstrasse 3"));
});

it("follows what the user changes", () => {
  // Two of these issues are settled by the edit below; "stopsOmitted" comes from the source and
  // has to survive it.
  const draft = draftWith(
    { pickupTime: "", customerEmail: "" },
    {
      issues: ["pickupTime", "customerContact", "stopsOmitted"],
      places: [place("A"), place("B", "suggested"), null],
      additionalStops: [stopAt("B")],
    },
  );
  const window = {
    start: "2026-10-14T08:00",
    end: "2026-10-14T09:00",
    timeZone: "Europe/Berlin",
    windowType: 1,
  } as const;
  // Place 0 is already exact and place 2 is null, so taking all three changes only place 1.
  const edit: IntakeDraftEdit = {
    draftId: id,
    windows: [{ index: 0, window }],
    customer: { name: "Vogt", email: "", phone: " 0221 1 " },
    takenPlaces: [0, 1, 2],
  };
  const { draft: edited, arrivals } = applyIntakeDraftEdits(draft, edit, TODAY);
  expect(edited).toMatchObject({
    fields: { pickupDate: "2026-10-14", pickupTime: "08:00", customerPhone: "0221 1" },
    issues: ["stopsOmitted"],
    places: [place("A"), place("B"), null],
    arrivals: [window, null, null],
  });
  // Points without a time are undefined here, but null in the draft's own `arrivals`.
  expect(arrivals).toEqual([window, undefined, undefined]);

  // The edit's customer still has a phone number, so the removed pickup time is the only issue.
  const removed = applyIntakeDraftEdits(draftWith(), { ...edit, windows: [{ index: 0, window: null }] }, TODAY);
  expect(removed.draft.issues).toEqual(["pickupTime"]);
  // With no edit the draft's list stays empty, although the pickup's window is known.
  const untouched = applyIntakeDraftEdits(draftWith(), undefined, TODAY);
  expect([untouched.draft.arrivals, sides(untouched.arrivals[0])]).toEqual([[], ["13T10:00", "13T10:00"]]);
});

it("fills the order form", () => {
  // The suggested place has a different address from the field, so the test would show if it were
  // used.
  const draft = draftWith(
    { notes: "Ring twice" },
    { places: [place("Lindenallee 12, 50667 Köln"), place("Hafen", "suggested")], vehicleTypeId: "box-van" },
  );
  const { form, draft: order } = intakeDraftToOrderForm(draft, undefined, new Date("2026-10-01T08:00Z"));
  expect(form).toMatchObject({
    selectedVehicle: "box-van",
    selectedTime: "10:00",
    stops: [
      { id: `${id}-0`, type: "pickup", address: "Lindenallee 12, 50667 Köln", latitude: 50.9 },
      { type: "dropoff", address: "Hafenstraße 3, Bonn" },
    ],
  });
  // `toMatchObject` ignores extra properties, so the absence of coordinates needs its own check.
  expect(form.stops[1]).not.toHaveProperty("latitude");
  expect(order).toMatchObject({ createIntentId: id, internalReference: "R-1", driverNotes: "Ring twice" });

  expect(() => intakeDraftToOrderForm(draftWith({ pickupTime: "" }))).toThrow("intake_schedule_required");
  // One window for a route of two points; the schedule is valid, so the length check is what
  // throws.
  expect(() => intakeDraftToOrderForm(draft, [undefined])).toThrow("intake_windows_mismatch");
});
