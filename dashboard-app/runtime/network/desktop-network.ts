import type { DesktopBridge, NetworkRequest } from "#sdk/bridge";
import type { DashboardNetwork } from "../platform/dashboard-platform";
import { throwIfAborted } from "./abort";
import { HostStreamError, openHostStream } from "./host-stream";
import { createRequestQueue } from "./request-queue";

/** The host refuses further requests of a window while so many are under way. */
export const MAX_HOST_REQUESTS = 16;

const REFUSAL_WAIT_MS = 50;
const MAX_REFUSALS = 100;

const readMethod =
  /\/(?:Check|Compute|Estimate|Evaluate|Get|List|Lookup|Preview|Quote|Read|Recommend|Search|Stream)[A-Z]/;

type DesktopNetworkOptions = {
  host: DesktopBridge["network"];
  observeSessionEpoch: () => Promise<number>;
  /** Fires when the session ends: an answer that is still on its way would show the old one's records. */
  sessionSignal: () => AbortSignal;
};

/** Sends the pages' requests through the host, each bound to the session that it was made in. */
export function createDesktopNetwork({
  host,
  observeSessionEpoch,
  sessionSignal,
}: DesktopNetworkOptions): DashboardNetwork {
  const queue = createRequestQueue(MAX_HOST_REQUESTS);
  return {
    async request({ signal: ownSignal, ...request }) {
      const epoch = await observeSessionEpoch();
      if ((request.expectedSessionEpoch ?? epoch) !== epoch) throw new Error("Desktop network session changed");
      const signal = AbortSignal.any([sessionSignal(), ...(ownSignal ? [ownSignal] : [])]);
      const stamped = { ...request, expectedSessionEpoch: epoch };
      for (let refusals = 0; ; refusals += 1) {
        const onFinished = await queue.enter({ isWrite: isWrite(request), signal });
        try {
          return await openHostStream(host, stamped, { signal, onFinished });
        } catch (error) {
          // The host may notice a little later than the page that a request has ended. It has not sent this one.
          const isRefused = error instanceof HostStreamError && error.code === "request_limit";
          if (!isRefused || refusals === MAX_REFUSALS) throw error;
          await new Promise((resolve) => setTimeout(resolve, REFUSAL_WAIT_MS));
          throwIfAborted(signal);
        }
      }
    },
  };
}

function isWrite({ destination, method, path }: NetworkRequest): boolean {
  return destination === "connect" ? !readMethod.test(path) : method !== "GET";
}
