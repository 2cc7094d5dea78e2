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
 * is not done twice when only the answer was lost. `place` is where the order stands: a failure belongs to it.
 */
export function useActionRunner<Refreshed>(refresh: () => Promise<Refreshed>, place: string) {
  const t = useTranslations("fleetDriver.execution");
  const tExecution = useTranslations("orderExecution");
  const requestIds = useRef(new Map<string, string>());
  const isRunning = useRef(false);
  const [isBusy, setBusy] = useState(false);
  const [failure, setFailure] = useState<{ key: string; text: string; place: string }>();

  /** `isDone` tells by what is read afterwards whether a call that failed has only lost its answer. */
  const run = async (
    key: string,
    call: (requestId: string) => Promise<unknown>,
    isDone: (refreshed: Refreshed) => boolean = () => false,
  ): Promise<boolean> => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    setFailure(undefined);
    const requestId = requestIds.current.get(key) ?? crypto.randomUUID();
    requestIds.current.set(key, requestId);
    let problem: string | undefined;
    try {
      await call(requestId);
    } catch (error) {
      const kind = tourErrorFromRpc(error)?.kind;
      const text = isTourText(kind) ? t(tourTexts[kind]) : tExecution("actionError");
      // The first attempt may have arrived after all.
      if (quoteErrorKind(error) !== "idempotency_key_reused") problem = text;
    }
    const refreshed = await refresh().catch(() => undefined);
    const hasSucceeded = problem === undefined || (refreshed !== undefined && isDone(refreshed));
    if (hasSucceeded) requestIds.current.delete(key);
    else setFailure({ key, text: problem ?? "", place });
    isRunning.current = false;
    setBusy(false);
    return hasSucceeded;
  };
  return { run, isBusy, failure };
}
