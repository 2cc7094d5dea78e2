/*
 * Creates, stores and restores what has been entered at a stop. Storing splits a draft into JSON
 * text and a flat list of blobs, with each file replaced by a reference to its position in that
 * list; restoring reverses this and throws when the draft is expired, malformed or lacks a blob.
 * The basis is a fingerprint of the order data, stored beside the draft and handed back on
 * restoring. Comparing it with the current one is left to the caller.
 */
import { fromJson, type JsonValue, toJson } from "@bufbuild/protobuf";
import { z } from "zod";
import { platformNow } from "#app/runtime";
import {
  type ConsignmentDeliveredLine,
  ConsignmentDeliveredLineSchema,
  type PackageProofEntry,
  PackageProofEntrySchema,
} from "#sdk/gen/orders/v1/order_pb";
import { initialDeliveredLines } from "../rules/delivered-lines";
import { normalizePackageProofEntries } from "../rules/package-proof";
import type { StoredPodDraft } from "./pod-draft-store";
import type { ProofOfDeliveryUploadLink } from "./upload-links";
import type { UploadedProofFiles } from "./upload-proof";

/** Everything that has been entered at a stop and not been handed in yet. */
export type PodUploadDraft = {
  recipientName: string;
  cargoDescription: string;
  barcodeValue: string;
  packageEvidence: PackageProofEntry[];
  leftAtDoor: boolean;
  ageVerified: boolean;
  ageVerificationNote: string;
  lineReceipts: ConsignmentDeliveredLine[];
  photos: File[];
  otherFiles: File[];
  /**
   * Undefined is allowed explicitly, since restoring writes the key even when nobody has signed.
   */
  signatureFile?: File | undefined;
  signedDeliveryNoteFiles: File[];
  /** Signed pages by the delivery note that they belong to. */
  linkedSignedDeliveryNoteFiles: Record<string, File[]>;
  /**
   * Stored and restored with the draft, so that handing in again after a reload repeats the same
   * submission and does not start a second one.
   */
  requestId: string;
  /**
   * Also survives a reload, which lets files that have already been uploaded be skipped.
   */
  uploadedFiles: UploadedProofFiles;
};

/**
 * An empty contact name falls back to the recipient of the link, while a missing order context
 * simply leaves the order fields empty.
 */
export function freshPodUploadDraft({ recipientName, orderContext }: ProofOfDeliveryUploadLink): PodUploadDraft {
  const { targetWaypoint, shipment } = orderContext ?? {};
  return {
    recipientName: targetWaypoint?.contactName || recipientName,
    cargoDescription: shipment?.cargoDescription ?? "",
    barcodeValue: "",
    packageEvidence: [],
    leftAtDoor: false,
    ageVerified: false,
    ageVerificationNote: "",
    lineReceipts: initialDeliveredLines(shipment?.lines ?? []),
    photos: [],
    otherFiles: [],
    signedDeliveryNoteFiles: [],
    linkedSignedDeliveryNoteFiles: {},
    // biome-ignore lint/plugin: the draft is stored with the id of its proof
    requestId: crypto.randomUUID(),
    uploadedFiles: {},
  };
}

/** What a draft was made for. When it changes, what somebody signed no longer holds. */
export function podDraftBasis({ orderContext }: ProofOfDeliveryUploadLink): string {
  // Only the policy, the label count and each line's id, number and quantity count. A changed
  // description leaves the basis as it was, but a changed order of the lines alters it.
  const { proofOfDeliveryPolicy: policy, shipment } = orderContext ?? {};
  // Quantities are bigint, which JSON.stringify refuses, hence the conversion to a string.
  const lines = (shipment?.lines ?? []).map(({ lineId, lineNumber, orderedQuantityMilli }) => [
    lineId,
    lineNumber,
    String(orderedQuantityMilli),
  ]);
  return JSON.stringify({ policy, packages: shipment?.packageLabelCount ?? 0, lines });
}

/**
 * The index points into the blobs stored beside the JSON. The type is missing here because the
 * blob carries it.
 */
const fileReference = z.object({ index: z.int().min(0), name: z.string(), lastModified: z.number() });
type FileReference = z.infer<typeof fileReference>;

