/*
 * Drives deliveries and presses against a small platform in memory and counts what arrives there.
 * The platform takes a fault from its queue at each send and throws either before or after storing
 * the note, which sets a change that never arrived apart from one whose answer was lost. The table
 * plays press after press on one delivery and compares outcomes, attempt ids and stored notes. The
 * tests after it cover held lists, kept and stored attempts, double clicks, moving lists and
 * `shows`. They share the double-click time, so a test that sets it must set it back.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { DashboardPlatform } from "../platform/dashboard-platform";
import { installDashboardPlatform } from "../platform/platform-registry";
import { invalidateSessionCaches } from "../session-state/session-clean-up";
import { createDelivery, type IfUnanswered, keptDelivery } from "./deliver";
import { storedAttempts } from "./open-attempts";
import { createPress } from "./press";
import { shows } from "./shows";

// Presses compare times from performance.now(), so the tests move the clock themselves instead of
// waiting.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Note = { id: string; text: string };
type Fault = { code: Code; hasArrived?: boolean; says?: string };

const fails = (code: Code): Fault => ({ code });
/**
 * Here the note is stored before the error is thrown; with `fails` it is not.
 */
const loses = (code = Code.Unavailable): Fault => ({ code, hasArrived: true });

/** A platform with one note, which does an attempt once; `faults` befall the calls that send another one, `outage` the readings. */
function platform(faults: (Fault | undefined)[], outage: Code[] = []) {
  const notes: Note[] = [{ id: "old", text: "Mirror broken" }];
  const done = new Map<string, Note>();
  const attempts: string[] = [];
  let readings = 0;
  return {
    notes,
    attempts,
    async send(text: string, attempt: string): Promise<Note> {
      // Noted before any fault, so a call that never arrives counts as well.
      attempts.push(attempt);
      const fault = faults.shift();
      if (fault && !fault.hasArrived) throw new ConnectError(fault.says ?? "", fault.code);
      // An attempt id seen before gives back its first note, so sending again under the same id
      // adds nothing. With one note there at the start, the first new one is `new-1`.
      const note = done.get(attempt) ?? { id: `new-${notes.length}`, text };
      if (!notes.includes(note)) notes.push(note);
      done.set(attempt, note);
      if (fault) throw new ConnectError("", fault.code);
      return note;
    },
    async list(): Promise<Note[]> {
      // The first reading comes before anything is sent.
      const code = readings++ > 0 && outage.shift();
      if (code) throw new ConnectError("", code);
      return [...notes];
    },
  };
}

type Case = {
  name: string;
  how: "again" | "record" | "newIn";
  faults: (Fault | undefined)[];
  outage?: Code[];
  /** What each press comes to. */
  presses: ("new-1" | "old" | Code)[];
  /** Which attempts have reached the platform. */
  sent: string;
  stored: number;
};

