import { type ComponentType, type ReactNode, useCallback, useLayoutEffect, useRef, useState } from "react";
import { useTranslations } from "#ui/environment";
import { ConfirmDialog } from "#ui/overlays";
import { useNavigationHost } from "../navigation/navigation-host";
import { registerSessionCache } from "../session-state/session-clean-up";

export type LeaveQuestionProps = { open: boolean; onKeepEditing: () => void; onDiscard: () => void };

export type LeaveGuard = {
  /** Closes the form, once its changes may go. */
  requestClose: () => void;
  /** Belongs into the form's drawer or dialog, or anywhere on its page. */
  question: ReactNode;
};

/** What waits for an answer: the form's end, or a move to another address. */
type Departure = { leave: () => void; stay?: () => void };

/**
 * Asks once before typed changes go, whichever way somebody leaves: he closes the form, opens another page, or goes back. A
 * form that is a page of its own has no `onClose`.
 */
export function useLeaveGuard(
  isChanged: boolean,
  onClose?: () => void,
  Question: ComponentType<LeaveQuestionProps> = LeaveQuestion,
): LeaveGuard {
  const [isAsking, setAsking] = useState(false);
  const departure = useRef<Departure | null>(null);
  const mayClose = useRef(false);
  const latest = useRef({ host: useNavigationHost(), onClose });
  latest.current.onClose = onClose;

  const close = useCallback(() => {
    // Closing may itself lead to another address.
    mayClose.current = true;
    latest.current.onClose?.();
  }, []);
  const ask = useCallback((next: Departure) => {
    departure.current?.stay?.();
    departure.current = next;
    setAsking(true);
  }, []);
  const answer = useCallback((mayLeave: boolean) => {
    const { current: asked } = departure;
    departure.current = null;
    setAsking(false);
    if (mayLeave) asked?.leave();
    else asked?.stay?.();
  }, []);

  useLayoutEffect(() => {
    if (!isChanged) return;
    mayClose.current = false;
    const stop = latest.current.host.beforeLeaving?.((isSamePage) => {
      if (mayClose.current || (isSamePage && !latest.current.onClose)) return true;
      return new Promise((decide) => {
        const leave = () => {
          // Nothing else would close a form whose page stays.
          if (isSamePage) close();
          decide(true);
        };
        ask({ leave, stay: () => decide(false) });
      });
    });
    // Whoever has signed out or gone to another workspace cannot save any more.
    const stopWithSession = stop && registerSessionCache(stop);
    return () => {
      stop?.();
      stopWithSession?.();
      // Saved while the question stood there: on with it.
      answer(true);
    };
  }, [isChanged, ask, answer, close]);

  return {
    requestClose: () => (isChanged ? ask({ leave: close }) : onClose?.()),
    question: <Question open={isAsking} onKeepEditing={() => answer(false)} onDiscard={() => answer(true)} />,
  };
}

function LeaveQuestion({ open, onKeepEditing, onDiscard }: LeaveQuestionProps) {
  const t = useTranslations("recordForm");
  return (
    <ConfirmDialog
      open={open}
      title={t("leaveTitle")}
      description={t("leaveText")}
      cancelLabel={t("keepEditing")}
      confirmLabel={t("discard")}
      onConfirm={onDiscard}
      onClose={onKeepEditing}
    />
  );
}
