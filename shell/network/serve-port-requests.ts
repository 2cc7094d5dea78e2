/*
 * Listens on one IPC channel and gives each admitted request its own `PortRequest`. A message
 * passes the sender check, then `check`, then the limit, and only then reaches `run`; a failure on
 * the way is answered with one error frame and closes the port. The set of running requests is
 * shared by the listener, which counts it against the limit, and by `reset`, which fails what it
 * holds.
 */
import type { IpcMainEvent, MessagePortMain } from "electron";
import type { HostStreamFrame } from "#sdk/bridge";
import type { AssertSender, HostChannels } from "#shell/channels";
import { SessionScopeChangedError } from "#shell/session";
import { PortRequest } from "./port-request";

export const SESSION_CHANGED = ["session_changed", "The desktop session scope changed"] as const;

type Options<Checked> = {
  ipc: HostChannels;
  assertSender: AssertSender;
  channel: string;
  maxRequests: number;
  texts: { untrusted: string; invalid: string; tooMany: string };
  /** Throws when the request may not be sent. */
  check: (request: unknown) => Checked;
  /** Sends the request and answers on its port. */
  run: (checked: Checked, request: PortRequest) => void;
};

export type PortRequests = {
  /** Cuts all running requests, because the session changes. */
  reset(): void;
  /** Cuts them and takes no more. */
  dispose(): void;
};

/** Takes a page's requests on one channel, each with a port for its answer. */
export function servePortRequests<Checked>(options: Options<Checked>): PortRequests {
  const { ipc, assertSender, channel, maxRequests, texts, check, run } = options;
  const running = new Set<PortRequest>();

  const listen = (event: IpcMainEvent, payload: unknown) => {
    const [port] = event.ports;
    // Without a port there is nowhere to answer, and a message with several is dropped without a
    // reply.
    if (!port || event.ports.length > 1) return;
    try {
      assertSender(event);
    } catch {
      refuse(port, "untrusted_sender", texts.untrusted);
      return;
    }
    let checked: Checked;
    try {
      checked = check(payload);
    } catch (error) {
      if (error instanceof SessionScopeChangedError) refuse(port, ...SESSION_CHANGED);
      else refuse(port, "invalid_request", (error instanceof Error && error.message) || texts.invalid);
      return;
    }
    if (running.size >= maxRequests) {
      refuse(port, "request_limit", texts.tooMany);
      return;
    }
    // The callback refers to the constant being set here, so `PortRequest` must not call it while
    // it is constructed.
    const request = new PortRequest(port, () => running.delete(request));
    running.add(request);
    run(checked, request);
  };
  ipc.on(channel, listen);

  const reset = () => {
    // Runs over a copy, so a request that is added while the others fail is not cut along with
    // them.
    for (const request of [...running]) request.fail(...SESSION_CHANGED);
  };
  return {
    reset,
    dispose() {
      // The listener goes first, so that no request can join while the running ones are cut.
      ipc.removeListener(channel, listen);
      reset();
    },
  };
}

function refuse(port: MessagePortMain, code: string, message: string): void {
  port.postMessage({ type: "error", code, message } satisfies HostStreamFrame);
  port.close();
}
