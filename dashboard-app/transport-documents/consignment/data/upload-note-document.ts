import { clone } from "@bufbuild/protobuf";
import { sha256Hex, uploadPresignedDocument } from "#app/runtime";
import {
  type Consignment,
  ConsignmentAttachmentKind,
  ConsignmentContentsSchema,
} from "#sdk/gen/documents/v1/consignments_pb";
import type { ConsignmentClient } from "./consignment-clients";
import type { createConsignmentRequestIds } from "./request-ids";

const MAX_BYTES = 26_214_400;

export const isSuitableNoteDocument = ({ name, size }: Pick<File, "name" | "size">): boolean =>
  /\.pdf$/i.test(name) && size > 0 && size <= MAX_BYTES;

export type NoteDocument = { file: File; kind: ConsignmentAttachmentKind; amendmentReason: string };

type Upload = { client: ConsignmentClient; note: Consignment; send: ReturnType<typeof createConsignmentRequestIds> };

/** Adds a paper to a note. The same file again goes on where its first try ended. */
export async function uploadNoteDocument({ client, note, send }: Upload, document: NoteDocument): Promise<void> {
  const { file, kind, amendmentReason } = document;
  const revision = note.currentRevision;
  const sha256 = await sha256Hex(file);
  const consignmentId = note.id;
  const revisionId = revision?.id ?? "";
  const action = [consignmentId, revisionId, file.name, sha256, kind].join("/");

  const announced = { consignmentId, revisionId, fileName: file.name, byteSize: BigInt(file.size), sha256, kind };
  const { uploadId, uploadUrl, uploadHeaders } = await send(`prepare/${action}`, announced, (named) =>
    client.prepareConsignmentAttachment(named),
  );
  await uploadPresignedDocument({ uploadUrl, headers: uploadHeaders }, file);
  const { attachment } = await send(`complete/${action}`, { consignmentId, uploadId }, (named) =>
    client.completeConsignmentAttachment(named),
  );
  // The scan of a signed paper is no part of what was signed.
  if (kind !== ConsignmentAttachmentKind.ACCOMPANYING_DOCUMENT || !attachment?.file || !revision?.contents) return;

  const contents = clone(ConsignmentContentsSchema, revision.contents);
  contents.attachments.push(attachment.file);
  const { orderId, version: expectedVersion, mode } = note;
  const change = { consignmentId, orderId, expectedVersion, mode, contents, amendmentReason };
  await send(`save/${action}`, change, (named) => client.saveConsignment(named));
}
