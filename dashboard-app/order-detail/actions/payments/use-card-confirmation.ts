import { useCallback, useEffect, useRef, useState } from "react";
import { isCardEntryAvailable } from "#app/plans-payments/cards";
import { WordedError } from "#app/runtime";
import type { CardOutcome, PayableAction } from "./payment-loops";

/** Holds a payment open while its card is entered on the page. */
export function useCardConfirmation(unavailableText: string) {
  const [action, setAction] = useState<PayableAction>();
  const answer = useRef<((outcome: CardOutcome) => void) | undefined>(undefined);

  const settle = useCallback((outcome: CardOutcome) => {
    answer.current?.(outcome);
    answer.current = undefined;
    setAction(undefined);
  }, []);
  // Nobody can enter a card on a page that has gone.
  useEffect(() => () => answer.current?.("canceled"), []);

  const confirm = useCallback(
    (asked: PayableAction) => {
      if (!isCardEntryAvailable()) return Promise.reject(new WordedError(unavailableText));
      return new Promise<CardOutcome>((resolve) => {
        answer.current = resolve;
        setAction(asked);
      });
    },
    [unavailableText],
  );
  return { action, confirm, settle };
}
