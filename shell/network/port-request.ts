import type { MessagePortMain } from "electron";
import { HOST_STREAM_BUFFER_BYTES, type HostStreamFrame, isRecord, type StreamControlFrame } from "#sdk/bridge";

/** One request of a page, with the port that takes the answer. Once closed it sends nothing more. */
export class PortRequest {
  /** Hears what the page sends on the port. Before the answer has begun, a page can only give up. */
  onControl = (frame: StreamControlFrame | null) => {
    if (frame?.type !== "cancel") this.fail("invalid_stream_control", "Stream control was rejected before headers");
    this.close();
  };
  readonly #controller = new AbortController();
  readonly #port: MessagePortMain;
  readonly #onClose: (request: PortRequest) => void;

  constructor(port: MessagePortMain, onClose: (request: PortRequest) => void) {
    this.#port = port;
    this.#onClose = onClose;
    port.on("message", ({ data }) => this.onControl(parseStreamControl(data)));
    port.on("close", () => this.close());
    port.start();
  }

  /** Fires when the request closes, in whatever way. */
  get signal(): AbortSignal {
    return this.#controller.signal;
  }

  get isClosed(): boolean {
    return this.signal.aborted;
  }

  post(frame: HostStreamFrame): void {
    if (this.isClosed) return;
    try {
      this.#port.postMessage(frame);
    } catch {
      this.close();
    }
  }

  fail(code: string, message: string): void {
    this.post({ type: "error", code, message });
    this.close();
  }

  close(): void {
    if (this.isClosed) return;
    this.#controller.abort();
    this.#onClose(this);
    this.#port.close();
  }
}

function parseStreamControl(frame: unknown): StreamControlFrame | null {
  if (!isRecord(frame)) return null;
  const { type, bytes } = frame;
  if (type === "cancel") return { type };
  const isCredit = type === "credit" && Number.isSafeInteger(bytes) && Number(bytes) >= 1;
  return isCredit ? { type, bytes: Math.min(Number(bytes), HOST_STREAM_BUFFER_BYTES) } : null;
}
