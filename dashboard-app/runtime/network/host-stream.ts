/*
 * Turns the frames of one host request into a standard Response. Opening yields a handle; its
 * headers frame resolves the Response, chunk frames feed the body, and an end or error frame
 * finishes it. The reader's pulls become credit for the host, which is how slow reading holds back
 * sending. Whichever way the request ends, one shared finish step unsubscribes and reports it
 * once.
 */
import { type HostStreamFrame, STREAM_CREDIT_BYTES, type StreamHandle } from "#sdk/bridge";
import { abortReason, throwIfAborted } from "./abort";

export const HOST_STREAM_PULL_BYTES = STREAM_CREDIT_BYTES;

/**
 * The Response constructor throws when one of these is given a body, even an empty stream.
 */
const STATUSES_WITHOUT_BODY = [204, 205, 304];

/** The host refused or broke off a request. */
export class HostStreamError extends Error {
  override readonly name = "HostStreamError";
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

type HostStreamOpener<Request> = { open(request: Request): Promise<StreamHandle<HostStreamFrame>> };

type HostStreamOptions = {
  signal?: AbortSignal;
  /** Runs once, as soon as the host is done with the request. */
  onFinished?: () => void;
};

/** Sends one request through the host. The answer's body comes in pieces, no faster than it is read. */
export async function openHostStream<Request>(
  host: HostStreamOpener<Request>,
  request: Request,
  { signal, onFinished }: HostStreamOptions = {},
): Promise<Response> {
  let handle: StreamHandle<HostStreamFrame>;
  try {
    throwIfAborted(signal);
    handle = await host.open(request);
    // The host's open gets no signal, so an abort in the meantime shows only here, when there is a
    // handle to cancel.
    if (signal?.aborted) {
      handle.cancel();
      throw abortReason(signal);
    }
  } catch (error) {
    // Covers failures before frames are read; from then on finish makes this call.
    onFinished?.();
    throw error;
  }
  return new Promise<Response>((resolve, reject) => readFrames(handle, { signal, onFinished, resolve, reject }));
}

type Reader = HostStreamOptions & { resolve(response: Response): void; reject(error: Error): void };

function readFrames(handle: StreamHandle<HostStreamFrame>, { signal, onFinished, resolve, reject }: Reader): void {
  let body: ReadableStreamDefaultController<Uint8Array>;
  let state: "opening" | "streaming" | "closed" = "opening";
  let isFinished = false;
  // The stream usually pulls before the headers have come. The wish is kept here until credit may
  // be granted.
  let isPullWaiting = false;
  let outstandingCredit = 0;
  let stopListening: (() => void) | undefined;

  const stream = new ReadableStream<Uint8Array>(
    {
      start(controller) {
        body = controller;
      },
      pull() {
        isPullWaiting = true;
        grantCredit();
      },
      cancel() {
        // The reader has already closed the stream, and closing its controller again would throw.
        state = "closed";
        handle.cancel();
        finish();
      },
    },
    new ByteLengthQueuingStrategy({ highWaterMark: HOST_STREAM_PULL_BYTES }),
  );

  // Grants one full portion, and only when the body is open, the reader wants more and the last
  // portion has arrived completely.
  function grantCredit(): void {
    if (state !== "streaming" || !isPullWaiting || outstandingCredit > 0) return;
    isPullWaiting = false;
    outstandingCredit = HOST_STREAM_PULL_BYTES;
    handle.credit(HOST_STREAM_PULL_BYTES);
  }

  function closeBody(): void {
    if (state !== "closed") body.close();
    state = "closed";
  }

  function fail(error: Error): void {
    // Before the headers this settles the caller's promise; afterwards it has no effect, and the
    // error reaches the caller through the body instead.
    reject(error);
    if (state !== "closed") body.error(error);
    state = "closed";
    finish();
  }

  function finish(): void {
    if (isFinished) return;
    isFinished = true;
    // Still undefined if a frame ends the request while onMessage is subscribing; the last line of
    // this function makes up for that.
    stopListening?.();
    signal?.removeEventListener("abort", abort);
    onFinished?.();
  }

  function abort(): void {
    handle.cancel();
    if (signal) fail(abortReason(signal));
  }

  let hasHeaders = false;
  function take(frame: HostStreamFrame): void {
    if (isFinished) return;
    if (frame.type === "headers") {
      if (hasHeaders) return;
      hasHeaders = true;
      const { status, statusText, headers } = frame;
      const hasBody = !STATUSES_WITHOUT_BODY.includes(status);
      if (!hasBody) closeBody();
      resolve(new Response(hasBody ? stream : null, { status, statusText, headers }));
      // The request is not finished yet: it stays under way until the host's end or error frame.
      if (!hasBody) return;
      state = "streaming";
      grantCredit();
    } else if (frame.type === "chunk") {
      if (state !== "streaming") return;
      // Counted before the enqueue, because that may call pull at once, and pull grants nothing
      // while credit is outstanding. The floor of 0 absorbs a chunk larger than the grant.
      outstandingCredit = Math.max(0, outstandingCredit - frame.data.byteLength);
      body.enqueue(frame.data);
    } else if (frame.type === "error") {
      fail(new HostStreamError(frame.code, frame.message));
    } else {
      if (!hasHeaders) resolve(new Response(null, { status: 204 }));
      closeBody();
      finish();
    }
  }

  // Nothing is awaited between the check after opening and this line, so no abort can slip through
  // between them.
  signal?.addEventListener("abort", abort);
  stopListening = handle.onMessage((frame) => {
    try {
      take(frame);
    } catch (error) {
      // An answer that no response can be made of.
      handle.cancel();
      fail(error as Error);
    }
  });
  if (isFinished) stopListening();
}
