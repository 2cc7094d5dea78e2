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
];

/** A draft to be edited. Lines that are in `known` ones, as they are or at least with the same text, have their keys from there. */
export function editOf(draft: FleetInvoiceDraft, ...known: Lines[]): DraftEdit {
  const { lines, $typeName: _name, $unknown: _unknown, ...terms } = draft;
  const candidates = known.flatMap((entries) => Object.entries(entries));
  const keys = new Map<FleetInvoiceLine, string>();
  for (const isSame of isAlike) {
    for (const line of lines) {
      if (keys.has(line)) continue;
      const taken = new Set(keys.values());
      const match = candidates.find(([key, other]) => !taken.has(key) && isSame(line, other));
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