// `sent` tells whether an id was used again. After "what never arrived" the attempt stays open:
// the second press looks, finds nothing and sends "a" again, hence "aa". After "a refusal" the
// attempt is closed and the next press takes a new id, hence "ab". In the numbers, 14 is
// Unavailable and 10 is Aborted.
it.each<Case>([
  { name: "an answer", how: "newIn", faults: [], presses: ["new-1"], sent: "a", stored: 1 },
  { name: "a lost answer", how: "newIn", faults: [loses()], presses: ["new-1"], sent: "a", stored: 1 },
  { name: "what never arrived", how: "newIn", faults: [fails(14)], presses: [14, "new-1"], sent: "aa", stored: 1 },
  {
    name: "a line that stays down",
    how: "newIn",
    faults: [loses()],
    outage: [14, 14, 14],
    presses: [Code.Unavailable, "new-1"],
    sent: "a",
    stored: 1,
  },
  {
    name: "a platform that lets nobody look at first",
    how: "newIn",
    faults: [loses()],
    outage: [14, 14, 14, Code.Unauthenticated],
    presses: [Code.Unavailable, Code.Unauthenticated, "new-1"],
    sent: "a",
    stored: 1,
  },
  {
    name: "a machine between that doesn't know the list",
    how: "newIn",
    faults: [loses()],
    outage: [14, 14, 14, Code.Unimplemented],
    presses: [Code.Unavailable, Code.Unimplemented, "new-1"],
    sent: "a",
    stored: 1,
  },
  {
    name: "a list that is gone",
    how: "newIn",
    faults: [loses()],
    outage: [Code.NotFound, Code.NotFound],
    presses: [Code.Unavailable, "new-1"],
    sent: "aa",
    stored: 1,
  },
  {
    name: "a refusal that hides an arrival, as when the browser itself sends again",
    how: "newIn",
    faults: [loses(Code.AlreadyExists)],
    presses: ["new-1"],
    sent: "a",
    stored: 1,
  },
  {
    name: "a refusal",
    how: "newIn",
    faults: [fails(Code.InvalidArgument)],
    presses: [Code.InvalidArgument, "new-1"],
    sent: "ab",
    stored: 1,
  },
  {
    name: "lost answers",
    how: "again",
    faults: [loses(), loses()],
    presses: [14, 14, "new-1"],
    sent: "aaa",
    stored: 1,
  },
  {
    name: "a crowd at the door",
    how: "again",
    faults: [loses(), fails(Code.ResourceExhausted)],
    presses: [14, Code.ResourceExhausted, "new-1"],
    sent: "aaa",
    stored: 1,
  },
  {
    name: "a proxy's own page",
    how: "again",
    faults: [loses(), { code: Code.PermissionDenied, says: "HTTP 403" }],
    presses: [14, Code.PermissionDenied, "new-1"],
    sent: "aaa",
    stored: 1,
  },
  { name: "a conflict", how: "again", faults: [fails(10)], presses: [10, "new-1"], sent: "ab", stored: 1 },
  { name: "a record that shows it", how: "record", faults: [fails(14)], presses: ["old"], sent: "a", stored: 0 },
])("$how, after $name: $presses", async ({ how, faults, outage, presses, sent, stored }) => {
  const { notes, attempts, send, list } = platform(faults, outage);
  const isIt = (note: Note, text: string) => note.text === text;
  // Old and new notes have the same text, so `isIt` alone can't tell them apart. `newIn` leaves
  // out what was listed before the sending; `record` takes the first match, which is "old".
  const ifUnanswered: IfUnanswered<string, Note> =
    how === "newIn"
      ? { newIn: list, isIt }
      : how === "record"
        ? async (text) => (await list()).find((note) => isIt(note, text))
        : how;
  const names = ["a", "b"];
  // One delivery serves all presses of a case, since the open attempts live in its memory.
  const deliver = createDelivery(() => names.shift() ?? "");
  for (const outcome of presses) {
    // Both outcomes are handled before the timers run, so a rejection on the way is never left
    // without a handler.
    const settled = deliver("Mirror broken", { send, ifUnanswered }).then(
      ({ id }) => id,
      (error: ConnectError) => error.code,
    );
    await vi.runAllTimersAsync();
    expect(await settled).toBe(outcome);
  }
  // The note from the start is not counted.
  expect([attempts.join(""), notes.length - 1]).toEqual([sent, stored]);
});

it("reads nothing before a creation whose list the page holds", async () => {
  const { notes, send } = platform([loses()]);
  const newIn = vi.fn(async () => notes);
  const held = [...notes];
  const answer = createDelivery()("Mirror broken", {
    send,
    ifUnanswered: { newIn, isIt: ({ text }, sent) => text === sent, held: () => held },
  });
  expect(await answer).toMatchObject({ id: "new-1" });
  // The one reading is the look after the lost answer. Without `held` there would be another
  // before the sending.
  expect(newIn).toHaveBeenCalledOnce();
});

it("knows an attempt to pay again that began on a screen left since", async () => {
  const { notes, attempts, send } = platform([loses()]);
  const pay = () => keptDelivery("payment")("Invoice 7", { send, ifUnanswered: "again" });
  // Both screens get the delivery kept under the same name, and the second press joins the first
  // on its way: two rejections, but one call.
  const onTwoScreens = Promise.allSettled([pay(), pay()]);
  await vi.runAllTimersAsync();
  expect((await onTwoScreens).map(({ status }) => status)).toEqual(["rejected", "rejected"]);
  await pay();
  // The later press sends the open attempt again, so two calls share one id and leave one new
  // note.
  expect([attempts.length, new Set(attempts).size, notes.length - 1]).toEqual([2, 1, 1]);
  // Drops the kept delivery. The next press starts with no open attempt and pays anew, which makes
  // three notes with the old one.
  await invalidateSessionCaches();
  await pay();
  expect(notes).toHaveLength(3);
});