/**
 * Must match what serializePodUploadDraft writes: a field missing here is stripped on restoring,
 * and a version other than 1 is rejected. Protobuf entries are only checked to be JSON at this
 * point; fromJson checks their shape later.
 */
const storedDraft = z.object({
  version: z.literal(1),
  basis: z.string(),
  recipientName: z.string(),
  cargoDescription: z.string(),
  barcodeValue: z.string(),
  packageEvidence: z.array(z.json()),
  leftAtDoor: z.boolean(),
  ageVerified: z.boolean(),
  ageVerificationNote: z.string(),
  lineReceipts: z.array(z.json()),
  photos: z.array(fileReference),
  otherFiles: z.array(fileReference),
  signatureFile: z.optional(fileReference),
  signedDeliveryNoteFiles: z.array(fileReference),
  linkedSignedDeliveryNoteFiles: z.record(z.string(), z.array(fileReference)),
  requestId: z.string(),
  uploadedFiles: z.record(z.string(), z.object({ uploadId: z.string(), expiresAt: z.number() })),
});

const mapLists = <From, To>(lists: Record<string, From[]>, map: (entry: From) => To): Record<string, To[]> =>
  Object.fromEntries(Object.entries(lists).map(([id, entries]) => [id, entries.map(map)]));

export function serializePodUploadDraft(draft: PodUploadDraft, basis: string, expiresAt: number): StoredPodDraft {
  const blobs: Blob[] = [];
  // Adds the file to the blobs as a side effect. Push returns the new length, so the first file
  // gets index 0: with two photos and one other file, the signature gets index 3.
  const keep = (file: File): FileReference => {
    const { name, lastModified } = file;
    return { index: blobs.push(file) - 1, name, lastModified };
  };
  // The fields after the spread replace files and protobuf messages, which plain JSON would not
  // carry over. An absent signature stays undefined, and stringify then leaves its key out.
  const data = {
    ...draft,
    version: 1,
    basis,
    photos: draft.photos.map(keep),
    otherFiles: draft.otherFiles.map(keep),
    signatureFile: draft.signatureFile && keep(draft.signatureFile),
    signedDeliveryNoteFiles: draft.signedDeliveryNoteFiles.map(keep),
    linkedSignedDeliveryNoteFiles: mapLists(draft.linkedSignedDeliveryNoteFiles, keep),
    packageEvidence: draft.packageEvidence.map((entry) => toJson(PackageProofEntrySchema, entry)),
    lineReceipts: draft.lineReceipts.map((line) => toJson(ConsignmentDeliveredLineSchema, line)),
  };
  return { data: JSON.stringify(data), blobs, expiresAt };
}

export function restorePodUploadDraft({ data, blobs, expiresAt }: StoredPodDraft): {
  basis: string;
  draft: PodUploadDraft;
} {
  // A draft that expires at this very millisecond already counts as expired.
  if (expiresAt <= platformNow()) throw new Error("Draft expired");
  // The version has done its work once parsing succeeds, and the basis is returned apart from the
  // draft.
  const { version: _, basis, ...stored } = storedDraft.parse(JSON.parse(data));
  const take = ({ index, name, lastModified }: FileReference): File => {
    const blob = blobs[index];
    // One lost attachment fails the whole restore, so that nobody hands in a draft with a photo
    // silently gone.
    if (!blob) throw new Error("Draft attachment is missing");
    return new File([blob], name, { type: blob.type, lastModified });
  };
  // Package evidence is normalised again after reading, while the line receipts are taken as they
  // were stored.
  const draft = {
    ...stored,
    photos: stored.photos.map(take),
    otherFiles: stored.otherFiles.map(take),
    signatureFile: stored.signatureFile && take(stored.signatureFile),
    signedDeliveryNoteFiles: stored.signedDeliveryNoteFiles.map(take),
    linkedSignedDeliveryNoteFiles: mapLists(stored.linkedSignedDeliveryNoteFiles, take),
    packageEvidence: normalizePackageProofEntries(
      stored.packageEvidence.map((entry) => fromJson(PackageProofEntrySchema, entry as JsonValue)),
    ),
    lineReceipts: stored.lineReceipts.map((line) => fromJson(ConsignmentDeliveredLineSchema, line as JsonValue)),
  };
  return { basis, draft };
}
