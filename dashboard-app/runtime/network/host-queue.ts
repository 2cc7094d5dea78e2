import type { HostStreamFrame, StreamHandle } from "#sdk/bridge";
import { throwIfAborted } from "./abort";
import { HostStreamError, openHostStream } from "./host-stream";
import { createRequestQueue } from "./request-queue";

/** The host refuses further requests of one kind while so many are under way. */
const MAX_HOST_REQUESTS = 16;

const REFUSAL_WAIT_MS = 50;
const MAX_REFUSALS = 100;

type SendOptions = { isWrite: boolean; signal?: AbortSignal };

/** Sends requests to the host as fast as it takes them, so that none fails for being one too many. */
export function createHostQueue<Request>(host: { open(request: Request): Promise<StreamHandle<HostStreamFrame>> }) {
  const queue = createRequestQueue(MAX_HOST_REQUESTS);
  return async (request: Request, { isWrite, signal }: SendOptions): Promise<Response> => {
    for (let refusals = 0; ; refusals += 1) {
      const onFinished = await queue.enter({ isWrite, signal });
      try {
        return await openHostStream(host, request, { signal, onFinished });
      } catch (error) {
        // The host may notice a little later than the page that a request has ended. It has not sent this one.
        const isRefused = error instanceof HostStreamError && error.code === "request_limit";
        if (!isRefused || refusals === MAX_REFUSALS) throw error;
        await new Promise((resolve) => setTimeout(resolve, REFUSAL_WAIT_MS));
        throwIfAborted(signal);
      }
    }
  };
}
