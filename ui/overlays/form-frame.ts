import type { ComponentType } from "react";

export type LeaveQuestionProps = { open: boolean; onKeepEditing: () => void; onDiscard: () => void };
export type LeaveQuestion = ComponentType<LeaveQuestionProps>;

/** What a form says to the frame around it. */
export type FormState = {
  /** Something has been typed that is not stored. */
  isChanged: boolean;
  isSaving: boolean;
  /** Asks in the form's own words. */
  Question?: LeaveQuestion | undefined;
  /** Somebody has let the changes go. */
  isGivenUp?: boolean;
  /** The change that is on its way for it, or that has stored what was typed. */
  sending?: Sending | undefined;
};

type Sending = { at: number; isAnswered: boolean };

/** Where somebody goes: to another page, or to one where only these search parameters differ. */
export type Move = {
  isSamePage: boolean;
  /** The address only notes what the page shows now: overlays stay open over it. */
  isNote?: boolean;
  changedParams: readonly string[];
  /** Nobody has pressed anything for it: perhaps a form has been saved, and leads on. */
  leadsOn?: boolean;
  /** Hears that a form has to be saved first. */
  onWait?: () => void;
};

/** What its forms go with when it ends: a drawer, a dialog, a section of a page, the page itself. */
export type FormFrame = {
  forms: Set<FormState>;
  /** Those that are open in it. */
  frames: Set<FormFrame>;
  /** Asks for the forms that have no words of their own; inner frames take it over. */
  Question: LeaveQuestion | undefined;
  endsWith: (move: Move) => boolean;
  ask: (form: FormState) => Promise<boolean>;
  answer: (mayLeave: boolean) => void;
  close: () => void;
};

type FormInFrame = { form: FormState; frame: FormFrame };

let hear: () => void = () => {};
let nextWord = Promise.resolve();
function listenAgain(): void {
  nextWord = new Promise((resolve) => {
    hear = resolve;
  });
}
listenAgain();

const nextTask = () => new Promise((resolve) => setTimeout(resolve));

// What happens is counted, so that everything has its place before or after the rest.
let last = 0;
let typedAt = 0;
let latest: Sending = { at: 0, isAnswered: true };

/** What is typed from now on is not part of what has been sent. */
export function noteTyping(): void {
  typedAt = ++last;
}

/**
 * A change is sent. Returns what notes its answer: its form may lead on from then on, though it still says that it saves, or
 * that it has changes.
 */
export function noteSending(): () => Promise<void> {
  const sending = { at: ++last, isAnswered: false };
  latest = sending;
  return async () => {
    // However quick the answer is, the form has said first that it saves.
    await nextTask();
    sending.isAnswered = true;
  };
}

/** How a form stands now, after how it stood before. */
export function nextState(before: FormState | undefined, now: FormState): FormState {
  if (now.isSaving) {
    return { ...now, sending: before?.isSaving ? before.sending : latest.isAnswered ? undefined : latest };
  }
  return { ...now, sending: now.isChanged && before && isAnswered(before) ? before.sending : undefined };
}

const isAnswered = ({ sending }: FormState) => sending?.isAnswered ?? false;
const isStored = (form: FormState) => isAnswered(form) && typedAt < (form.sending?.at ?? 0);

/** Adds a form to its frame, or a frame to the one around it. Returns the function that takes it out again. */
export function enter<Entry>(entries: Set<Entry>, entry: Entry): () => void {
  const tell = () => {
    hear();
    listenAgain();
  };
  entries.add(entry);
  tell();
  return () => {
    entries.delete(entry);
    tell();
  };
}

/** The forms that end with a frame, or with a move to another address; the innermost come last. */
function endingForms(frame: FormFrame, move?: Move): FormInFrame[] {
  const ends = !move || frame.endsWith(move);
  const own = ends ? [...frame.forms].map((form) => ({ form, frame })) : [];
  return [...own, ...[...frame.frames].flatMap((inner) => endingForms(inner, ends ? undefined : move))];
}

const isSaving = ({ form }: FormInFrame) => form.isSaving;
const isChanged = ({ form }: FormInFrame) => form.isChanged && !form.isGivenUp;

/** Whether an overlay has to stay open for now: a form in it saves, or has changes that nobody has asked about. */
export function holdsBack(frame: FormFrame): "saving" | "changed" | undefined {
  const forms = endingForms(frame);
  if (forms.some(isSaving)) return "saving";
  return forms.some(isChanged) ? "changed" : undefined;
}

/** Waits until no form in a frame saves any more. */
export async function untilSaved(frame: FormFrame): Promise<void> {
  while (holdsBack(frame) === "saving") await nextWord;
}

/** Waits until everything has been saved, and asks once about what has not been. */
export async function mayLeave(frame: FormFrame, move?: Move): Promise<boolean> {
  const forms = () => endingForms(frame, move).filter(({ form }) => !(move?.leadsOn && isStored(form)));
  // Whoever leads on after a save is quicker than the page, which has yet to show that nothing is changed any more.
  if (move?.leadsOn && forms().length > 0) await nextTask();
  while (forms().some(({ form }) => form.isSaving && !(move?.leadsOn && isAnswered(form)))) {
    move?.onWait?.();
    await nextWord;
  }
  const asked = forms().filter(isChanged).at(-1);
  if (!asked) return true;

  let isOver = false;
  const answer = asked.frame.ask(asked.form).finally(() => {
    isOver = true;
  });
  const watch = async () => {
    while (!isOver && forms().some(isChanged)) await nextWord;
    // The form has gone by itself while the question stood there.
    if (!isOver) asked.frame.answer(true);
  };
  watch();
  if (!(await answer)) return false;
  giveUp(frame, move);
  return true;
}

/** Nobody will be asked about these changes any more. */
export function giveUp(frame: FormFrame, move?: Move): void {
  for (const { form } of endingForms(frame, move)) form.isGivenUp = true;
}

/** Closes the overlays whose changes were given up: nothing else would, where their page has stayed. */
export function closeGivenUp(frame: FormFrame): void {
  for (const inner of frame.frames) {
    if (endingForms(inner).some(({ form }) => form.isGivenUp)) inner.close();
    else closeGivenUp(inner);
  }
}
