import { clone } from "@bufbuild/protobuf";
import { sha256Hex, uploadPresignedDocument } from "#app/runtime";
import {
  type Consignment,
  ConsignmentAttachmentKind,
  ConsignmentContentsSchema,
} from "#sdk/gen/documents/v1/consignments_pb";
import type { ConsignmentClient } from "./consignment-clients";
import { createConsignmentRequestIds } from "./request-ids";

const MAX_BYTES = 26_214_400;

export const isSuitableNoteDocument = ({ name, size }: Pick<File, "name" | "size">): boolean =>
  /\.pdf$/i.test(name) && size > 0 && size <= MAX_BYTES;

export type NoteDocument = { file: File; kind: ConsignmentAttachmentKind; amendmentReason: string };

type Upload = { client: ConsignmentClient; note: Consignment };

/** Adds papers to a note. The same file again, after a failure, goes on where its first try ended. */
export function createNoteDocumentUpload(
  newId: () => string = () => crypto.randomUUID(),
  uploadFile = uploadPresignedDocument,
) {
  const send = createConsignmentRequestIds(newId);
  // Both steps keep their ids until the note has the paper, so that the platform stores it only once.
  let begun = { action: "", prepareId: "", completeId: "" };

  return async function upload({ client, note }: Upload, document: NoteDocument): Promise<void> {
    const { file, kind, amendmentReason } = document;
    const revision = note.currentRevision;
    const sha256 = await sha256Hex(file);
    const consignmentId = note.id;
    const revisionId = revision?.id ?? "";
    const action = [consignmentId, revisionId, file.name, sha256, kind].join("/");
    if (begun.action !== action) begun = { action, prepareId: newId(), completeId: newId() };
    const { prepareId, completeId } = begun;

    const { uploadId, uploadUrl, uploadHeaders } = await client.prepareConsignmentAttachment({
      consignmentId,
      revisionId,
      fileName: file.name,
      byteSize: BigInt(file.size),
      sha256,
      kind,
      requestId: prepareId,
    });
    await uploadFile({ uploadUrl, headers: uploadHeaders }, file);
    const completed = { consignmentId, uploadId, requestId: completeId };
    const { attachment } = await client.completeConsignmentAttachment(completed);
    // The scan of a signed paper is no part of what was signed.
    if (kind === ConsignmentAttachmentKind.ACCOMPANYING_DOCUMENT && attachment?.file && revision?.contents) {
      const contents = clone(ConsignmentContentsSchema, revision.contents);
      contents.attachments.push(attachment.file);
      const { orderId, version: expectedVersion, mode } = note;
      const change = { consignmentId, orderId, expectedVersion, mode, contents, amendmentReason };
      await send("save", change, (named) => client.saveConsignment(named));
    }
    begun = { action: "", prepareId: "", completeId: "" };
  };
}
