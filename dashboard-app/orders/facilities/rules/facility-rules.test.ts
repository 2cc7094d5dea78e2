/*
 * Checks the rules for facility sites and their bookings on in-memory data, with no server and no
 * rendered page. A stored facility goes through the site form and back into a request, and edits
 * laid over an empty form go through validation. Bookings are tried at fixed moments, and refused
 * calls are turned into the key of the message to show. Times are passed in as arguments, so the
 * results don't depend on the clock of the machine.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import {
  FacilityBookingMode,
  FacilityBookingSchema,
  FacilityBookingStatus,
  FacilitySchema,
} from "#sdk/gen/facilities/v1/facilities_pb";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { arrivalGrantExpiry, bookingFailure, facilityBookingActions } from "./facility-booking";
import {
  emptyFacilitySiteForm,
  type FacilitySiteForm,
  facilitySiteFormFromFacility,
  facilitySiteRequest,
  hasFacilitySiteProblem,
  validateFacilitySiteForm,
} from "./facility-site-form";
import { operationsHref } from "./operations-search";

/**
 * Monday from 06:00 to 10:00 and from 14:00 to 22:00, so that merging the two would hide a gap of
 * four hours.
 */
const twoShifts = [
  { weekday: 1, startMinute: 360, endMinute: 600 },
  { weekday: 1, startMinute: 840, endMinute: 1320 },
];
/**
 * The pool sets neither capacity nor slot length, so both are 0 in the message and the form has to
 * fall back to 1 and 30. "Old" has no active flag, which counts as inactive.
 */
const facility = create(FacilitySchema, {
  timeZone: "Europe/Berlin",
  operatingWindows: [...twoShifts, { weekday: 2, startMinute: 480, endMinute: 1020 }],
  capacityPools: [
    {
      active: true,
      bookingMode: FacilityBookingMode.REVIEW_REQUIRED,
      resources: [{ name: "Old" }, { name: "Dock", active: true }],
    },
  ],
});

it("shows several windows of a day as one, and keeps them until somebody changes that day", () => {
  const form = facilitySiteFormFromFacility(facility);
  expect(form.hours[1]).toEqual({ enabled: true, start: "06:00", end: "22:00" });
  expect(form).toMatchObject({ capacity: "1", slotMinutes: "30", resourceNames: ["Dock"], reviewRequired: true });

  // Lays an edit over the loaded form and passes the same facility along, because untouched days
  // are recognised by comparing with it.
  const windowsAfter = (edit: Partial<FacilitySiteForm["hours"]>) =>
    facilitySiteRequest({ ...form, hours: { ...form.hours, ...edit } }, facility).site.operatingWindows;
  // Closing Tuesday must not flatten Monday. The empty times do no harm, since a day that is not
  // enabled is dropped before its times are read.
  expect(windowsAfter({ 2: { enabled: false, start: "", end: "" } })).toMatchObject(twoShifts);
  // Moving the opening to 07:00 replaces both Monday windows by a single one from 420 to 1320, and
  // the gap at midday goes with them.
  const [monday] = windowsAfter({ 1: { enabled: true, start: "07:00", end: "22:00" } });
  expect(monday).toEqual({ weekday: 1, startMinute: 420, endMinute: 1320 });
});

const exception = { date: "2026-12-24", closed: false, start: "08:00", end: "12:00" };

// Each row changes an otherwise valid empty form. The last column holds the problems expected,
// with null for none.
it.each<[string, Partial<FacilitySiteForm>, object | null]>([
  ["the limits", { capacity: "1000", slotMinutes: "1440", bufferMinutes: "240" }, null],
  ["too many vehicles", { capacity: "1001" }, { capacity: "capacityRange" }],
  ["half a minute", { slotMinutes: "7.5" }, { slotMinutes: "slotRange" }],
  ["no buffer", { bufferMinutes: "" }, { bufferMinutes: "bufferRange" }],
  ["a zone that nobody knows", { timeZone: "Europe/Kölle" }, { timeZone: "timeZone" }],
  ["a dock without a name", { resourceNames: ["A", " "] }, { resources: { 1: "required" } }],
  ["a closed day without times", { exceptions: [{ ...exception, closed: true, start: "", end: "" }] }, null],
  ["an open day of no length", { exceptions: [{ ...exception, end: "08:00" }] }, { exceptions: { 0: "hoursOrder" } }],
  [
    "a day that never comes",
    { exceptions: [{ ...exception, date: "2026-02-30" }] },
    { exceptions: { 0: "invalidDate" } },
  ],
])("checks %s", (_, edit, problems) => {
  const found = validateFacilitySiteForm({ ...emptyFacilitySiteForm(), ...edit });
  expect(hasFacilitySiteProblem(found)).toBe(problems !== null);
  // An empty object matches whatever was found, so for the rows with null it is the check above
  // that decides.
  expect(found).toMatchObject(problems ?? {});
});

it("offers what can be done with a booking", () => {
  const start = new Date("2026-03-02T09:00Z");
  // Spreading false adds nothing, so without a link the expiry field stays unset instead of
  // holding an empty value.
  const booking = (status: FacilityBookingStatus, link = false) =>
    create(FacilityBookingSchema, {
      status,
      scheduledStart: timestampFromDate(start),
      scheduledEnd: timestampFromDate(new Date("2026-03-02T09:30Z")),
      ...(link && { arrivalGrantExpiresAt: timestampFromDate(start) }),
    });
  const confirmed = booking(FacilityBookingStatus.CONFIRMED);
  const primaryAt = (time: string) => facilityBookingActions(confirmed, new Date(`2026-03-02T${time}Z`), 15).primary;
  // With 15 minutes of grace after a start at 09:00, 09:15 still counts as in time and 09:16 is
  // the first of the two to offer a no-show.
  expect(["09:15", "09:16"].map(primaryAt)).toEqual([[], ["noShow"]]);
  expect(facilityBookingActions(confirmed, start).menu).toEqual(["reschedule", "startService", "cancel"]);
  const linked = booking(FacilityBookingStatus.CONFIRMED, true);
  expect(facilityBookingActions(linked, start).menu).toContain("revokeLink");
  // The expiry lies 24 hours after the scheduled end at 09:30, not after the start. Once that
  // moment has passed, the result is null.
  expect(arrivalGrantExpiry(confirmed, start)?.toISOString()).toBe("2026-03-03T09:30:00.000Z");
  expect(arrivalGrantExpiry(confirmed, new Date("2026-03-04T00:00Z"))).toBeNull();
});

it("keeps the address short", () => {
  const current = new URLSearchParams("site=a&date=2026-03-01&utm=x");
  // The site is replaced, the undefined date is removed, and a parameter that the page doesn't
  // know stays.
  expect(operationsHref(current, { site: "b", date: undefined })).toBe("/business/operations?site=b&utm=x");
  expect(operationsHref(new URLSearchParams("view=punctuality"), { view: "" })).toBe("/business/operations");
});

it.each([
  { code: Code.FailedPrecondition, reason: "FACILITY_SLOT_UNAVAILABLE", said: "slotTaken" },
  { code: Code.Aborted, reason: "", said: "bookingChanged" },
  { code: Code.Unavailable, reason: "", said: "updateFailed" },
])("says $said when a booking stays as it was", ({ code, reason, said }) => {
  // Only the first row carries an error detail; the other two must be told apart by their code
  // alone.
  const details = reason ? [{ desc: ErrorInfoSchema, value: { reason } }] : [];
  expect(bookingFailure(new ConnectError("refused", code, undefined, details))).toBe(said);
});
