/*
 * Pins down the proof rules with small messages built from the generated schemas, without a server
 * or a page. Most cases follow one story from input to result, so later expectations build on
 * values made earlier in the same test. Titles are checked against the real English catalog, which
 * means that rewording it there can break expectations here.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { createTranslator } from "use-intl/core";
import { expect, it } from "vitest";
import { defaultPodPolicy, podStopRequirements } from "#app/transport-documents/proof-policy";
import catalog from "#locales/en/dashboard.json";
import { ConsignmentRevisionSchema, ConsignmentSignatureDecision } from "#sdk/gen/documents/v1/consignments_pb";
import {
  ConsignmentDeliveredLineSchema,
  PackageProofCaptureMethod,
  PackageProofEntrySchema,
  PackageProofExceptionCode,
  ProofOfDeliveryArtifactKind,
  ProofOfDeliveryArtifactSchema,
  ProofOfDeliveryCheckpointKind,
  ProofOfDeliveryCheckpointRecordSchema,
  ProofOfDeliveryRecordSchema,
  ProofOfDeliveryWaiverReason,
} from "#sdk/gen/orders/v1/order_pb";
import { ProofOfDeliveryPolicySchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { groupConsignmentPhotos } from "./consignment-photos";
import {
  applyDeliveredLineEdit,
  initialDeliveredLines,
  validateDeliveredLine,
  validateDeliveredLines,
} from "./delivered-lines";
import { sanitizeFileNamePart } from "./file-name";
import { podMediaFit, podMediaItems, podRequirementStatuses, podReviewCards } from "./media-review";
import {
  addPackageProofEntry,
  isValidPackageProofEntry,
  packageExceptionsMatchReceipts,
  summarizePackageProof,
} from "./package-proof";
import { type PodChecklistProgress, podStopChecklist, type StopConsignment } from "./stop-checklist";
import { classifyWaiverFailure, isValidWaiverInput } from "./waiver";

const { SCANNED, MANUAL, EXCEPTION } = PackageProofCaptureMethod;
const { PACKAGE_NOT_FOUND, DAMAGED, UNREADABLE } = PackageProofExceptionCode;

/**
 * A valid entry by default, so each case states only what it changes.
 */
const packageEntry = (entry: MessageInitShape<typeof PackageProofEntrySchema>) =>
  create(PackageProofEntrySchema, { barcodeValue: "A", captureMethod: SCANNED, ...entry });

// The two long barcodes sit on either side of the limit: 1,024 characters pass and 1,025 do not.
it.each([
  ["a scanned package", {}, true],
  ["a scanned package with an exception", { exceptionCode: DAMAGED }, false],
  ["an exception without its kind", { captureMethod: EXCEPTION, note: "gone" }, false],
  ["an exception without a reason", { captureMethod: EXCEPTION, exceptionCode: UNREADABLE, note: " " }, false],
  ["the longest barcode", { barcodeValue: "1".repeat(1024) }, true],
  ["a longer barcode", { barcodeValue: "1".repeat(1025) }, false],
  ["a blank barcode", { barcodeValue: "  " }, false],
])("%s is valid: %s", (_name, entry, isValid) => expect(isValidPackageProofEntry(packageEntry(entry))).toBe(isValid));

