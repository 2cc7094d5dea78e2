/*
 * Stores finished bytes and returns a download message whose size and hash are computed from those
 * same bytes, so they describe exactly what was written.
 */
import { createHash } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { type DocumentDownload, DocumentDownloadSchema } from "#sdk/gen/documents/v1/documents_pb";
import type { Backend } from "../backend";
import { notFound } from "../rpc/refusal";

/** Keeps a file that was just written, and says where it can be fetched. */
export function handOut(
  { storage }: Pick<Backend, "storage">,
  file: { fileName: string; contentType: string },
  bytes: Uint8Array,
): DocumentDownload {
  // What write returns is the key for the lookup; if storage has no download for it, the call ends
  // in not found.
  const download = storage.download(storage.write(file, bytes));
  if (!download) throw notFound("document");
  return create(DocumentDownloadSchema, {
    ...file,
    url: download.url,
    sha256: createHash("sha256").update(bytes).digest("hex"),
    byteSize: BigInt(bytes.length),
    expiresAt: timestampFromDate(download.expiresAt),
  });
}
