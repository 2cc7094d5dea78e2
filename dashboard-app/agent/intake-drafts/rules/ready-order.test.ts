/*
 * Tests the way from a draft to a create request, and which step is named while a draft is not
 * ready. Each draft passes through `applyIntakeDraftEdits` without an edit, so its issues and
 * arrivals are worked out from the fields. The base draft is ready as it stands, and the cases
 * that expect a step change one thing each.
 */
import { expect, it } from "vitest";
import { type IntakeDraft, intakeDraftSchema } from "#sdk/agent";
import { applyIntakeDraftEdits } from "./apply-intake-draft-edits";
import { intakeCreateRequest, intakeReadyOrderInput, nextIntakeStep } from "./ready-order";

const id = "3f1c7f0e-52a9-4f5e-9d5b-0c8a3f1f5a10";
const noPrice = { kind: "no_price" } as const;
const place = (address: string, match = "exact") => ({ address, latitude: 50.9, longitude: 6.9, match });

function draftWith(fields = {}, rest = {}): IntakeDraft {
  // Makes the four empty contact fields of a point, such as `pickupContactName`; `fields` comes
  // later and can fill them.
  const contact = (point: string) =>
    Object.fromEntries(["ContactName", "ContactPhone", "ContactEmail", "Details"].map((name) => [point + name, ""]));
  return intakeDraftSchema.parse({
    id,
    source: { id: "m", kind: "email", label: "", conversationId: id, row: null, sheet: null, excerpt: "" },
    fields: {
      ...contact("pickup"),
      ...contact("dropoff"),
      reference: "R-1",
      pickupAddress: "A",
      dropoffAddress: "B",
      pickupDate: "2026-10-13",
      pickupTime: "10:00",
      customerName: "",
      customerEmail: "",
      customerPhone: "0221 1",
      shipment: "2 pallets",
      notes: "",
      ...fields,
    },
    additionalStops: [],
    issues: [],
    duplicates: [],
    places: [place("A"), place("B")],
    vehicleTypeId: "box-van",
    ...rest,
  });
}

/**
 * The fixed day puts the default pickup on the 13th in the future and the one on 2026-09-01 in the
 * past.
 */
const edited = (draft: IntakeDraft) => applyIntakeDraftEdits(draft, undefined, "2026-10-01");

// A past day leads back to the pickup's time. A missing address has no step of its own and ends at
// "review".
it.each([
  { draft: draftWith(), step: undefined },
  { draft: draftWith({ pickupTime: "" }), step: "pickupTime" },
  { draft: draftWith({ pickupDate: "2026-09-01" }), step: "pickupTime" },
  { draft: draftWith({}, { vehicleTypeId: null }), step: "vehicle" },
  { draft: draftWith(), hasPrice: false, step: "price" },
  { draft: draftWith({ customerPhone: "" }), step: "customer" },
  { draft: draftWith({}, { places: [place("A"), place("B", "suggested")] }), step: "review" },
  { draft: draftWith({ dropoffAddress: "" }), step: "review" },
])("the next step is $step", ({ draft, hasPrice = true, step }) => {
  expect(nextIntakeStep(edited(draft).draft, hasPrice)).toBe(step);
});

it("makes the order of a draft", () => {
  // The drop-off gets an end without a start, and the pickup is a single minute, so only the
  // drop-off has a window to send.
  const { draft, arrivals } = edited(draftWith({ dropoffTimeEnd: "15:00" }));
  const input = intakeReadyOrderInput(draft, arrivals, { kind: "agreed_price", agreedPriceCents: 12_050 });
  if (!input) throw new Error("The draft is ready");
  const request = intakeCreateRequest(input);
  // In mid-October Berlin is two hours ahead of UTC, so 10:00 becomes 08:00. The cents arrive as a
  // bigint.
  expect(request).toMatchObject({
    clientIntentId: id,
    sourceConversationId: id,
    scheduledTime: "2026-10-13T08:00:00.000Z",
    pricing: { case: "agreedPriceCents", value: 12_050n },
    internalReference: "R-1",
  });
  // The pickup's minute is the order's own time; the delivery keeps its window.
  expect(request.waypointTimeWindows.map(({ waypointIndex }) => waypointIndex)).toEqual([1]);

  // From 10:00 to 11:00 the pickup is a range and keeps its window at index 0. The spreadsheet
  // source still has a conversation id, but it is not sent.
  const range = edited(draftWith({ pickupTimeEnd: "11:00" }, { source: { ...draft.source, kind: "spreadsheet" } }));
  const ofSheet = intakeReadyOrderInput(range.draft, range.arrivals, noPrice);
  expect(ofSheet && intakeCreateRequest(ofSheet)).toMatchObject({
    sourceConversationId: "",
    waypointTimeWindows: [{ waypointIndex: 0 }],
  });
});

it("makes none while a place is only a guess", () => {
  // Time, vehicle and price are all given, so the suggested match alone holds the order back.
  const { draft, arrivals } = edited(draftWith({}, { places: [place("A"), place("B", "suggested")] }));
  expect(intakeReadyOrderInput(draft, arrivals, noPrice)).toBeUndefined();
});