it("records every package once, and only those of the order", () => {
  // Typed with spaces and stored without them; the next expectations rely on the barcode being
  // "A".
  const first = addPackageProofEntry([], { barcodeValue: " A ", captureMethod: MANUAL }, ["A", "B"]);
  expect(first).toMatchObject({ result: "added", entries: [{ barcodeValue: "A" }] });
  // The same package scanned after being typed in is still a duplicate: the barcode decides, not
  // the method.
  expect(addPackageProofEntry(first.entries, packageEntry({})).result).toBe("duplicate");
  expect(addPackageProofEntry(first.entries, packageEntry({ barcodeValue: "C" }), ["A", "B"]).result).toBe(
    "unexpected",
  );

  // Any note that is not blank will do as a reason, here a question mark.
  const missing = packageEntry({
    barcodeValue: "B",
    captureMethod: EXCEPTION,
    exceptionCode: PACKAGE_NOT_FOUND,
    note: "?",
  });
  // Leaving out `expected` tests a stop whose barcodes are not known beforehand.
  const isComplete = (entries: typeof first.entries, expected?: string[]) =>
    summarizePackageProof(entries, expected).complete;
  // One of two expected packages is not enough.
  expect(isComplete(first.entries, ["A", "B"])).toBe(false);
  // A package reported as missing counts as dealt with, so A and B are complete.
  expect(isComplete([...first.entries, missing], ["A", "B"])).toBe(true);
  // A and B are both resolved, yet the foreign C spoils completeness.
  expect(isComplete([...first.entries, missing, packageEntry({ barcodeValue: "C" })], ["A", "B"])).toBe(false);
  // Without expected barcodes one entry is enough, but an empty list is not complete.
  expect([isComplete(first.entries), isComplete([])]).toEqual([true, false]);

  const line = (quantities: MessageInitShape<typeof ConsignmentDeliveredLineSchema>) =>
    create(ConsignmentDeliveredLineSchema, quantities);
  // No barcode map is passed, so the one line may account for the package whatever its id.
  const matches = [{ shortageQuantityMilli: 1n }, { damagedQuantityMilli: 1n }, { refusedQuantityMilli: 1n }].map(
    (quantities) => packageExceptionsMatchReceipts([missing], [line(quantities)]),
  );
  // A shortage or a refusal explains a missing package; damage does not, since damaged goods did
  // arrive.
  expect(matches).toEqual([true, false, true]);
});

it("counts what has arrived", () => {
  const ordered = { lineId: "l1", lineNumber: 1, orderedQuantityMilli: 10_000n };
  const [initial] = initialDeliveredLines([ordered]);
  // Narrows the type, as the first element of an array may be undefined.
  if (!initial) throw new Error("no line");
  expect(validateDeliveredLine(ordered, initial)).toEqual([]);
  // 10,000 ordered less 2,000 missing and 1,000 refused leaves 7,000.
  const edited = applyDeliveredLineEdit(ordered, initial, {
    shortageQuantityMilli: 2_000n,
    refusedQuantityMilli: 1_000n,
  });
  expect(edited.deliveredQuantityMilli).toBe(7_000n);
  // Starts from the edited line, so shortage and refusal stay. Damage of 8,000 exceeds the 7,000
  // delivered but does not change that number, so the balance holds and `invalid_quantity` is
  // absent.
  const worse = applyDeliveredLineEdit(ordered, edited, { damagedQuantityMilli: 8_000n });
  // In the order of the checks; the two texts are missing because no edit has filled them in.
  const issues = ["damage_exceeds_delivered", "reservation_required", "refusal_reason_required"];
  expect(validateDeliveredLine(ordered, worse)).toEqual(issues);
  // The key is the line number, 1, and not the id "l1".
  expect(validateDeliveredLines([ordered], [])).toEqual(new Map([[1, ["invalid_quantity"]]]));
});

/**
 * The starting point of each checklist case, which overrides only what has been done.
 */
const nothingDone: PodChecklistProgress = {
  recipientName: "",
  cashConfirmed: false,
  packagesComplete: false,
  cargoDescription: "",
  ageVerified: false,
  signatureCaptured: false,
  signedDeliveryNotesComplete: false,
  photoCount: 0,
};
/**
 * Asks for the recipient's name and allows leaving goods at the door, so that the cases below can
 * exercise both.
 */
const strict = { ...defaultPodPolicy(), dropoffRecipientNameRequired: true, dropoffLeftAtDoorAllowed: true };

