/*
 * Uploads the files of one proof and then submits their ids together with the recorded details.
 * Files go strictly one after the other: each gets a key, is skipped if an earlier upload is still
 * valid, and is otherwise prepared, announced and transferred. Finished uploads are reported to
 * the caller, who keeps them and passes them in again to resume. The target decides between the
 * driver's calls and the link's calls, unless an adapter replaces both. Nothing is submitted until
 * every file has an id.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import {
  assertFileTransferReady,
  createServiceTransport,
  DashboardFileTransferError,
  type FileUpload,
  orderTransport,
  platformNow,
  uploadToPresignedUrl,
} from "#app/runtime";
import {
  type ConsignmentDeliveredLine,
  OrderService,
  type PackageProofEntry,
  ProofOfDeliveryArtifactKind,
  type ProofOfDeliveryCheckpointKind,
  ProofOfDeliverySource,
  type SubmitProofOfDeliveryCheckpointWithInviteRequestSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { prepareProofFile, proofArtifactKindOf, proofFileKey } from "./prepare-proof-file";

/** An earlier upload counts while its place in the storage stays valid for longer than this. */
const REUSE_MARGIN_MS = 60_000;
const UPLOAD_ATTEMPTS = 3;
const FIRST_WAIT_MS = 500;
/**
 * Used for a prepared file whose type is empty, so that announcement and transfer still name the
 * same type.
 */
const UNKNOWN_TYPE = "application/octet-stream";

/** What has reached the storage already, by file. */
export type UploadedProofFiles = Record<string, UploadedProofFile>;
/**
 * The expiry is in milliseconds since the epoch, comparable with platformNow.
 */
export type UploadedProofFile = { uploadId: string; expiresAt: number };

export type ProofUploadProgress = { completed: number; total: number; phase: "preparing" | "uploading" | "saving" };

/** The stop of a signed-in driver. */
export type ProofOfDeliveryDriverTarget = {
  orderId: string;
  checkpoint: ProofOfDeliveryCheckpointKind;
  waypointIndex: number;
  waypointId: string;
};

export type ProofOfDeliverySubmission = {
  /** Of the link, for people without an account. */
  token?: string;
  /**
   * Takes precedence over the token when both are given.
   */
  driverTarget?: ProofOfDeliveryDriverTarget;
  files: readonly File[];
  signatureFiles?: readonly File[];
  /** Signed notes that belong to no attachment. */
  signedDeliveryNoteFiles?: readonly File[];
  signedDeliveryNotes?: readonly { file: File; sourceDocumentAttachmentId: string }[];
  /** At a pickup the sender's. */
  recipientName?: string;
  barcodeValue?: string;
  packageEvidence?: PackageProofEntry[];
  cargoDescription?: string;
  leftAtDoor?: boolean;
  ageVerificationVerified?: boolean;
  ageVerificationMinimumAge?: number;
  ageVerificationNote?: string;
  lineReceipts?: ConsignmentDeliveredLine[];
  /** The driver could not read the stop's consignment note, so that nobody signs it. */
  noteUnread?: boolean;
  /** Names this submission. It changes with the content, so that a repeat is no second proof. */
  requestId: string;
  /**
   * Only read here. New uploads are reported through onFileUploaded, and the caller has to add
   * them.
   */
  uploadedFiles?: UploadedProofFiles;
  onProgress?: (progress: ProofUploadProgress) => void;
  /**
   * Awaited before the next file starts, so an upload can be saved first. If it rejects, the
   * submission stops.
   */
  onFileUploaded?: (key: string, upload: UploadedProofFile) => Promise<void> | void;
};

type Announcement = {
  artifactKind: ProofOfDeliveryArtifactKind;
  fileName: string;
  contentType: string;
  sourceDocumentAttachmentId: string;
};
/**
 * Without an expiry the upload still counts for this submission, but not for a later one.
 */
type UploadPlace = { uploadId: string; uploadUrl: string; headers: Record<string, string>; expiresAt?: Timestamp };
/**
 * Leaves only the plain form of the request, without the message instance, so that it can be
 * spread into another request.
 */
type SubmitRequest = Exclude<
  MessageInitShape<typeof SubmitProofOfDeliveryCheckpointWithInviteRequestSchema>,
  { $typeName: string }
>;

/** How a proof travels, where it takes another way than to the order service. */
export type ProofUploadAdapter = {
  prepare(file: Announcement): Promise<UploadPlace>;
  submit(request: SubmitRequest): Promise<unknown>;
  /**
   * When absent, files go to the presigned URL in the usual way.
   */
  transfer?(upload: FileUpload): Promise<{ ok: boolean; status: number }>;
};

const members = createClient(OrderService, orderTransport);
const linkHolders = createClient(OrderService, createServiceTransport("order"));

