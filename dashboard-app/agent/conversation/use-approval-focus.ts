/*
 * Moves the keyboard focus to the element of a waiting approval, and after it is settled back to
 * that element or to the composer. The returned callback files elements by approval id, and the
 * effect looks them up there, while the session keeps the id handled last.
 */
import { type RefObject, useCallback, useEffect, useRef } from "react";
import { pendingApprovalsOf } from "../approvals/approval-expiry";
import type { AgentSession } from "../sessions/agent-session";
import type { AgentMessage } from "../turns/agent-message";

type Options = {
  session: AgentSession;
  messages: readonly AgentMessage[];
  isResponding: boolean;
  list: RefObject<HTMLElement | null>;
  composer: RefObject<HTMLTextAreaElement | null>;
};

/**
 * Leads whoever works by keyboard to a change that waits for him, and on to what came of it. Whoever is writing is left
 * alone.
 */
export function useApprovalFocus({ session, messages, isResponding, list, composer }: Options) {
  const targets = useRef(new Map<string, HTMLElement>());
  const waiting = pendingApprovalsOf(messages.slice(-1))[0]?.id;

  useEffect(() => {
    // Nothing is recorded while an answer still runs, so the move is made up for once it ends. An
    // id already on the session does not take the focus twice, even after a remount.
    if (isResponding || waiting === session.focusedApprovalId) return;
    const { activeElement, body } = document;
    const before = session.focusedApprovalId;
    session.focusedApprovalId = waiting;
    const isIdle = activeElement === body || activeElement === list.current;
    if (waiting) {
      // Focus anywhere but in an empty composer counts as writing.
      const isWriting = activeElement !== composer.current || composer.current?.value !== "";
      if (isIdle || !isWriting) targets.current.get(waiting)?.focus();
    } else if (isIdle && before) {
      (targets.current.get(before) ?? composer.current)?.focus();
    }
  }, [session, waiting, isResponding, list, composer]);

  // React attaches refs before it runs effects, so a newly rendered approval is in the map when
  // the effect asks for it.
  return useCallback(
    (approvalId: string) => (element: HTMLElement | null) => {
      if (element) targets.current.set(approvalId, element);
      else targets.current.delete(approvalId);
    },
    [],
  );
}