// Columns: what is tested, whether the goods were left at the door, what has been done, the
// consignment note, and the expected items in order. A tick marks a finished one. A captured
// signature stays open until there is a name, and also while the note at this stop is unsigned;
// goods left at the door need no signature.
it.each<[string, boolean, Partial<PodChecklistProgress>, StopConsignment | undefined, string[]]>([
  ["a handover", false, { photoCount: 1 }, undefined, ["signature", "photos ✓"]],
  ["a signature without its name", false, { signatureCaptured: true }, undefined, ["signature", "photos"]],
  ["goods left at the door", true, {}, undefined, ["photos"]],
  [
    "a note that is not signed yet",
    false,
    { signatureCaptured: true, recipientName: "Ines" },
    { state: "open", checkpoint: "dropoff", item: { id: "consignment", done: false } },
    ["signature", "photos"],
  ],
  [
    "a note signed at the pickup",
    false,
    { signatureCaptured: true, recipientName: "Ines" },
    { state: "signed", checkpoint: "pickup", item: { id: "consignment", done: true } },
    ["consignment ✓", "signature ✓", "photos"],
  ],
])("lists what %s needs", (_name, isLeftAtDoor, progress, consignment, expected) => {
  const requirements = podStopRequirements(strict, "dropoff", true, isLeftAtDoor);
  // Spread in this order, the progress of the case wins over the empty baseline.
  const items = podStopChecklist(requirements, false, { ...nothingDone, ...progress }, consignment);
  expect(items.map(({ id, done }) => (done ? `${id} ✓` : id))).toEqual(expected);
});

/**
 * The cast bridges two translator types that differ only for the compiler here; the functions just
 * call it with a key and values.
 */
const t = createTranslator({
  locale: "en",
  messages: catalog,
  namespace: "orderSheet.proofOfDelivery",
}) as unknown as Parameters<typeof podMediaItems>[2];

it("names the stops of an order and judges each by its side", () => {
  const { PICKUP, DROPOFF } = ProofOfDeliveryCheckpointKind;
  // Built back to front, with dropoffs at 3 and 2 and pickups at 1 and 0, so the test also shows
  // that the cards are sorted by route.
  const checkpoints = [DROPOFF, DROPOFF, PICKUP, PICKUP].map((kind, position) => ({
    kind,
    waypointIndex: 3 - position,
  }));
  const cards = podReviewCards(create(ProofOfDeliveryRecordSchema, { checkpoints }), undefined, t);
  // Index 1 reads as loading stop 2 and index 2 as stop 3, as titles count from 1. Only the first
  // pickup and the last dropoff are named after the ends of the order.
  expect(cards.map(({ title, side }) => `${title}: ${side}`)).toEqual([
    "Proof at pickup: pickup",
    "Proof at loading stop 2: pickup",
    "Proof at stop 3: dropoff",
    "Proof at delivery: dropoff",
  ]);
  // With no record at all, the two standard cards remain.
  expect(podReviewCards(undefined, undefined, t).map(({ key }) => key)).toEqual(["pickup", "dropoff"]);
});

it("shows what can be looked at, and counts photos that are still on their way", () => {
  const { PHOTO, SIGNATURE } = ProofOfDeliveryArtifactKind;
  // The signature and the third photo have no address, and the second photo precedes the first,
  // which tests filtering and sorting together.
  const artifacts = [
    { kind: SIGNATURE, artifactId: "s" },
    { kind: PHOTO, artifactId: "p2", displayOrder: 2, downloadUrl: "https://files/2" },
    { kind: PHOTO, artifactId: "p1", displayOrder: 1, downloadUrl: "https://files/1" },
    { kind: PHOTO, artifactId: "p3", displayOrder: 3 },
  ].map((artifact) => create(ProofOfDeliveryArtifactSchema, artifact));
  expect(podMediaItems("pickup", artifacts, t).map(({ artifactId, alt }) => [artifactId, alt])).toEqual([
    ["p1", "Pickup photo 1"],
    ["p2", "Pickup photo 2"],
  ]);
  // Three photos are asked for, though only two can be looked at.
  const policy = create(ProofOfDeliveryPolicySchema, { pickupMinPhotoCount: 3, pickupSignatureRequired: true });
  const checkpoint = create(ProofOfDeliveryCheckpointRecordSchema, {});
  const rows = podRequirementStatuses(policy, "pickup", checkpoint, artifacts, t);
  // The photo without an address completes the three, whereas a signature without one does not
  // count.
  expect(rows.map(({ key, satisfied }) => [key, satisfied])).toEqual([
    ["photos", true],
    ["signature", false],
  ]);
  // An upright A4 scan, a photo in landscape, and a picture whose size is not known.
  expect([podMediaFit(1240, 1754), podMediaFit(1600, 1200), podMediaFit(0, 0)]).toEqual([
    "cover",
    "contain",
    "contain",
  ]);
});

