import { type ReactNode, useEffect, useLayoutEffect } from "react";
import { SAVED_PROMISE } from "#sdk/bridge";
import { useTranslations } from "#ui/environment";
import {
  ConfirmDialog,
  closeGivenUp,
  giveUp,
  holdsBack,
  type LeaveQuestionProps,
  mayLeave,
  untilSaved,
  useFormFrame,
} from "#ui/overlays";
import { useNavigationHost } from "../navigation/navigation-host";
import { beforePageEnds } from "../platform/page-end";
import { registerSessionCache } from "../session-state/session-clean-up";
import { hasKeptChanges } from "./use-kept-changes";

let askBeforeSessionEnds = async (): Promise<boolean> => true;

/**
 * Whether somebody may sign out or go to another workspace: everything is saved by then, or he has said that it may go. Ask
 * before anything else is done.
 */
export const mayEndSession = (): Promise<boolean> => askBeforeSessionEnds();

/** Stands around every page: no form in it is left by another address, or with the session, without a question. */
export function PageFrame({ children }: { children: ReactNode }) {
  const { location, beforeLeaving } = useNavigationHost();
  const { frame, question, around } = useFormFrame({
    endsWith: ({ isSamePage }) => !isSamePage,
    Question: LeaveQuestion,
  });

  useLayoutEffect(() => beforeLeaving?.((move) => mayLeave(frame, move)), [frame, beforeLeaving]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each address is another one.
  useEffect(() => closeGivenUp(frame), [frame, location.href]);
  useEffect(() => {
    /** Browsers ask by themselves. In the desktop's window the host does so, once everything is saved. */
    const holdPage = (event: BeforeUnloadEvent) => {
      const held = holdsBack(frame);
      if (held || hasKeptChanges()) event.preventDefault();
      Object.assign(window, { [SAVED_PROMISE]: held === "saving" ? untilSaved(frame).then(() => true) : undefined });
    };
    return beforePageEnds(holdPage);
  }, [frame]);
  useEffect(() => {
    askBeforeSessionEnds = async () => {
      if (!(await mayLeave(frame))) return false;
      return !hasKeptChanges() || frame.ask({ isChanged: true, isSaving: false });
    };
    // Whoever has signed out or gone to another workspace cannot save any more.
    return registerSessionCache(() => giveUp(frame));
  }, [frame]);

  return (
    <>
      {around(children)}
      {question}
    </>
  );
}

type SectionFrameProps = {
  /** The search parameter that chooses the section, if one does. */
  param?: string;
  children: ReactNode;
};

/** Stands around a section of a page, or around a form among the fields of another one: it can be left by itself. */
export function SectionFrame({ param, children }: SectionFrameProps) {
  const { question, around } = useFormFrame({
    endsWith: ({ changedParams }) => param !== undefined && changedParams.includes(param),
  });
  return (
    <>
      {around(children)}
      {question}
    </>
  );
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
