import { HOST_STREAM_BUFFER_BYTES } from "#sdk/bridge";
import type { PortRequest } from "./port-request";

type ResponseBody = ReadableStream<Uint8Array>;

/** Sends a body to the page, never more at a time than the page has asked for, and closes the request at its end. */
export function pumpResponseStream(body: ResponseBody | null, request: PortRequest): void {
  if (request.isClosed) {
    body?.cancel().catch(() => {});
    return;
  }
  const end = () => {
    request.post({ type: "end" });
    request.close();
  };
  if (!body) {
    end();
    return;
  }

  const reader = body.getReader();
  let credit = 0;
  let pending: Uint8Array = new Uint8Array();
  let isPumping = false;

  async function pump(): Promise<void> {
    while (credit > 0 && !request.isClosed) {
      if (pending.length === 0) {
        const { done, value } = await reader.read();
        if (done) return end();
        if (value.length > HOST_STREAM_BUFFER_BYTES) throw new Error("Response chunk exceeds 1 MiB");
        pending = value;
        continue;
      }
      // A copy: a mere view would take its whole buffer along to the page.
      const data = pending.slice(0, credit);
      pending = pending.subarray(data.length);
      credit -= data.length;
      request.post({ type: "chunk", data });
    }
  }

  request.signal.addEventListener("abort", () => reader.cancel().catch(() => {}));
  request.onControl = (frame) => {
    if (frame?.type !== "credit") {
      request.close();
      return;
    }
    credit = Math.min(HOST_STREAM_BUFFER_BYTES, credit + frame.bytes);
    if (isPumping) return;
    isPumping = true;
    pump()
      .catch(() => request.fail("stream_failed", "The response stream ended unexpectedly"))
      .finally(() => {
        isPumping = false;
      });
  };
}
