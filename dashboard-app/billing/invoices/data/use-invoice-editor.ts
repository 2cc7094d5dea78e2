/*
 * Holds an invoice draft while it is edited and saves, previews or issues it. The state keeps
 * three things together: the stored invoice, the draft it was opened with, and what is typed, so
 * that unsaved changes can be told apart and laid over a newer version. Previewing and issuing
 * save first and work on the version that comes back. All three tasks go through `run`, which
 * keeps the running task and its error and invalidates the fleet's invoices at the end.
 */
import { equals } from "@bufbuild/protobuf";
import { useQueryClient } from "@tanstack/react-query";
import { useMemo, useRef, useState } from "react";
import { DISPLAY_TIME_ZONE, todayDateKey } from "#app/runtime";
import { unlessSilent, useChange } from "#app/runtime/changes";
import { isVersionConflict, readAnew } from "#app/runtime/records";
import {
  type FleetInvoice,
  type FleetInvoiceDraft,
  FleetInvoiceDraftSchema,
  type FleetInvoiceIssueProblem,
  type FleetInvoiceLine,
  type FleetInvoiceSettings,
  FleetInvoiceState,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { computeInvoiceTotals, type InvoiceTotals } from "#sdk/invoicing";
import { type DraftEdit, draftOf, editOf, editOver, withNewLine } from "../rules/draft-edit";
import { newInvoiceDraft } from "../rules/new-draft";
import { fleetInvoiceKeys } from "./fleet-invoice-queries";
import { fleetInvoiceActions } from "./use-fleet-invoice-actions";
import { useFleetInvoice, useInvalidateFleetInvoices } from "./use-fleet-invoices";

type EditorInput = {
  organizationId: string;
  /** The stored draft; none for a new invoice. */
  invoice: FleetInvoice | undefined;
  settings: FleetInvoiceSettings;
};

export type EditorTask = "save" | "preview" | "issue";
export type InvoiceFindings = { issueProblems: FleetInvoiceIssueProblem[]; standardsRules: string[] };
export type InvoicePreview = InvoiceFindings & { file: Blob };

/** `found` is what `stored` says, `typed` what stands in the editor. */
type Edit = { stored: FleetInvoice | undefined; found: DraftEdit; typed: DraftEdit };

/**
 * Compares the drafts that both edits stand for, not the objects, so typing something and taking
 * it back counts as unchanged.
 */
const isSame = (one: DraftEdit, other: DraftEdit) => equals(FleetInvoiceDraftSchema, draftOf(one), draftOf(other));

/** What is typed, over a newer state of the invoice. */
function onto(stored: FleetInvoice, { found, typed }: Edit): Edit {
  // The lines of the old edit go along, so that the new ones can be related to them. An invoice
  // without a draft leaves the base as it was.
  const now = stored.draft ? editOf(stored.draft, found.lines, typed.lines) : found;
  return { stored, found: now, typed: editOver(found, typed, now) };
}

/** A draft while somebody writes it: what it says, what it adds up to, and what can be done with it. */
export function useInvoiceEditor({ organizationId, invoice, settings }: EditorInput) {
  const queryClient = useQueryClient();
  const invalidate = useInvalidateFleetInvoices(organizationId);
  const saving = useChange(fleetInvoiceActions.save);
  const issuing = useChange(fleetInvoiceActions.issue);
  // Runs on the first render only; a later `invoice` prop does not replace what is typed. Both
  // sides start out as the same edit, so a new invoice with its prefilled values is not dirty.
  const [edit, setEdit] = useState((): Edit => {
    const found = editOf(invoice?.draft ?? newInvoiceDraft(settings, todayDateKey(DISPLAY_TIME_ZONE)));
    return { stored: invoice, found, typed: found };
  });
  const [task, setTask] = useState<EditorTask | null>(null);
  const [error, setError] = useState<unknown>();
  const [findings, setFindings] = useState<InvoiceFindings | null>(null);

  const { stored, typed } = edit;
  // A new invoice has no id, which keeps this query disabled until the first save.
  const query = useFleetInvoice(organizationId, stored?.id ?? "");
  const draft = useMemo(() => draftOf(typed), [typed]);
  const isDirty = !isSame(typed, edit.found);
  const totals = useMemo(() => sumOf(draft), [draft]);

  // The editor follows its invoice until somebody types. From then on a colleague's draft comes with the refusal.
  const now = query.data;
  // The state is set while rendering. This ends by itself, because afterwards `stored` has the
  // newer version and the condition fails. While a task runs nothing is taken over, as the task
  // does that with its own answer.
  if (!task && now?.draft && stored && now.version > stored.version) {
    // Typed changes stop the takeover unless the newer draft says exactly the same.
    if (!isDirty || equals(FleetInvoiceDraftSchema, draft, now.draft)) setEdit(onto(now, edit));
  }

  // Typing goes on while a draft is saved.
  const latest = useRef(edit);
  // Functions that wait read this instead of `edit`, which stays as it was in the render that made
  // them.
  latest.current = edit;
  // Writes the ref at once and not only with the next render, so that two changes in a row build
  // on each other and a save right after typing sends the last of them.
  const hold = (next: Edit) => {
    latest.current = next;
    setEdit(next);
  };
  const type = (change: (typed: DraftEdit) => DraftEdit) =>
    hold({ ...latest.current, typed: change(latest.current.typed) });

  async function save(): Promise<FleetInvoice> {
    // Keeps what is sent, because `latest` may move on while the answer is awaited.
    const sent = latest.current;
    // Without changes the stored invoice is the result, so a preview writes nothing. A new invoice
    // is saved even when untouched, since it needs an id.
    if (sent.stored && isSame(sent.typed, sent.found)) return sent.stored;
    // The empty id and version 0 stand for an invoice that does not exist yet.
    const { id: invoiceId = "", version: expectedVersion = 0n } = sent.stored ?? {};
    const answer = await saving.mutateAsync({ invoiceId, expectedVersion, draft: draftOf(sent.typed) });
    // What was sent becomes the base, so only what was typed during the save counts as a change
    // over the answer.
    hold(onto(answer, { ...latest.current, found: sent.typed }));
    // Puts the answer into the cache, so that readers of this invoice have the new version before
    // anything is fetched again.
    queryClient.setQueryData(fleetInvoiceKeys.detail(organizationId, answer.id), answer);
    return answer;
  }

  /** After a refusal, what was typed stands over a colleague's draft, and the next press saves both. */
  async function goOn(): Promise<void> {
    // If this read fails too, the edit stays as it is and the refusal is still shown.
    const newer = await readAnew(query).catch(() => null);
    // An invoice that is no longer a draft cannot take the changes, so nothing is laid over it.
    if (newer?.state === FleetInvoiceState.DRAFT) hold(onto(newer, latest.current));
  }

  // Runs one task and does not pass its failure on: the caller gets undefined and the screen finds
  // the reason in `error`.
  async function run<Result>(name: EditorTask, work: () => Promise<Result>): Promise<Result | undefined> {
    setTask(name);
    setError(undefined);
    let failure: unknown;
    try {
      return await work();
    } catch (thrown) {
      failure = thrown;
      // The newer version is taken over before the error shows, so by the time the user presses
      // again the save expects the right version.
      if (isVersionConflict(failure)) await goOn();
      setError(failure);
      return undefined;
    } finally {
      // The task counts as running until this has settled, and so the caller waits for it too.
      await unlessSilent(failure, invalidate());
      setTask(null);
    }
  }

  return {
    draft,
    lines: Object.entries(typed.lines).map(([key, line]) => ({ key, line })),
    totals,
    isDirty,
    task,
    error,
    findings,
    isConflict: isVersionConflict(error),
    change: (change: Partial<FleetInvoiceDraft>) =>
      type(({ terms, lines }) => ({ terms: { ...terms, ...change }, lines })),
    changeLine: (key: string, change: Partial<FleetInvoiceLine>) =>
      type(({ terms, lines }) => {
        // A line may have been removed in the meantime. Its change is then dropped instead of
        // bringing back half a line.
        const line = lines[key];
        return { terms, lines: line ? { ...lines, [key]: { ...line, ...change } } : lines };
      }),
    addLine: () => type(({ terms, lines }) => ({ terms, lines: withNewLine(lines) })),
    // Takes the line out by copying the others, as the state must not be changed in place.
    removeLine: (key: string) => type(({ terms, lines: { [key]: _, ...lines } }) => ({ terms, lines })),

    save: () => run("save", save),
    /** Whether somebody has typed on since what was saved last. */
    isTypedOn: () => !isSame(latest.current.typed, latest.current.found),

    preview: () =>
      run("preview", async (): Promise<InvoicePreview> => {
        // Saves first, so that the document shows what is typed. If the save fails, the preview is
        // not asked for and the earlier findings stay.
        const { pdf, ...found } = await fleetInvoiceActions.preview(await save());
        setFindings(found);
        return { ...found, file: new Blob([new Uint8Array(pdf)], { type: "application/pdf" }) };
      }),

    issue: () =>
      run("issue", async () => {
        // Uses the id and version that the save returned, so a change by somebody else after it
        // does not go out unnoticed under this version.
        const { id: invoiceId, version: expectedVersion } = await save();
        const issued = await issuing.mutateAsync({ invoiceId, expectedVersion });
        queryClient.setQueryData(fleetInvoiceKeys.detail(organizationId, issued.id), issued);
        return issued;
      }),
  };
}

export type InvoiceEditor = ReturnType<typeof useInvoiceEditor>;

/**
 * Exactly one side is set. Declaring the other as `never` lets a check of one field settle the
 * type of both.
 */
type Sum = { totals: InvoiceTotals; failure?: never } | { totals?: never; failure: unknown };

/**
 * Runs during rendering, where a thrown error would take the editor down, so lines that cannot be
 * computed give a failure as a value.
 */
function sumOf({ lines }: FleetInvoiceDraft): Sum {
  try {
    return { totals: computeInvoiceTotals(lines) };
  } catch (failure) {
    return { failure };
  }
}
