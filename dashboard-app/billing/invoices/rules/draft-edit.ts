import { create, equals } from "@bufbuild/protobuf";
import { laidOver } from "#app/runtime/records";
import {
  type FleetInvoiceDraft,
  FleetInvoiceDraftSchema,
  type FleetInvoiceLine,
  FleetInvoiceLineSchema,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { newInvoiceLine } from "./new-draft";

type Lines = Record<string, FleetInvoiceLine>;

/** A draft in the editor. A line keeps its key, so that neither removing another one nor saving disturbs what is typed in it. */
export type DraftEdit = { terms: Omit<FleetInvoiceDraft, "lines" | "$typeName" | "$unknown">; lines: Lines };

let lastKey = 0;
const newLineKey = (): string => {
  lastKey += 1;
  return `line ${lastKey}`;
};

const isAlike = [
  (line: FleetInvoiceLine, other: FleetInvoiceLine) => equals(FleetInvoiceLineSchema, line, other),
  (line: FleetInvoiceLine, other: FleetInvoiceLine) => line.description === other.description,
  // Two new lines of one price are two: only a line that both began from can have been reworded.
  (line: FleetInvoiceLine, other: FleetInvoiceLine, isFound: boolean) =>
    isFound && equals(FleetInvoiceLineSchema, { ...line, description: other.description }, other),
];

/**
 * A draft to be edited. Lines that are in `found` or `typed`, as they are or at least with the same text, have their keys from there,
 * and so have those of `found` that were only reworded.
 */
export function editOf(draft: FleetInvoiceDraft, found: Lines = {}, typed: Lines = {}): DraftEdit {
  const { lines, $typeName: _name, $unknown: _unknown, ...terms } = draft;
  const candidates = [...Object.entries(found), ...Object.entries(typed)];
  const keys = new Map<FleetInvoiceLine, string>();
  for (const isSame of isAlike) {
    for (const line of lines) {
      if (keys.has(line)) continue;
      const taken = new Set(keys.values());
      const match = candidates.find(([key, other]) => !taken.has(key) && isSame(line, other, found[key] === other));
      if (match) keys.set(line, match[0]);
    }
  }
  return { terms, lines: Object.fromEntries(lines.map((line) => [keys.get(line) ?? newLineKey(), line])) };
}

export const draftOf = ({ terms, lines }: DraftEdit): FleetInvoiceDraft =>
  create(FleetInvoiceDraftSchema, { ...terms, lines: Object.values(lines) });

export const withNewLine = (lines: Lines): Lines => ({
  ...lines,
  [newLineKey()]: newInvoiceLine(Object.values(lines).at(-1)),
});

/** What somebody has typed, over the draft that a colleague has saved since. A customer is never put together from two. */
export function editOver(found: DraftEdit, typed: DraftEdit, now: DraftEdit): DraftEdit {
  const lines: Partial<Lines> = laidOver(found.lines, typed.lines, now.lines);
  return {
    terms: laidOver(found.terms, typed.terms, now.terms, [["customer"], ["servicePeriodStart", "servicePeriodEnd"]]),
    lines: Object.fromEntries(Object.entries(lines).filter((entry): entry is [string, FleetInvoiceLine] => !!entry[1])),
  };
}
