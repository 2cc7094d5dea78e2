import { clone } from "@bufbuild/protobuf";
import { sha256Hex, uploadPresignedDocument } from "#app/runtime";
import {
  type Consignment,
  type ConsignmentAttachment,
  ConsignmentAttachmentKind,
  ConsignmentContentsSchema,
} from "#sdk/gen/documents/v1/consignments_pb";
import type { ConsignmentClient } from "./consignment-clients";

const MAX_BYTES = 26_214_400;

export const isSuitableNoteDocument = ({ name, size }: Pick<File, "name" | "size">): boolean =>
  /\.pdf$/i.test(name) && size > 0 && size <= MAX_BYTES;

export type NoteDocument = { file: File; kind: ConsignmentAttachmentKind; amendmentReason: string };

/** Adds a paper to a note. The same attempt, after a failure, goes on where it ended. */
export async function uploadNoteDocument(
  client: ConsignmentClient,
  note: Consignment,
  { file, kind, amendmentReason }: NoteDocument,
  attempt: string,
  uploadFile = uploadPresignedDocument,
): Promise<void> {
  const { id: consignmentId, orderId, version: expectedVersion, mode, currentRevision: revision } = note;
  const { uploadId, uploadUrl, uploadHeaders } = await client.prepareConsignmentAttachment({
    consignmentId,
    revisionId: revision?.id ?? "",
    fileName: file.name,
    byteSize: BigInt(file.size),
    sha256: await sha256Hex(file),
    kind,
    requestId: `${attempt}-prepare`,
  });
  await uploadFile({ uploadUrl, headers: uploadHeaders }, file);
  const completed = { consignmentId, uploadId, requestId: `${attempt}-complete` };
  const { attachment } = await client.completeConsignmentAttachment(completed);
  // The scan of a signed paper is no part of what was signed.
  if (kind !== ConsignmentAttachmentKind.ACCOMPANYING_DOCUMENT || !attachment?.file || !revision?.contents) return;
  const contents = clone(ConsignmentContentsSchema, revision.contents);
  contents.attachments.push(attachment.file);
  const requestId = `${attempt}-save-${expectedVersion}`;
  await client.saveConsignment({ consignmentId, orderId, expectedVersion, mode, contents, amendmentReason, requestId });
}

/** The papers that go with a note as it is now, and the scans of signed ones. */
export function papersOf(
  { currentRevision }: Pick<Consignment, "currentRevision">,
  attachments: readonly ConsignmentAttachment[],
): ConsignmentAttachment[] {
  const current = new Set(currentRevision?.contents?.attachments.map(({ id }) => id));
  const { EXECUTED_PAPER_SCAN } = ConsignmentAttachmentKind;
  return attachments.filter(({ kind, file }) => kind === EXECUTED_PAPER_SCAN || current.has(file?.id ?? ""));
}
