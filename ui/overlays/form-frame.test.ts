/*
 * Checks when leaving a page, a section or a dialog has to wait or ask because of the forms in it.
 * `openFrame` builds frames that nest and record their questions, the tests put form states into
 * them with `enter`, and then settle what `mayLeave` asks. Counters and wake-ups live in the
 * imported module, so the order of sending, typing and entering decides each outcome.
 */
import { expect, it, vi } from "vitest";
import {
  enter,
  type FormFrame,
  type FormState,
  holdsBack,
  type Move,
  mayLeave,
  nextState,
  noteSending,
  noteTyping,
} from "./form-frame";

const section: Move = { isSamePage: true, changedParams: ["section"] };
const otherPage: Move = { isSamePage: false, changedParams: [] };

/**
 * `ask` stays open until its resolver in `asked` is called. `answer` settles the latest question,
 * which is what `mayLeave` uses when the form goes by itself.
 */
function openFrame(outer: FormFrame | undefined, endsWith: FormFrame["endsWith"]) {
  const asked: ((mayGo: boolean) => void)[] = [];
  const frame: FormFrame = {
    forms: new Set(),
    frames: new Set(),
    Question: undefined,
    endsWith,
    ask: () => new Promise((resolve) => asked.push(resolve)),
    answer: (mayGo) => asked.at(-1)?.(mayGo),
    close: () => {},
  };
  if (outer) enter(outer.frames, frame);
  return { frame, asked };
}

/**
 * Tests enter copies of these two: `giveUp` writes `isGivenUp` on the entered object, and a shared
 * one would silence the question in later cases.
 */
const typed = { isChanged: true, isSaving: false };
const saving = { isChanged: true, isSaving: true };

type Case = {
  name: string;
  /** Where the form stands; the dialog is open in the section. */
  form: { in: "page" | "section" | "dialog"; state: FormState };
  move: Move;
  /** How the save ends that somebody waits for. */
  save?: "succeeds" | "fails";
  asks?: "page" | "section" | "dialog";
};

it.each<Case>([
  { name: "another page", form: { in: "page", state: typed }, move: otherPage, asks: "page" },
  { name: "another section", form: { in: "page", state: typed }, move: section },
  { name: "another section", form: { in: "section", state: typed }, move: section, asks: "section" },
  { name: "another page", form: { in: "dialog", state: typed }, move: otherPage, asks: "dialog" },
  {
    name: "another record on the same page",
    form: { in: "dialog", state: typed },
    move: { isSamePage: true, changedParams: ["order"] },
    asks: "dialog",
  },
  {
    name: "a note of what the page shows",
    form: { in: "dialog", state: typed },
    move: { ...section, isNote: true, changedParams: ["order"] },
  },
  { name: "another section", form: { in: "dialog", state: typed }, move: { ...section, isNote: true }, asks: "dialog" },
  { name: "another page", form: { in: "dialog", state: saving }, move: otherPage, save: "succeeds" },
  { name: "another page", form: { in: "dialog", state: saving }, move: otherPage, save: "fails", asks: "dialog" },
])("on the way to $name, a form in the $form.in asks in: $asks (save: $save)", async ({ form, move, save, asks }) => {
  const page = openFrame(undefined, ({ isSamePage }) => !isSamePage);
  const inPage = openFrame(page.frame, ({ changedParams }) => changedParams.includes("section"));
  // A frame that ends takes everything inside with it. For a note that changes `section`, the
  // dialog's own check says it stays, but the section around it ends, so the dialog's form is
  // asked about.
  const frames = { page, section: inPage, dialog: openFrame(inPage.frame, ({ isNote }) => !isNote) };
  const { frame } = frames[form.in];
  const end = enter(frame.forms, { ...form.state });
  expect(holdsBack(frame)).toBe(form.state.isSaving ? "saving" : "changed");

  const answer = mayLeave(page.frame, move);
  await Promise.resolve();
  // This and the next step both run before the waiting `mayLeave` wakes, so after a failed save it
  // finds the changed form and not an empty frame.
  if (save) end();
  if (save === "fails") enter(frame.forms, { ...typed });
  await new Promise((resolve) => setTimeout(resolve));
  expect(Object.entries(frames).flatMap(([name, { asked }]) => asked.map(() => name))).toEqual(asks ? [asks] : []);
  if (asks) frames[asks].asked[0]?.(false);
  expect(await answer).toBe(!asks);
  if (!asks) return;

  // Once they may go, nobody is asked about them again.
  const second = mayLeave(page.frame, move);
  // The refusal above gave nothing up, so the same form is asked about a second time; only this
  // yes marks it.
  frames[asks].asked[1]?.(true);
  expect(await second).toBe(true);
  expect([await mayLeave(page.frame, move), holdsBack(frame)]).toEqual([true, undefined]);
});

it("goes on when the form is saved while the question stands there", async () => {
  const page = openFrame(undefined, () => true);
  const end = enter(page.frame.forms, { ...typed });
  const answer = mayLeave(page.frame);
  end();
  expect(await answer).toBe(true);
});

it.each([
  { name: "its answer is there", asks: false },
  { name: "its save has failed", fails: true, asks: true },
  { name: "somebody has typed on", types: true, asks: true },
  { name: "another form has changes", other: typed, asks: true },
  { name: "somebody has pressed a link", leadsOn: false, asks: true },
])("a form leads on when $name: asks $asks", async ({ fails, types, other, leadsOn = true, asks }) => {
  const page = openFrame(undefined, () => true);
  // Has to come before `nextState`, which ties the saving form to the latest sending while that is
  // still unanswered.
  const noteAnswer = noteSending();
  const form = nextState(undefined, saving);
  const end = enter(page.frame.forms, form);
  if (other) enter(page.frame.forms, { ...other });
  // Counts after the sending: if that took number 7, this takes 8, and 8 < 7 fails, so the form
  // does not pass as stored.
  if (types) noteTyping();
  if (!fails) await noteAnswer();

  // It still says that it saves, and afterwards that it has changes.
  const answers = [mayLeave(page.frame, { ...otherPage, leadsOn })];
  await new Promise((resolve) => setTimeout(resolve));
  // Without a noted answer, or after a pressed link, the move still waits for the save here and
  // has not asked yet.
  expect(page.asked).toHaveLength(asks && leadsOn && !fails ? 1 : 0);
  end();
  // The changed state inherits an answered sending, which lets the second move pass without a
  // question unless somebody has typed since.
  enter(page.frame.forms, nextState(form, typed));
  answers.push(mayLeave(page.frame, { ...otherPage, leadsOn }));
  await new Promise((resolve) => setTimeout(resolve));
  expect(page.asked.length > 0).toBe(asks);
  for (const answer of page.asked) answer(true);
  expect(await Promise.all(answers)).toEqual([true, true]);
});

it("a form that leads on waits for another one that still saves", async () => {
  const page = openFrame(undefined, () => true);
  const [first, second] = [0, 1].map(() => {
    const noteAnswer = noteSending();
    return { noteAnswer, end: enter(page.frame.forms, nextState(undefined, saving)) };
  });
  await first?.noteAnswer();
  const left = vi.fn();
  const leaving = mayLeave(page.frame, { ...otherPage, leadsOn: true }).then(left);
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(left).not.toHaveBeenCalled();
  // Noting the answer wakes nobody; `end` does, and `mayLeave` then looks again.
  await second?.noteAnswer();
  second?.end();
  await leaving;
  expect(left).toHaveBeenCalledWith(true);
});
