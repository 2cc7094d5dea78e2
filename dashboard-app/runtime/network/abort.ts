/** Why a signal has fired, always as an error. */
export function abortReason(signal: AbortSignal): Error {
  const { reason } = signal;
  // A signal may be aborted with any value: abort("stop") ends up as an AbortError here, without
  // the text.
  return reason instanceof Error ? reason : new DOMException("The operation was aborted", "AbortError");
}

export function throwIfAborted(signal: AbortSignal | null | undefined): void {
  if (signal?.aborted) throw abortReason(signal);
}

export function whenAborted(signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    // A signal that has already fired sends no further event, so waiting for one would never end.
    if (signal.aborted) resolve();
    else signal.addEventListener("abort", () => resolve(), { once: true });
  });
}
