import { type ComponentType, type ReactNode, useLayoutEffect, useRef, useState } from "react";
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
  /** The move to another address that waits for an answer. */
  const move = useRef<{ isSamePage: boolean; decide: (mayLeave: boolean) => void } | null>(null);
  const mayClose = useRef(false);
  const latest = useRef({ host: useNavigationHost(), onClose });
  latest.current.onClose = onClose;

  function answer(mayLeave: boolean): void {
    const { current: asked } = move;
    move.current = null;
    setAsking(false);
    if (mayLeave && (!asked || asked.isSamePage)) {
      // Closing may itself lead to another address.
      mayClose.current = true;
      latest.current.onClose?.();
    }
    asked?.decide(mayLeave);
  }

  useLayoutEffect(() => {
    if (!isChanged) return;
    mayClose.current = false;
    const stop = latest.current.host.beforeLeaving?.((isSamePage) => {
      if (mayClose.current || (isSamePage && !latest.current.onClose)) return true;
      move.current?.decide(false);
      setAsking(true);
      return new Promise((decide) => {
        move.current = { isSamePage, decide };
      });
    });
    // Whoever has signed out or gone to another workspace cannot save any more.
    const stopWithSession = stop && registerSessionCache(stop);
    return () => {
      stop?.();
      stopWithSession?.();
      // Saved while the question stood there.
      setAsking(false);
      move.current?.decide(true);
      move.current = null;
    };
  }, [isChanged]);

  return {
    requestClose: () => (isChanged ? setAsking(true) : onClose?.()),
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
