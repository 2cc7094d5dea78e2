import type { DesktopBridge, NetworkRequest } from "#sdk/bridge";
import type { DashboardNetwork } from "../platform/dashboard-platform";
import { listenToPlatformClock } from "../time/platform-clock";
import { createHostQueue } from "./host-queue";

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
  const send = createHostQueue(host);
  return {
    async request({ signal, ...request }) {
      const epoch = await observeSessionEpoch();
      if ((request.expectedSessionEpoch ?? epoch) !== epoch) throw new Error("Desktop network session changed");
      return listenToPlatformClock(() =>
        send(
          { ...request, expectedSessionEpoch: epoch },
          { isWrite: isWrite(request), signal: AbortSignal.any([sessionSignal(), ...(signal ? [signal] : [])]) },
        ),
      );
    },
  };
}

function isWrite({ destination, method, path }: NetworkRequest): boolean {
  return destination === "connect" ? !readMethod.test(path) : method !== "GET";
}
