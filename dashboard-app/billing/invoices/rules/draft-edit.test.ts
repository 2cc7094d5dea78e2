/*
 * The cases replay a three-way merge: a draft that both sides began from, what one person typed,
 * and what a colleague has saved since. Each state becomes an edit through editOf, editOver lays
 * the typed one over the saved one, and draftOf turns the result back into a message to compare.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { FleetInvoiceDraftSchema } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { draftOf, editOf, editOver } from "./draft-edit";

type Texts = Record<string, string>;

/** A draft of lines with their quantities. */
const draftWith = (lines: Texts, customer: Texts = {}) =>
  create(FleetInvoiceDraftSchema, {
    customer,
    lines: Object.entries(lines).map(([description, quantity]) => ({ description, quantity })),
  });

type Case = { name: string; typed: Texts; colleague: Texts; stands: Texts };

it.each<Case>([
  {
    name: "another line",
    typed: { Trip: "2", Toll: "1" },
    colleague: { Trip: "1", Toll: "3" },
    stands: { Trip: "2", Toll: "3" },
  },
  {
    name: "a line before the typed one",
    typed: { Trip: "1", Toll: "4" },
    colleague: { Toll: "1" },
    stands: { Toll: "4" },
  },
  {
    name: "the typed line with another text",
    typed: { Trip: "2", Toll: "1" },
    colleague: { Tour: "1", Toll: "1" },
    stands: { Tour: "2", Toll: "1" },
  },
  {
    name: "new lines on both sides",
    typed: { Trip: "1", Toll: "1", Ferry: "1" },
    colleague: { Trip: "1", Toll: "1", Wait: "2" },
    stands: { Trip: "1", Toll: "1", Wait: "2", Ferry: "1" },
  },
  {
    name: "the same line, once more",
    typed: { Trip: "1", Toll: "1", Ferry: "1" },
    colleague: { Trip: "1", Toll: "1", Ferry: "1" },
    stands: { Trip: "1", Toll: "1", Ferry: "1" },
  },
])("keeps what was typed while a colleague has saved $name", ({ typed, colleague, stands }) => {
  // This edit comes first because its line keys tie the other two together. The saved draft is
  // also matched against the typed lines, so that a Ferry added on both sides shares one key and
  // stands once.
  const found = editOf(draftWith({ Trip: "1", Toll: "1" }));
  const mine = editOf(draftWith(typed), found.lines);
  const now = editOf(draftWith(colleague), found.lines, mine.lines);
  const { lines } = draftOf(editOver(found, mine, now));
  expect(Object.fromEntries(lines.map(({ description, quantity }) => [description, quantity]))).toEqual(stands);
  // Object.fromEntries merges lines of one description, so only the length shows a line that would
  // be billed twice.
  expect(lines).toHaveLength(Object.keys(stands).length);
});

it("bills no customer at another one's address", () => {
  const found = editOf(draftWith({}, { legalName: "A", email: "a" }));
  const mine = editOf(draftWith({}, { legalName: "B", email: "b" }));
  const now = editOf(draftWith({}, { legalName: "A", email: "new" }));
  // The colleague changed just the e-mail, yet "new" must not be combined with the typed name B:
  // the customer counts as one value.
  expect(draftOf(editOver(found, mine, now)).customer).toMatchObject({ legalName: "B", email: "b" });
});
