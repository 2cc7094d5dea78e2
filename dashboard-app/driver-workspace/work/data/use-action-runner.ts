import { useRef, useState } from "react";
import { quoteErrorKind } from "#app/order-creation";
import { tourErrorFromRpc } from "#app/tours";
import { useTranslations } from "#ui/environment";

const tourTexts = {
  stop_out_of_sequence: "tour.errors.outOfSequence",
  acknowledgement_required: "tour.errors.takeOverFirst",
  decision_pending: "tour.errors.decisionPending",
} as const;

const isTourText = (kind: string | undefined): kind is keyof typeof tourTexts =>
  kind !== undefined && Object.hasOwn(tourTexts, kind);

/**
 * Runs one change of an order at a time. The same change tried again keeps its request id until it has succeeded, so that it
 * is not done twice when only the answer was lost.
 */
export function useActionRunner(refresh: () => Promise<unknown>) {
  const t = useTranslations("fleetDriver.execution");
  const tExecution = useTranslations("orderExecution");
  const requestIds = useRef(new Map<string, string>());
  const isRunning = useRef(false);
  const [isBusy, setBusy] = useState(false);
  const [failure, setFailure] = useState("");

  const run = async (key: string, call: (requestId: string) => Promise<unknown>): Promise<boolean> => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    setFailure("");
    const requestId = requestIds.current.get(key) ?? crypto.randomUUID();
    requestIds.current.set(key, requestId);
    let hasSucceeded = true;
    try {
      await call(requestId);
    } catch (error) {
      // The first attempt has arrived after all.
      hasSucceeded = quoteErrorKind(error) === "idempotency_key_reused";
      const kind = tourErrorFromRpc(error)?.kind;
      if (!hasSucceeded) setFailure(isTourText(kind) ? t(tourTexts[kind]) : tExecution("actionError"));
    }
    if (hasSucceeded) requestIds.current.delete(key);
    await refresh().catch(() => {});
    isRunning.current = false;
    setBusy(false);
    return hasSucceeded;
  };
  return { run, isBusy, failure };
}
