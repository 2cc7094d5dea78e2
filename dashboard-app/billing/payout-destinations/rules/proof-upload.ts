import { Code, ConnectError } from "@connectrpc/connect";

const CONTENT_TYPES = ["application/pdf", "image/jpeg", "image/png"];
const MAX_BYTES = 26_214_400;

/** Whether the platform takes a file as a bank proof or a tax letter. */
export const isProofUploadAllowed = (contentType: string, sizeBytes: number): boolean =>
  CONTENT_TYPES.includes(contentType) && Number.isSafeInteger(sizeBytes) && sizeBytes >= 1 && sizeBytes <= MAX_BYTES;

/** Refuses what the platform takes neither as a bank proof nor as a tax letter. */
export function assertTaxEvidenceUpload(contentType: string, sizeBytes: number): void {
  if (isProofUploadAllowed(contentType, sizeBytes)) return;
  throw new ConnectError("Use a PDF, JPEG or PNG up to 25 MiB", Code.InvalidArgument);
}
