import { useSyncExternalStore } from "react";

export type CaptureResult = "completed" | "cancelled" | "expired" | "camera_denied";

/** A check that the page shows. It ends once, and takes no notice of what comes later. */
export type OpenVerificationCapture = {
  url: string;
  finish: (result: CaptureResult) => void;
  fail: () => void;
};

const ABORTED = "Identity verification capture aborted";
const FAILED = "Identity verification capture failed";

const listeners = new Set<() => void>();
let open: OpenVerificationCapture | null = null;

function show(capture: OpenVerificationCapture | null): void {
  open = capture;
  for (const listener of listeners) listener();
}

/** Shows the vendor's page for a session over the current page. Another check that is still open ends as cancelled. */
export async function captureWithVerificationSdk(
  { url }: { url: string },
  signal: AbortSignal,
): Promise<CaptureResult> {
  if (signal.aborted) throw new Error(ABORTED);
  open?.finish("cancelled");
  return new Promise((resolve, reject) => {
    const end = (settle: () => void) => {
      if (open !== capture) return;
      signal.removeEventListener("abort", abort);
      show(null);
      settle();
    };
    const abort = () => end(() => reject(new Error(ABORTED)));
    const capture: OpenVerificationCapture = {
      url,
      finish: (result) => end(() => resolve(result)),
      fail: () => end(() => reject(new Error(FAILED))),
    };
    signal.addEventListener("abort", abort, { once: true });
    show(capture);
  });
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export const useOpenVerificationCapture = () => useSyncExternalStore(subscribe, () => open);

/** Whether the page shows a check just now. For pages that stand still meanwhile. @public */
export const useVerificationCaptureOpen = (): boolean => useOpenVerificationCapture() !== null;