it("waives for a reason", () => {
  const { APP_PROBLEM, OTHER, UNSPECIFIED } = ProofOfDeliveryWaiverReason;
  // A blank note is enough for a named reason; the next line shows that `OTHER` has to be
  // explained.
  expect(isValidWaiverInput(APP_PROBLEM, " ")).toBe(true);
  expect(isValidWaiverInput(OTHER, " ")).toBe(false);
  expect(isValidWaiverInput(UNSPECIFIED, "why")).toBe(false);
  // The spaces around the text do not count: 500 characters pass although the string has 502.
  expect([500, 501].map((length) => isValidWaiverInput(APP_PROBLEM, ` ${"x".repeat(length)} `))).toEqual([true, false]);
  const failures = [new ConnectError("late", Code.FailedPrecondition), new TypeError("offline")];
  // A failed precondition means that the proof cannot be waived; a network error is a plain
  // failure.
  expect(failures.map(classifyWaiverFailure)).toEqual(["not_waivable", "failed"]);
});

it("makes texts safe for file names", () => {
  // Runs of other characters become one hyphen, and hyphens at the ends go: "Order #12/ä" turns
  // into "Order-12-" and then "Order-12". A text of slashes alone leaves nothing, so callers have
  // to expect an empty part.
  expect([" Order #12/ä ", "///"].map(sanitizeFileNamePart)).toEqual(["Order-12", ""]);
});

it("sorts the photos of a consignment note by what they show", () => {
  const { REFUSE, ACCEPT } = ConsignmentSignatureDecision;
  // Photo "b" is named only by a refused acceptance, "late" has no photo yet, and the unsealed
  // addendum has no photos. Each stands for one exception in the grouping.
  const revision = create(ConsignmentRevisionSchema, {
    acceptances: [
      { decision: ACCEPT, reservations: [{ photoRefs: ["a", "late"] }] },
      { decision: REFUSE, reservations: [{ photoRefs: ["b"] }] },
    ],
    addenda: [
      { sealed: true, createdAt: { seconds: 5n }, photos: [{ artifactId: "1", clientRef: "a" }] },
      { sealed: true, createdAt: { seconds: 3n }, photos: [{ artifactId: "2", clientRef: "b" }] },
      { sealed: false },
    ],
  });
  const { photosOf, others, count, seal } = groupConsignmentPhotos(revision, new Map([["1", "https://files/1"]]));
  const [reservation] = revision.acceptances[0]?.reservations ?? [];
  // The missing photo keeps its place in the reservation, with its reference as key and no
  // address.
  expect(reservation && photosOf(reservation)).toEqual([{ key: "1", url: "https://files/1" }, { key: "late" }]);
  // Two named references and one other photo make 3; the refused reservation's photo is that other
  // one.
  expect([others.map(({ key }) => key), count]).toEqual([["2"], 3]);
  // The empty addendum does not undo the seal, and the later of the two times is taken.
  expect(seal).toMatchObject({ isSealed: true, sealedAt: { seconds: 5n } });
});
