import { create, equals } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { useMemo, useState } from "react";
import { DISPLAY_TIME_ZONE, todayDateKey } from "#app/runtime";
import {
  type FleetInvoice,
  type FleetInvoiceDraft,
  FleetInvoiceDraftSchema,
  type FleetInvoiceIssueProblem,
  type FleetInvoiceLine,
  type FleetInvoiceSettings,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { computeInvoiceTotals, type InvoiceTotals } from "#sdk/invoicing";
import { newInvoiceDraft, newInvoiceLine } from "../rules/new-draft";
import { fleetInvoiceKeys } from "./fleet-invoice-queries";
import { useFleetInvoiceActions } from "./use-fleet-invoice-actions";
import { useInvalidateFleetInvoices } from "./use-fleet-invoices";

type EditorInput = {
  organizationId: string;
  /** The stored draft; none for a new invoice. */
  invoice: FleetInvoice | undefined;
  settings: FleetInvoiceSettings;
};

/** A line keeps its key, so that removing one leaves what is typed in the others. */
export type EditedLine = { key: number; line: FleetInvoiceLine };
export type EditorTask = "save" | "preview" | "issue";
export type InvoiceFindings = { issueProblems: FleetInvoiceIssueProblem[]; standardsRules: string[] };
export type InvoicePreview = InvoiceFindings & { file: Blob };

let lastKey = 0;
const withKey = (line: FleetInvoiceLine): EditedLine => {
  lastKey += 1;
  return { key: lastKey, line };
};

const sameDraft = (one: FleetInvoiceDraft, other: FleetInvoiceDraft) => equals(FleetInvoiceDraftSchema, one, other);

/** A draft while somebody writes it: what it says, what it adds up to, and what can be done with it. */
export function useInvoiceEditor({ organizationId, invoice, settings }: EditorInput) {
  const queryClient = useQueryClient();
  const invalidate = useInvalidateFleetInvoices(organizationId);
  const actions = useFleetInvoiceActions();
  const [stored, setStored] = useState(invoice);
  const [start] = useState(() => invoice?.draft ?? newInvoiceDraft(settings, todayDateKey(DISPLAY_TIME_ZONE)));
  const [saved, setSaved] = useState(start);
  const [fields, setFields] = useState(start);
  const [lines, setLines] = useState(() => start.lines.map(withKey));
  const [task, setTask] = useState<EditorTask | null>(null);
  const [error, setError] = useState<unknown>();
  const [findings, setFindings] = useState<InvoiceFindings | null>(null);

  const draft = useMemo(
    () => create(FleetInvoiceDraftSchema, { ...withoutType(fields), lines: lines.map(({ line }) => line) }),
    [fields, lines],
  );
  const isDirty = !sameDraft(draft, saved);
  const totals = useMemo(() => sumOf(draft), [draft]);

  function adopt(latest: FleetInvoice): void {
    const content = latest.draft ?? start;
    setStored(latest);
    setSaved(content);
    setFields(content);
    setLines(content.lines.map(withKey));
    setError(undefined);
  }

  // Somebody else has saved the draft, or our own answer was lost. Without a difference there is nothing to ask.
  const isOutdated = !task && invoice !== undefined && stored !== undefined && invoice.version > stored.version;
  if (isOutdated && (!isDirty || (invoice.draft && sameDraft(draft, invoice.draft)))) adopt(invoice);

  async function save(): Promise<FleetInvoice> {
    if (stored && !isDirty) return stored;
    const written = draft;
    const answer = await actions.save(written, stored);
    setStored(answer);
    setSaved(written);
    queryClient.setQueryData(fleetInvoiceKeys.detail(organizationId, answer.id), answer);
    return answer;
  }

  async function run<Result>(name: EditorTask, work: () => Promise<Result>): Promise<Result | undefined> {
    setTask(name);
    setError(undefined);
    try {
      return await work();
    } catch (failure) {
      setError(failure);
      return undefined;
    } finally {
      await invalidate();
      setTask(null);
    }
  }

  return {
    draft,
    lines,
    totals,
    stored,
    isDirty,
    task,
    error,
    findings,
    isConflict: isOutdated || (error instanceof ConnectError && error.code === Code.Aborted),
    change: (change: Partial<FleetInvoiceDraft>) => setFields((now) => ({ ...now, ...change })),
    changeLine: (key: number, change: Partial<FleetInvoiceLine>) =>
      setLines((now) => now.map((entry) => (entry.key === key ? { key, line: { ...entry.line, ...change } } : entry))),
    addLine: () => setLines((now) => [...now, withKey(newInvoiceLine(now.at(-1)?.line))]),
    removeLine: (key: number) => setLines((now) => now.filter((entry) => entry.key !== key)),
    reload: () => invoice && adopt(invoice),

    save: () => run("save", save),

    preview: () =>
      run("preview", async (): Promise<InvoicePreview> => {
        const { pdf, ...found } = await actions.preview(await save());
        setFindings(found);
        return { ...found, file: new Blob([new Uint8Array(pdf)], { type: "application/pdf" }) };
      }),

    issue: () =>
      run("issue", async () => {
        const issued = await actions.issue(await save());
        queryClient.setQueryData(fleetInvoiceKeys.detail(organizationId, issued.id), issued);
        return issued;
      }),
  };
}

export type InvoiceEditor = ReturnType<typeof useInvoiceEditor>;

const withoutType = ({ $typeName: _name, $unknown: _unknown, ...fields }: FleetInvoiceDraft) => fields;

type Sum = { totals: InvoiceTotals; failure?: never } | { totals?: never; failure: unknown };

function sumOf({ lines }: FleetInvoiceDraft): Sum {
  try {
    return { totals: computeInvoiceTotals(lines) };
  } catch (failure) {
    return { failure };
  }
}
