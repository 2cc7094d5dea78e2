import { MessageChannel } from "node:worker_threads";
import type { MessagePortMain } from "electron";
import { vi } from "vitest";
import type { HostChannels } from "#shell/channels";

type OpenListener = (event: { ports: unknown[] }, payload: unknown) => void;

const OFTEN = { interval: 1, timeout: 4000 };

/** For tests: stands for a page that opens ports to the host. */
export function createTestPage() {
  let listener: OpenListener = () => {};
  const ipc = {
    on: (_channel: string, added: OpenListener) => {
      listener = added;
    },
    removeListener: () => {
      listener = () => {};
    },
  } as unknown as HostChannels;
  return {
    ipc,
    /** Sends a request and gives the page's end of its port. */
    open<Frame extends { type: string }>(request: unknown) {
      const [hostPort, pagePort] = openTestPorts();
      const frames: Frame[] = [];
      let isClosed = false;
      pagePort.on("message", ({ data }) => frames.push(data));
      pagePort.on("close", () => {
        isClosed = true;
      });
      listener({ ports: [hostPort] }, request);
      return {
        frames,
        post: (frame: unknown) => pagePort.postMessage(frame),
        close: () => pagePort.close(),
        /** Waits for so many frames. */
        hears: (count: number) =>
          vi.waitFor(() => {
            if (frames.length < count) throw new Error(`Only ${frames.length} frames: ${JSON.stringify(frames)}`);
            return frames;
          }, OFTEN),
        /** Everything that came until the host closed the port. */
        ends: () =>
          vi.waitFor(() => {
            if (!isClosed) throw new Error(`Still open: ${JSON.stringify(frames)}`);
            return frames;
          }, OFTEN),
      };
    },
  };
}

/** Two connected ports as the host knows them. */
export function openTestPorts(): [MessagePortMain, MessagePortMain] {
  const { port1, port2 } = new MessageChannel();
  const [one, two] = [port1, port2].map((port) => ({
    on(event: "message" | "close", listener: (event?: unknown) => void) {
      port.on(event, (data: unknown) => listener({ data, ports: [] }));
    },
    start: () => port.start(),
    postMessage: (message: unknown) => port.postMessage(message),
    close: () => port.close(),
  }));
  return [one, two] as unknown as [MessagePortMain, MessagePortMain];
}

/** Lets everything that is under way arrive. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 10; turn++) await new Promise((resolve) => setImmediate(resolve));
}
