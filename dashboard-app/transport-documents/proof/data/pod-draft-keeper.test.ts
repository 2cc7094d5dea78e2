/*
 * Checks the draft keeper against a store in memory: what survives reopening, when the request id
 * changes, and which status follows when storage fails. Opening a second keeper on the same store
 * plays the part of a reload. The helper `open` collects what the keeper publishes in `seen`, so
 * the tests look at the latest draft and status there.
 */
import { expect, it } from "vitest";
import { DashboardDraftFilesLostError } from "#app/runtime";
import { defaultPodPolicy } from "#app/transport-documents/proof-policy";
import { createPodDraftKeeper, type PodDraftStatus } from "./pod-draft-keeper";
import type { PodDraftStore, StoredPodDraft } from "./pod-draft-store";
import { freshPodUploadDraft, type PodUploadDraft } from "./upload-draft";
import type { ProofOfDeliveryUploadLink } from "./upload-links";

/**
 * Quantities are in thousandths, so 4_000n is four pieces.
 */
const lines = [{ lineId: "l1", lineNumber: 1, description: "Stuhl", orderedQuantityMilli: 4_000n, unitCode: "C62" }];
const shipment = {
  ...{ referenceNumber: "", cargoDescription: "Stühle", packageCount: 4, grossWeightKg: "", volumeM3: "" },
  ...{ lineCount: 1, packageLabelCount: 0, lines },
};
/**
 * Holds just part of a link; the cast keeps the type check from asking for the rest.
 */
const link = {
  recipientName: "Ines Frings",
  orderContext: { shipment, proofOfDeliveryPolicy: defaultPodPolicy(), waypoints: [], deliveryNoteAttachments: [] },
} as unknown as ProofOfDeliveryUploadLink;

/**
 * Passing in `records` lets a test start with a draft already stored.
 */
function storeOf(records = new Map<string, StoredPodDraft>()): PodDraftStore {
  return {
    get: async (key) => records.get(key),
    set: async (key, draft) => void records.set(key, draft),
    remove: async (key) => void records.delete(key),
  };
}

/**
 * The key is the same for every keeper, so two of them on one store meet the same record. A
 * different `basis` stands for a stop that has changed in between.
 */
async function open(store: PodDraftStore | undefined, { basis = "one", expiresAt = Date.now() + 60_000 } = {}) {
  const seen: { draft?: PodUploadDraft; status?: PodDraftStatus } = {};
  const keeper = createPodDraftKeeper({
    ...{ store, basis, lines, expiresAt, fresh: freshPodUploadDraft(link) },
    key: async () => "stop",
    onChange: (state) => Object.assign(seen, state),
  });
  // The keeper learns its key while loading; an update before that would only report
  // "unavailable".
  await keeper.load();
  return { keeper, seen };
}

/**
 * The fixed `lastModified` makes it possible to check that the date is restored along with the
 * name.
 */
const file = (name: string) => new File([name], name, { type: "image/png", lastModified: 5 });

it("brings a begun proof back, without the signature when the stop has changed", async () => {
  const store = storeOf();
  const { keeper, seen } = await open(store);
  expect(seen).toMatchObject({ status: "idle", draft: { recipientName: "Ines Frings", cargoDescription: "Stühle" } });
  keeper.update({ photos: [file("a"), file("b")], signatureFile: file("s"), recipientName: "Lars" });
  keeper.update(({ lineReceipts }) => ({
    lineReceipts: lineReceipts.map((line) => ({ ...line, reservationText: "nass" })),
  }));
  // The elements are evaluated in order, so the status is read after the flush has waited for the
  // queued write.
  expect([await keeper.flush(), seen.status]).toEqual([true, "saved"]);

  const { seen: again } = await open(store);
  expect(again.draft?.photos.map(({ name, lastModified }) => [name, lastModified])).toEqual([
    ["a", 5],
    ["b", 5],
  ]);
  // The request id has to survive, so that the restored draft still counts as the same submission.
  expect(again.draft).toMatchObject({ recipientName: "Lars", requestId: seen.draft?.requestId });
  expect(again.draft?.lineReceipts[0]).toMatchObject({ reservationText: "nass", deliveredQuantityMilli: 4_000n });

  // With another basis the photos stay, while the signature is gone and the reservation "nass" is
  // back to empty.
  const { seen: changed, keeper: last } = await open(store, { basis: "two" });
  expect(changed.draft?.photos).toHaveLength(2);
  expect([changed.draft?.signatureFile, changed.draft?.lineReceipts[0]?.reservationText]).toEqual([undefined, ""]);
  await last.clear();
  // "idle" shows that the record was removed, since a stored draft would load as "saved".
  expect((await open(store)).seen.status).toBe("idle");
});

it("names a submission anew only when its content changes", async () => {
  const { keeper, seen } = await open(storeOf());
  const begun = seen.draft?.requestId;
  // Progress of uploads is not content, so the id stays; the new recipient name below does change
  // it.
  keeper.update({ uploadedFiles: { key: { uploadId: "u1", expiresAt: 1 } } });
  expect(seen.draft?.requestId).toBe(begun);
  keeper.update({ recipientName: "I" });
  expect(seen.draft?.requestId).not.toBe(begun);
});

/**
 * Only reading fails; writing and removing still work.
 */
const failing = (error: Error): PodDraftStore => ({ ...storeOf(), get: () => Promise.reject(error) });

// In each case the keeper has to offer a fresh draft without photos instead of failing to load.
it.each<[string, () => PodDraftStore | undefined, PodDraftStatus]>([
  ["files are gone", () => failing(new DashboardDraftFilesLostError()), "filesLost"],
  ["store cannot be read", () => failing(new Error("closed")), "unavailable"],
  ["link has run out", () => storeOf(new Map([["stop", { data: "{}", blobs: [], expiresAt: 1 }]])), "unavailable"],
  ["device keeps nothing", () => undefined, "idle"],
])("goes on when the %s", async (_name, store, status) => {
  const { keeper, seen } = await open(store());
  expect(seen).toMatchObject({ status, draft: { photos: [] } });
  // Only the case without a store goes further: it loads as "idle", but the first change can be
  // kept nowhere, so the status turns and `flush` answers false.
  if (status !== "idle") return;
  keeper.update({ recipientName: "I" });
  expect([seen.status, await keeper.flush()]).toEqual(["unavailable", false]);
});
