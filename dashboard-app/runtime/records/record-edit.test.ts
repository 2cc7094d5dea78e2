/*
 * Runs `saveEdit` with a real delivery against small in-memory stores that can refuse an old
 * version, fail, or lose an answer. A table of edits checks what is stored after the first press,
 * what the form then shows, and that pressing again succeeds or reuses the request id. Two further
 * tests cover a new record saved just as it was offered, where no changed field can tell whether
 * it arrived. The last table checks the comparison of fields on which all of this rests.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { createDelivery } from "../changes/deliver";
import { changedFields, type RecordEdit, saveEdit } from "./record-edit";

type Place = {
  street: string;
  city: string;
  phone: string;
  emails: string[];
  hours: { from: string; to: string };
  position: { lat: number; lng: number };
};
type Stored = Place & { version: number };

const found: Stored = {
  street: "Gate 1",
  city: "Köln",
  phone: "1",
  emails: ["a", "b"],
  hours: { from: "8:00", to: "16:00" },
  position: { lat: 1, lng: 1 },
  version: 1,
};
/**
 * Leaves out the version, which the store counts up by itself, so that the form holds nothing but
 * fields of the place.
 */
const valuesOf = ({ version: _, ...place }: Stored): Place => place;
/**
 * `position` is a group of its own and so is replaced whole, whereas `hours`, which is in no
 * group, is merged field by field.
 */
const together = [["street", "city"], ["position"]] as const;

type Case = {
  name: string;
  typed: Partial<Place>;
  /** What a colleague has saved since the form was opened. */
  colleague?: Partial<Place>;
  hasVersion?: boolean;
  /** What goes wrong, before the platform does it or after. */
  fault?: { code: Code; after?: boolean };
  /**
   * Checked with `toMatchObject`, so a case names just the stored fields that matter to it.
   */
  stands: Partial<Place>;
  shows?: Partial<Place>;
  /**
   * "refused" means that `saveEdit` resolves with a `refusal`, a code that it rejects; left out,
   * the save went through.
   */
  ends?: "refused" | Code;
};

// In the merge of lists, `a` stays, `c` is added, `b` stays removed and the colleague's `d` is
// appended: a, c, d. The hours take 7:00 from the colleague and 18:00 from the form. In the half
// address, the typed street brings its old city Köln along, over the colleague's Bonn.
it.each<Case>([
  { name: "nobody else", typed: { phone: "2" }, stands: { phone: "2" } },
  {
    name: "a colleague at another field",
    typed: { phone: "2" },
    colleague: { street: "Gate 9", city: "Bonn" },
    stands: { street: "Gate 9", city: "Bonn" },
    shows: { street: "Gate 9", city: "Bonn", phone: "2" },
    ends: "refused",
  },
  {
    name: "a colleague at the same field",
    typed: { phone: "2" },
    colleague: { phone: "3" },
    stands: { phone: "3" },
    shows: { phone: "2" },
    ends: "refused",
  },
  {
    name: "half of an address, and a colleague at its other half",
    typed: { street: "Gate 2" },
    colleague: { city: "Bonn" },
    stands: { city: "Bonn" },
    shows: { street: "Gate 2", city: "Köln" },
    ends: "refused",
  },
  {
    name: "a colleague, and a record without version",
    typed: { phone: "2" },
    colleague: { city: "Bonn" },
    hasVersion: false,
    stands: { city: "Bonn", phone: "2" },
  },
  {
    name: "a colleague at the same list and the same object",
    typed: { emails: ["a", "c"], hours: { from: "8:00", to: "18:00" } },
    colleague: { emails: ["b", "a", "d"], hours: { from: "7:00", to: "16:00" } },
    hasVersion: false,
    stands: { emails: ["a", "c", "d"], hours: { from: "7:00", to: "18:00" } },
  },
  {
    name: "a colleague at an object that counts as one",
    typed: { position: { lat: 2, lng: 1 } },
    colleague: { position: { lat: 1, lng: 3 }, emails: [] },
    stands: { position: { lat: 1, lng: 3 }, emails: [] },
    shows: { position: { lat: 2, lng: 1 }, emails: [] },
    ends: "refused",
  },
  {
    name: "a lost answer",
    typed: { phone: "2" },
    fault: { code: Code.Unavailable, after: true },
    stands: { phone: "2" },
  },
  {
    name: "the next press after a lost answer",
    typed: { phone: "2" },
    colleague: { phone: "2" },
    stands: { phone: "2" },
  },
  {
    name: "a platform that is away",
    typed: { phone: "2" },
    fault: { code: Code.Unavailable },
    stands: { phone: "1" },
    ends: Code.Unavailable,
  },
  {
    name: "a value that is refused",
    typed: { phone: "?" },
    fault: { code: Code.InvalidArgument },
    stands: { phone: "1" },
    ends: Code.InvalidArgument,
  },
])("saves with $name", async ({ typed, colleague, hasVersion = true, fault, stands, shows = stands, ends }) => {
  // The edit still carries version 1, so a colleague's version 2 makes a versioned save abort.
  let stored = colleague ? { ...found, ...colleague, version: 2 } : found;
  let fails = fault;
  const deliver = createDelivery();
  const attempts: string[] = [];
  const store = {
    valuesOf,
    together,
    hasVersion,
    read: async () => stored,
    async save({ record, changes }: RecordEdit<Stored, Place> & { changes: Partial<Place> }, requestId: string) {
      // Noted before anything can throw, so failed attempts count too.
      attempts.push(requestId);
      const failure = fails && new ConnectError("", fails.code);
      if (failure && !fails?.after) throw failure;
      if (hasVersion && record.version !== stored.version) throw new ConnectError("", Code.Aborted);
      stored = { ...stored, ...changes, version: stored.version + 1 };
      // The change is already stored here: this is the lost answer, which `saveEdit` can find out
      // only by reading again.
      if (failure) throw failure;
      return stored;
    },
  };
  const edit = { record: found, values: { ...valuesOf(found), ...typed } };

  const end = await saveEdit(edit, store, deliver).catch((error: ConnectError) => error.code);
  expect(stored).toMatchObject(stands);
  // A number is the code of a rejection; otherwise `end` is an edit.
  if (typeof end === "number") {
    expect(end).toBe(ends);
    await saveEdit(edit, store, deliver).catch(() => {});
    // The fault is still set for the second press. An unavailable platform has not answered, so
    // the id stays; a refused value is an answer, so the next attempt gets a new one.
    expect(attempts[0] === attempts[1]).toBe(end === Code.Unavailable);
    return;
  }
  expect([end.values, end.refusal ? "refused" : undefined]).toEqual([expect.objectContaining(shows), ends]);
  // The next press counts.
  fails = undefined;
  // Presses with `end`, not `edit`: its record has the colleague's version, so the version check
  // now passes.
  expect(await saveEdit(end, store, deliver)).not.toHaveProperty("refusal");
  expect(stored).toMatchObject(shows);
});

