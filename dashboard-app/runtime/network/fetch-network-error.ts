import { abortReason } from "./abort";

/** A request failed below HTTP: no answer came, or it broke off. */
export class FetchNetworkError extends TypeError {
  override readonly name = "FetchNetworkError";
  constructor(cause: unknown) {
    super(cause instanceof Error ? cause.message : String(cause), { cause });
  }
}

/** What a failed request is to its caller: the reason of an abort, or a network error. */
export function toFetchNetworkError(error: unknown, signal: AbortSignal | null | undefined): Error {
  if (signal?.aborted) return abortReason(signal);
  return error instanceof FetchNetworkError ? error : new FetchNetworkError(error);
}

export function withFetchNetworkError(fetch: typeof globalThis.fetch): typeof globalThis.fetch {
  return async (input, init) => {
    try {
      return await fetch(input, init);
    } catch (error) {
      throw toFetchNetworkError(error, init?.signal ?? (input instanceof Request ? input.signal : undefined));
    }
  };
}
