/*
 * Moves files to and from presigned storage addresses and computes their digests. The exported
 * helpers go through the registered platform's files; on the desktop these are the transfer object
 * made here, which sends through a host queue of its own. Downloads are limited in size and fail
 * with a typed error, while uploads report the storage's status and leave its meaning to the
 * caller.
 */
import type { DesktopBridge } from "#sdk/bridge";
import type { DashboardFiles, FileUpload } from "../platform/dashboard-platform";
import { getDashboardPlatform } from "../platform/platform-registry";
import { createHostQueue } from "./host-queue";

/**
 * 50 MiB, that is 50 × 1,048,576 bytes.
 */
export const PRESIGNED_DOWNLOAD_MAX_BYTES = 52_428_800;

const PRECONDITION_FAILED = 412;

export class DashboardFileTransferError extends Error {
  override readonly name = "DashboardFileTransferError";
  constructor(
    message: string,
    /** The storage's answer, where it gave one. */
    readonly status: number | null,
  ) {
    super(message);
  }
}

/** The files of a saved draft are gone, and with them its photos and signatures. */
export class DashboardDraftFilesLostError extends Error {
  override readonly name = "DashboardDraftFilesLostError";
  constructor(options?: ErrorOptions) {
    super("Stored draft files are no longer readable", options);
  }
}

/** Where the platform wants a file, as it answers before an upload. */
export type PreparedUpload = { uploadUrl: string; headers: Record<string, string> };

/**
 * Checks the size twice: the announced length spares reading a file that is too large, and the
 * blob's real size decides when the header is missing or wrong.
 */
export async function readDownloadBlob(response: Response, maxBytes: number): Promise<Blob> {
  // Returns the error for the caller to throw, after cancelling the body so that the unread answer
  // does not keep its request open.
  const refuse = async (message: string, status: number | null) => {
    await response.body?.cancel().catch(() => {});
    return new DashboardFileTransferError(message, status);
  };
  if (!response.ok) throw await refuse(`File download failed (${response.status})`, response.status);
  // A missing header counts as 0, and one that is no number becomes NaN; neither exceeds the
  // limit, so both go on to the check of the blob.
  if (Number(response.headers.get("content-length") ?? 0) > maxBytes) {
    throw await refuse("File is larger than allowed", null);
  }
  const blob = await response.blob();
  // By now the body has been read to its end, so there is nothing left to cancel.
  if (blob.size > maxBytes) throw new DashboardFileTransferError("File is larger than allowed", null);
  return blob;
}

/** Moves files between the page and the platform's storage through the host. */
export function createDesktopFileTransfer(host: DesktopBridge["files"]): DashboardFiles {
  const send = createHostQueue(host);
  return {
    async download({ url, maxBytes, signal }) {
      const response = await send({ kind: "download", maxBytes, url }, { isWrite: false, signal });
      return readDownloadBlob(response, maxBytes);
    },
    async upload({ url, body, headers, signal }) {
      // The whole file is read into memory before the request joins the queue.
      const upload = { kind: "upload", url, headers, body: await body.arrayBuffer() } as const;
      const response = await send(upload, { isWrite: true, signal });
      // Nobody reads this answer's body. Cancelling it ends the host request and so tells the
      // queue that it is finished.
      await response.body?.cancel().catch(() => {});
      return { status: response.status };
    },
  };
}

/** Throws where files cannot be moved, before anything is asked of the platform. */
export function assertFileTransferReady(): void {
  if (!getDashboardPlatform().capabilities.presignedFileTransfers) {
    throw new DashboardFileTransferError("Files cannot be transferred here", null);
  }
}

export function downloadPresignedFile(
  url: string,
  { maxBytes = PRESIGNED_DOWNLOAD_MAX_BYTES, signal }: { maxBytes?: number; signal?: AbortSignal } = {},
): Promise<Blob> {
  return getDashboardPlatform().files.download({ url, maxBytes, signal });
}

/**
 * A refusal by the storage does not throw here: a 412 comes back as ok false with status 412, and
 * the caller judges it.
 */
export async function uploadToPresignedUrl(upload: FileUpload): Promise<{ ok: boolean; status: number }> {
  const { status } = await getDashboardPlatform().files.upload(upload);
  return { ok: status >= 200 && status < 300, status };
}

export async function uploadPresignedDocument({ uploadUrl, headers }: PreparedUpload, file: Blob): Promise<void> {
  const { ok, status } = await uploadToPresignedUrl({ url: uploadUrl, headers, body: file });
  // The storage already holds this very file.
  if (!ok && status !== PRECONDITION_FAILED) throw new Error("Document upload failed");
}

export async function sha256Hex(file: Blob): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", await file.arrayBuffer());
  // Without the padding, byte 10 would become "a" instead of "0a", and the text would lose its
  // fixed length of 64.
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}