/** Sends the files of a stop one after the other, then everything that was recorded there in one call. */
export async function uploadProofOfDelivery(
  submission: ProofOfDeliverySubmission,
  adapter?: ProofUploadAdapter,
): Promise<unknown> {
  // Checked before any file is touched, and only for the built-in ways.
  if (!adapter) assertFileTransferReady();
  const { onProgress, uploadedFiles = {} } = submission;
  const way = adapter ?? wayOf(submission);
  const items = filesOf(submission);
  // Follows the order of the items, reused uploads included; its length also serves as the count
  // of completed files.
  const uploadIds: string[] = [];
  const report = (phase: ProofUploadProgress["phase"]) =>
    onProgress?.({ completed: uploadIds.length, total: items.length, phase });

  for (const { file, kind, attachmentId } of items) {
    report("preparing");
    // The key comes from the original file, so a file that is already uploaded need not be
    // prepared again. Kind and attachment are part of the call, because the same file may serve in
    // two roles.
    const key = await proofFileKey(file, kind, attachmentId);
    const known = uploadedFiles[key];
    // The margin leaves time for the remaining files and the final call: an upload with 30 seconds
    // left is sent again, one with 120 seconds is reused.
    if (known && known.expiresAt > platformNow() + REUSE_MARGIN_MS) {
      uploadIds.push(known.uploadId);
      continue;
    }
    const prepared = await prepareProofFile(file);
    const contentType = prepared.type || UNKNOWN_TYPE;
    const announcement = {
      artifactKind: kind,
      fileName: prepared.name,
      contentType,
      sourceDocumentAttachmentId: attachmentId,
    };
    const place = await putFile(way, prepared, announcement, () => report("uploading"));
    uploadIds.push(place.uploadId);
    // An unknown expiry is recorded as now, which fails the margin check on the next run and
    // forces a new upload.
    const expiresAt = place.expiresAt ? timestampMs(place.expiresAt) : platformNow();
    await submission.onFileUploaded?.(key, { uploadId: place.uploadId, expiresAt });
  }
  report("saving");
  // Also reached without any files; the details are then submitted with an empty list of ids.
  return way.submit(submitRequest(submission, uploadIds));
}

function filesOf({
  files,
  signatureFiles = [],
  signedDeliveryNoteFiles = [],
  signedDeliveryNotes = [],
}: ProofOfDeliverySubmission) {
  const { SIGNATURE, SIGNED_DELIVERY_NOTE } = ProofOfDeliveryArtifactKind;
  return [
    ...files.map((file) => ({ file, kind: proofArtifactKindOf(file), attachmentId: "" })),
    ...signatureFiles.map((file) => ({ file, kind: SIGNATURE, attachmentId: "" })),
    ...signedDeliveryNoteFiles.map((file) => ({ file, kind: SIGNED_DELIVERY_NOTE, attachmentId: "" })),
    ...signedDeliveryNotes.map(({ file, sourceDocumentAttachmentId }) => ({
      file,
      kind: SIGNED_DELIVERY_NOTE,
      attachmentId: sourceDocumentAttachmentId,
    })),
  ];
}

/** Each attempt gets a place of its own, since the storage takes a file only once. */
async function putFile(
  { prepare, transfer = uploadToPresignedUrl }: ProofUploadAdapter,
  body: File,
  announcement: Announcement,
  onUpload: () => void,
): Promise<UploadPlace> {
  // Has no condition because it ends only by returning a place or by throwing. Errors from prepare
  // are not retried.
  for (let attempt = 1; ; attempt += 1) {
    const place = await prepare(announcement);
    const { uploadId, uploadUrl, headers } = place;
    if (!uploadId || !uploadUrl) throw new Error("Proof upload target is missing from the order service response");
    onUpload();
    // Three outcomes: undefined for success, a number for an answer that was not ok, and null when
    // the transfer rejected and no answer came.
    const status = await transfer({
      url: uploadUrl,
      body,
      headers: { "Content-Type": announcement.contentType, ...withoutContentType(headers) },
    }).then(
      (answer) => (answer.ok ? undefined : answer.status),
      () => null,
    );
    if (status === undefined) return place;
    // No answer, a timeout, throttling and server errors may pass. Other statuses, such as 403,
    // would only repeat and fail at once.
    const isPassing = status === null || status === 408 || status === 429 || status >= 500;
    if (!isPassing || attempt === UPLOAD_ATTEMPTS) {
      throw new DashboardFileTransferError("Failed to upload proof file", status);
    }
    // Waits 500 ms and then 1000 ms; the third failure throws without waiting.
    await new Promise((resolve) => setTimeout(resolve, FIRST_WAIT_MS * 2 ** (attempt - 1)));
  }
}

/** Header names know no case: the same one twice would be sent as a list. */
const withoutContentType = (headers: Record<string, string>) =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => name.toLowerCase() !== "content-type"));

/**
 * Drivers are identified by their stop, others by the token of the link. Only the driver's request
 * takes noteUnread, so it has no effect on the link's way.
 */
function wayOf({ token = "", driverTarget, noteUnread = false }: ProofOfDeliverySubmission): ProofUploadAdapter {
  if (driverTarget) {
    const source = ProofOfDeliverySource.DASHBOARD;
    return {
      prepare: (file) => members.prepareProofOfDeliveryUpload({ ...driverTarget, ...file }),
      // The target is spread after the request, so the stop cannot be overridden by it.
      submit: (request) => members.submitProofOfDeliveryCheckpoint({ ...request, ...driverTarget, source, noteUnread }),
    };
  }
  return {
    prepare: (file) => linkHolders.prepareProofOfDeliveryUploadWithInvite({ inviteToken: token, ...file }),
    submit: (request) => linkHolders.submitProofOfDeliveryCheckpointWithInvite({ ...request, inviteToken: token }),
  };
}

/**
 * Absent details become empty strings, false, zero or empty lists. The service therefore cannot
 * tell a detail that was left out from one that was left empty.
 */
const submitRequest = (submission: ProofOfDeliverySubmission, uploadIds: string[]): SubmitRequest => ({
  uploadIds,
  recipientName: submission.recipientName ?? "",
  barcodeValue: submission.barcodeValue ?? "",
  packageEvidence: submission.packageEvidence ?? [],
  cargoDescription: submission.cargoDescription ?? "",
  leftAtDoor: submission.leftAtDoor ?? false,
  ageVerificationVerified: submission.ageVerificationVerified ?? false,
  ageVerificationMinimumAge: submission.ageVerificationMinimumAge ?? 0,
  ageVerificationNote: submission.ageVerificationNote ?? "",
  lineReceipts: submission.lineReceipts ?? [],
  requestId: submission.requestId,
});