// `valuesOf(null)` gives the same name as the form, so no field counts as changed. The record read
// back is accepted because there was none before and its values equal those sent.
it("finds a new record whose answer got lost, though it was saved as it was offered", async () => {
  let stored: { name: string } | null = null;
  const store = {
    valuesOf: (record: typeof stored) => record ?? { name: "North" },
    read: async () => stored,
    async save({ values }: { values: { name: string } }) {
      stored = values;
      throw new ConnectError("", Code.Unavailable);
    },
  };
  const saved = await saveEdit({ record: null, values: { name: "North" } }, store, createDelivery());
  expect(saved.record).toEqual({ name: "North" });
});

// Again nothing was changed, but South is not the North that was sent. So the refusal stays, and
// the form shows the colleague's values, with nothing to lay over them.
it("takes no colleague's new record for the one that was saved as it was offered", async () => {
  const theirs = { name: "South" };
  const refusal = new ConnectError("", Code.Aborted);
  const store = {
    valuesOf: (record: typeof theirs | null) => record ?? { name: "North" },
    read: async () => theirs,
    save: () => Promise.reject(refusal),
  };
  const saved = await saveEdit({ record: null, values: { name: "North" } }, store, createDelivery());
  expect(saved).toEqual({ record: theirs, values: theirs, refusal });
});

it.each([
  {
    name: "the same entries in another object",
    one: { a: [1n, { b: "" }] },
    other: { a: [1n, { b: "" }] },
    changed: [],
  },
  { name: "a field left out and one without value", one: {}, other: { a: undefined }, changed: [] },
  { name: "a shorter list", one: { a: [1, 2] }, other: { a: [1] }, changed: ["a"] },
  { name: "a field that is gone", one: { a: 1 }, other: {}, changed: ["a"] },
  { name: "another file", one: { a: new File([], "a") }, other: { a: new File([], "b") }, changed: ["a"] },
])("between $name it finds $changed", ({ one, other, changed }) => {
  // Compares keys because a field that is gone is reported with the value undefined, which
  // `toEqual` on the object itself would overlook.
  expect(Object.keys(changedFields<object>(one, other))).toEqual(changed);
});
