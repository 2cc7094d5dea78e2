import { uploadToPresignedUrl } from "#app/runtime";

export type PutAttachment = (upload: {
  body: File;
  headers: Record<string, string>;
  signal: AbortSignal;
  url: string;
}) => Promise<{ status: number }>;

const PRECONDITION_FAILED = 412;

/** Sends a file to where the platform wants it. */
export async function putChatAttachment(
  file: File,
  url: string,
  uploadHeaders: Record<string, string>,
  mimeType: string,
  signal: AbortSignal,
  put: PutAttachment = uploadToPresignedUrl,
): Promise<void> {
  const find = (name: string) =>
    Object.entries(uploadHeaders)
      .find(([header]) => header.toLowerCase() === name)?.[1]
      .trim();
  const headers = find("content-type") ? uploadHeaders : { ...uploadHeaders, "Content-Type": mimeType };
  const { status } = await put({ body: file, headers, signal, url });
  // The storage takes a file once: it has this one already.
  const isThere = status === PRECONDITION_FAILED && find("if-none-match") === "*";
  if ((status < 200 || status > 299) && !isThere) throw new Error(`Attachment upload failed (${status})`);
}
