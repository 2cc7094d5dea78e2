/*
 * Carries a page's uploads and downloads to storage and streams the answer back over a port.
 * `servePortRequests` hands each payload to `validateFileTransferRequest`, and `transfer` then
 * works only with the validated result. A headers frame goes out before any of the body, so a
 * failure while streaming reaches the page after the status. The size of a download is checked
 * twice, first as announced and then as counted by `limitBytes`.
 */
import { DESKTOP_IPC_CHANNELS, type FileTransferRequest } from "#sdk/bridge";
import type { AssertSender, HostChannels } from "#shell/channels";
import type { CredentialFetch } from "#shell/credentials";
import {
  filterResponseHeaders,
  type PortRequest,
  type PortRequests,
  pumpResponseStream,
  servePortRequests,
} from "#shell/network";
import { validateFileTransferRequest } from "./validate-transfer";

const MAX_TRANSFERS = 16;

export type FileTransferBridgeOptions = {
  ipc: HostChannels;
  assertSender: AssertSender;
  fetchImpl: CredentialFetch;
  /** Where the platform keeps files. */
  storageOrigins: ReadonlySet<string>;
  /** Admits a storage on this machine. */
  development: boolean;
};

/** Moves the main window's files to and from the platform's storage, without any credential but the signed address. */
export function createFileTransferBridge(options: FileTransferBridgeOptions): PortRequests {
  const { ipc, assertSender, fetchImpl, storageOrigins, development } = options;

  async function transfer(validated: FileTransferRequest, request: PortRequest): Promise<void> {
    const response = await fetchImpl(validated.url, { ...requestOptions(validated), signal: request.signal });
    const { status, statusText, headers, body, ok } = response;
    // For uploads and failed answers the page learns the status only: a 403 with an explaining
    // body becomes a headers frame with no headers, then the end.
    if (validated.kind === "upload" || !ok || !body) {
      request.post({ type: "headers", status, statusText, headers: {} });
      // The unread body is cancelled, and a failing cancel is swallowed because nothing awaits it.
      body?.cancel().catch(() => {});
      pumpResponseStream(null, request);
      return;
    }
    // A missing length counts as 0 and an unreadable one as NaN. Neither is greater than the
    // limit, so such answers go on to the counting in `limitBytes`.
    if (Number(headers.get("content-length")) > validated.maxBytes) {
      body.cancel().catch(() => {});
      request.fail("too_large", "The file is larger than allowed");
      return;
    }
    request.post({ type: "headers", status, statusText, headers: filterResponseHeaders(headers) });
    pumpResponseStream(body.pipeThrough(limitBytes(validated.maxBytes)), request);
  }

  return servePortRequests({
    ipc,
    assertSender,
    channel: DESKTOP_IPC_CHANNELS.filesOpen,
    maxRequests: MAX_TRANSFERS,
    texts: {
      untrusted: "The file transfer was rejected",
      invalid: "Invalid file transfer",
      tooMany: "Too many concurrent file transfers",
    },
    check: (payload) => validateFileTransferRequest(payload, storageOrigins, development),
    run(validated, request) {
      transfer(validated, request).catch(() => request.fail("network_failed", "The file transfer failed"));
    },
  });
}

function requestOptions(transfer: FileTransferRequest): RequestInit {
  // A redirect counts as a failure, because only the first address has passed the origin check.
  if (transfer.kind === "download") return { method: "GET", redirect: "error" };
  return { method: "PUT", body: transfer.body, headers: transfer.headers, redirect: "error" };
}

/** Fails a body that grows past its limit: a file that was cut off must not pass for a whole one. */
function limitBytes(maxBytes: number): TransformStream<Uint8Array, Uint8Array> {
  let received = 0;
  return new TransformStream({
    transform(chunk, controller) {
      // Counted before passing on, so the chunk that crosses the limit is withheld: with a limit
      // of 3, a single chunk of 4 bytes delivers nothing.
      received += chunk.byteLength;
      if (received > maxBytes) throw new Error("The file is larger than allowed");
      controller.enqueue(chunk);
    },
  });
}