it("goes on with a payment after a declined card and a reload, and pays no second time", async () => {
  vi.useRealTimers();
  const stored = new Map<string, string>();
  const remove = installDashboardPlatform({
    surface: "desktop",
    auth: { getSessionIdentity: async () => ({ subject: "anna", organizationId: "north" }) },
    storage: {
      captureSessionEpoch: async () => 1,
      get: async (key: string) => stored.get(key) ?? null,
      set: async (key: string, value: string) => void stored.set(key, value),
      remove: async (key: string) => void stored.delete(key),
    },
  } as unknown as DashboardPlatform);
  const declined = Code.FailedPrecondition;
  const { notes, attempts, send } = platform([fails(declined), loses()]);
  // A new delivery each time stands for the reload: only the `stored` map carries the attempt
  // over.
  const payAfterReload = () =>
    createDelivery(undefined, storedAttempts("tip"))("5 €", {
      send,
      ifUnanswered: "again",
      // Without this a declined card would close the attempt, and the next press would pay under a
      // new id.
      goesOnAfter: (failure) => ConnectError.from(failure).code === declined,
    });
  await expect(payAfterReload()).rejects.toThrow();
  await expect(payAfterReload()).rejects.toThrow();
  await payAfterReload();
  // Declined, lost, answered: three calls under one id, one new note, and no stored attempt once
  // the answer is there.
  expect([attempts.length, new Set(attempts).size, notes.length - 1, stored.size]).toEqual([3, 1, 1, 0]);
  remove();
});

/**
 * vi.mock is moved above the imports, so the value its replacement reads is created with
 * vi.hoisted. Undefined means that no double click is going on.
 */
const clicks = vi.hoisted(() => ({ since: undefined as number | undefined }));
vi.mock(import("#ui/foundation"), async (load) => ({ ...(await load()), doubleClickSince: () => clicks.since }));

it("takes a double click as one change, also when it tries again what has failed", async () => {
  const press = createPress();
  const start = vi.fn().mockRejectedValueOnce("lost").mockResolvedValue("done");
  await expect(press("pay", start)).rejects.toBe("lost");
  vi.advanceTimersByTime(60_000);
  // The failed answer is a minute older than this double click, so the next press starts again.
  // The one after it finds an answer no older than the click and shares it, which leaves two
  // starts in all.
  clicks.since = performance.now();
  expect([await press("pay", start), await press("pay", start)]).toEqual(["done", "done"]);
  expect(start).toHaveBeenCalledTimes(2);
  clicks.since = undefined;
});

it("takes no second order that has just slid under the pointer", async () => {
  const press = createPress(({ order }: { order: string; step: string }) => order);
  const heldBack = vi.fn();
  const take = (order: string, step = "take") => press({ order, step }, async () => order + step, heldBack);
  // "load" on order 1 goes through at once, because the record is the same. Order 2 comes within
  // the second, so it is not started and gets the last answer, "1load".
  expect([await take("1"), await take("1", "load"), await take("2")]).toEqual(["1take", "1load", "1load"]);
  expect(heldBack).toHaveBeenCalledOnce();
  // The hold lasts less than 1,000 ms, so at exactly 1,000 order 2 is taken.
  vi.advanceTimersByTime(1_000);
  expect(await take("2")).toBe("2take");
});

it("takes the same change once while it is on its way, and others beside it", async () => {
  const press = createPress();
  const start = vi.fn(async () => "done");
  // The objects are separate, but keys are built from values: the two with 1n share one start, and
  // 2n gets its own.
  await Promise.all([{ id: 1n }, { id: 1n }, { id: 2n }].map((star) => press(star, start)));
  expect(start).toHaveBeenCalledTimes(2);
  // Once the first has ended, the same change counts as a new one.
  await press({ id: 1n }, start);
  expect(start).toHaveBeenCalledTimes(3);
});

// An empty note matches null, undefined asks for nothing, and the extra `since` of a tag is
// ignored. An empty list does not match one with a tag, as lengths must agree.
it.each([
  [{ title: "Mirror", note: "", day: new Date(1) }, true],
  [{ title: "Mirror", note: undefined, tags: [{ name: "left" }] }, true],
  [{ title: "Mirror", tags: [] }, false],
  [{ title: "Door" }, false],
])("tells whether a record shows %o", (sent, isShown) => {
  const record = { id: "1", title: "Mirror", note: null, day: new Date(1), tags: [{ name: "left", since: "2026" }] };
  expect(shows(record, sent)).toBe(isShown);
});
