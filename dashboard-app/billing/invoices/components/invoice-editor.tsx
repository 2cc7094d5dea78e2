/*
 * Lets somebody write an invoice draft, then save, preview or issue it. The draft, its totals, the
 * running task and the last error live in `useInvoiceEditor`; the sections below read from that
 * one editor object and send their changes back through it. The form element is kept in a ref
 * because some input problems exist only in the DOM, and they are checked before a save, preview
 * or issue. Issuing goes through a confirmation first. While a task runs, the three footer buttons
 * and the drawer's close button are disabled.
 */
import { Eye, Plus } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useDashboardRouter } from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import { DocumentPreview, type PreviewedDocument } from "#app/transport-documents";
import {
  type FleetInvoice,
  FleetInvoiceDeliveryState,
  type FleetInvoiceSettings,
  type FleetInvoiceSetup,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { EInvoiceFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { DateField, Field, focusUnread } from "#ui/fields";
import { Badge, Button, Spinner } from "#ui/foundation";
import { ConfirmDialog, DrawerPanelHeader, nextFocusRef } from "#ui/overlays";
import { toast } from "#ui/toast";
import { type InvoiceEditor, useInvoiceEditor } from "../data/use-invoice-editor";
import { useInvoiceFormats } from "../data/use-invoice-formats";
import { issueProblemKey } from "../rules/issue-problems";
import { FleetInvoiceSetupPanel } from "./fleet-invoice-setup";
import { InvoiceCustomerFields } from "./invoice-customer-fields";
import { InvoiceCustomerPicker } from "./invoice-customer-picker";
import { InvoiceErrorAlert } from "./invoice-error-alert";
import { InvoiceInput } from "./invoice-input";
import { InvoiceLineRow, LINE_GRID } from "./invoice-line-row";
import { InvoiceRecipient, InvoiceSummary } from "./invoice-summary";

/**
 * Whether `invoice` is given separates an existing draft from a new one: it changes the title, and
 * after a first save it decides whether the page moves to the draft's own address.
 */
type FleetInvoiceEditorProps = {
  organizationId: string;
  /** The draft; none for a new invoice. */
  invoice: FleetInvoice | undefined;
  settings: FleetInvoiceSettings;
  setup: FleetInvoiceSetup | undefined;
};

/** A draft while somebody writes it, until it is issued. */
export function FleetInvoiceEditor({ organizationId, invoice, settings, setup }: FleetInvoiceEditorProps) {
  const t = useTranslations("fleetInvoices");
  const tCommon = useTranslations("common");
  const tForm = useTranslations("recordForm");
  const router = useDashboardRouter();
  // Gives the checks access to the live inputs. Text that could not be read as a value is marked
  // on the input itself, so looking at the draft alone would not reveal it.
  const form = useRef<HTMLFormElement>(null);
  const editor = useInvoiceEditor({ organizationId, invoice, settings });
  const [preview, setPreview] = useState<PreviewedDocument | null>(null);
  // Opens the confirmation. `ask` sets it to true when the whole form is valid, the inputs are
  // readable and totals exist, tested in that order. Required fields therefore hold back issuing
  // but neither saving nor previewing.
  const [isAsking, setAsking] = useState(false);
  // `task` names the running operation, or is null. The buttons compare it with their own name to
  // place the spinner, and are disabled for any value but null.
  const { draft, task } = editor;
  useUnsavedChanges(editor.isDirty, task !== null);

  // A draft may be unfinished, but a number that is none would be lost.
  const isReadable = () => {
    // Spread into an array because a NodeList has no `find`. Without a mounted form the list is
    // empty.
    const fields = [...(form.current?.querySelectorAll("input") ?? [])];
    // Looks at `customError` alone. An empty required field sets `valueMissing` instead, so it
    // passes here and an incomplete draft can still be saved.
    const unreadable = fields.find(({ validity }) => validity.customError);
    unreadable?.reportValidity();
    unreadable?.focus();
    // `focusUnread` runs when the first check has found nothing, so the focus set above is not
    // moved on to another field.
    return !unreadable && !focusUnread(form.current);
  };

  // Stops quietly when an input is unreadable or the editor returns nothing. A failure is shown
  // through `editor.error` in the footer, so no toast is needed for it.
  const save = async () => {
    const saved = isReadable() && (await editor.save());
    if (!saved) return;
    toast.success(t("editor.saved"));
    // Applies to a first save, when the draft has just received an id. `isTypedOn` is asked after
    // the save has come back, and if it says yes the page stays where it is.
    if (!invoice && !editor.isTypedOn()) await router.replace(`/fleet/invoices/${saved.id}`);
  };
  // Without totals, the reason stands in their place.
  const ask = () =>
    setAsking(form.current?.reportValidity() === true && isReadable() && editor.totals.totals !== undefined);
  const showPreview = async () => {
    // Unreadable inputs stop the preview just as they stop a save, but missing required fields do
    // not.
    const result = isReadable() && (await editor.preview());
    if (!result) return;
    const title = t("editor.draftTitle");
    // Hands over the file itself as a blob, so no download address is involved. The draft's title
    // also serves as the file name.
    setPreview({ title, subtitle: draft.customer?.legalName, fileName: `${title}.pdf`, sourceBlob: result.file });
  };
  const issue = async () => {
    // Closes the question before the request starts, so progress and any error are seen in the
    // footer and not behind the dialog.
    setAsking(false);
    const issued = await editor.issue();
    if (!issued) return;
    // Anything other than NOT_SENT counts as sent, so a delivery state added later would get the
    // "issued" message as well.
    const isSent = issued.deliveryState !== FleetInvoiceDeliveryState.NOT_SENT;
    toast.success(t(isSent ? "editor.issued" : "editor.issuedUnsent", { number: issued.documentNumber }));
    await router.replace(`/fleet/invoices/${issued.id}`);
  };

  // `noValidate` lets a submission through with required fields still empty, which saving a draft
  // depends on. It does not switch off `reportValidity`, which `ask` calls itself.
  return (
    <form
      ref={form}
      noValidate
      className="flex min-h-0 flex-1 flex-col"
      onSubmit={(event) => {
        // Enter in a field keeps the draft; nobody issues an invoice by accident.
        event.preventDefault();
        save();
      }}
    >
      <DrawerPanelHeader
        title={
          <span className="flex items-center gap-3">
            {invoice ? t("editor.draftTitle") : t("editor.newTitle")}
            <Badge variant="outline">{t("statuses.draft")}</Badge>
          </span>
        }
        closeLabel={tCommon("close")}
        closeDisabled={task !== null}
      />
      <div className="thin-scrollbar flex min-h-0 flex-1 flex-col overflow-y-auto md:flex-row md:overflow-hidden">
        <div className="thin-scrollbar flex min-w-0 flex-1 flex-col gap-6 p-6 md:overflow-y-auto">
          <FleetInvoiceSetupPanel organizationId={organizationId} settings={settings} setup={setup} />
          {editor.isConflict && (
            <p role="alert" className="rounded-lg bg-amber-bg p-3 text-amber-text text-sm">
              {tForm("changedMeanwhile")}
            </p>
          )}
          <CustomerSection organizationId={organizationId} editor={editor} />
          <InvoiceTerms editor={editor} />
          <InvoiceLines editor={editor} />
        </div>
        <aside className="thin-scrollbar flex shrink-0 flex-col gap-6 border-trovela-creme bg-trovela-surface p-6 max-md:border-t md:w-74 md:overflow-y-auto md:border-s">
          {editor.totals.totals ? (
            <InvoiceSummary draft={draft} totals={editor.totals.totals} />
          ) : (
            <InvoiceErrorAlert error={editor.totals.failure} />
          )}
          <InvoiceRecipient customer={draft.customer} />
          <Findings editor={editor} />
        </aside>
      </div>
      <footer data-page-foot="" className="flex flex-col gap-3 border-trovela-creme border-t px-6 py-4">
        {!editor.isConflict && <InvoiceErrorAlert error={editor.error} />}
        <div className="flex flex-wrap items-center gap-3">
          <Button size="sm" disabled={task !== null} onClick={ask}>
            <TaskSpinner isRunning={task === "issue"} />
            {t("editor.issue")}
          </Button>
          <Button variant="outline" size="sm" disabled={task !== null} onClick={showPreview}>
            {task === "preview" ? <TaskSpinner isRunning /> : <Eye aria-hidden="true" />}
            {t("editor.preview")}
          </Button>
          <Button type="submit" variant="secondary" size="sm" disabled={task !== null}>
            <TaskSpinner isRunning={task === "save"} />
            {t("editor.save")}
          </Button>
          <p className="ms-auto text-trovela-grey text-xs">{t("editor.final")}</p>
        </div>
      </footer>
      <ConfirmDialog
        open={isAsking}
        title={t("editor.issueTitle")}
        description={<IssueQuestion editor={editor} />}
        cancelLabel={t("cancel")}
        confirmLabel={t("editor.issue")}
        onConfirm={issue}
        onClose={() => setAsking(false)}
      />
      <DocumentPreview document={preview} onClose={() => setPreview(null)} />
    </form>
  );
}

/**
 * Gives `false` while nothing runs, which React renders as nothing.
 */
const TaskSpinner = ({ isRunning }: { isRunning: boolean }) => isRunning && <Spinner className="size-4" />;

type SectionProps = { editor: InvoiceEditor };

/** Who gets which sum; an invoice over nothing is named as such. */
function IssueQuestion({ editor: { draft, totals } }: SectionProps) {
  const t = useTranslations("fleetInvoices.editor");
  const { money } = useInvoiceFormats();
  // Missing totals count as zero, so the text below still has a sum to format. The fallback is a
  // bigint because `gross === 0n` would be false for the number 0.
  const gross = totals.totals?.gross ?? 0n;
  const { legalName = "", email = "" } = draft.customer ?? {};
  return (
    <>
      <p>{t("issueText", { recipient: legalName, total: money(gross, draft.currency), email })}</p>
      {gross === 0n && <p className="mt-2 font-medium text-amber-text">{t("issueZero")}</p>}
    </>
  );
}

function CustomerSection({ organizationId, editor }: SectionProps & { organizationId: string }) {
  const t = useTranslations("fleetInvoices.editor");
  const { customer } = editor.draft;
  // Undefined means the user has not decided, and the fields then open or close by completeness.
  // True or false is a decision that overrides it.
  const [chosen, setOpen] = useState<boolean>();
  const { address } = customer ?? {};
  // This format makes the buyer reference part of a complete customer. With name, address and
  // email filled in but no reference, an XRECHNUNG customer is incomplete, while one with another
  // format is complete.
  const isStructured = customer?.format === EInvoiceFormat.XRECHNUNG;
  const isComplete = Boolean(
    customer?.legalName &&
      address?.line1 &&
      address.postalCode &&
      address.city &&
      customer.email &&
      (customer.buyerReference || !isStructured),
  );
  // Whoever fills in what is missing is not done with the first letter.
  const isOpen = chosen ?? !isComplete;
  // Joins what is there: "10115" and "Berlin" give "10115 Berlin", and a missing part leaves no
  // extra space.
  const place = [address?.postalCode, address?.city].filter(Boolean).join(" ");
  return (
    <section className="flex flex-col gap-2">
      <InvoiceCustomerPicker
        organizationId={organizationId}
        customer={customer}
        disabled={editor.task !== null}
        onChange={(picked) => {
          // Forgets the decision made for the previous customer. A complete new one starts folded,
          // an incomplete one starts open.
          setOpen(undefined);
          editor.change({ customer: picked });
        }}
      />
      {customer && (
        <div className="flex items-baseline gap-2 text-sm text-trovela-grey">
          <p className="min-w-0">{joinFacts([address?.line1, place, customer.vatId])}</p>
          {isComplete && (
            <Button
              variant="link"
              size="auto"
              className="text-sm"
              aria-expanded={isOpen}
              onClick={() => setOpen(!isOpen)}
            >
              {isOpen ? t("hideCustomer") : t("editCustomer")}
            </Button>
          )}
        </div>
      )}
      {customer && (isOpen || !isComplete) && (
        <div className="mt-2 rounded-xl bg-trovela-surface p-4">
          <InvoiceCustomerFields
            customer={customer}
            onChange={(changed) => {
              // Pins the fields open on the first change. Otherwise, typing the "B" of "Berlin" as
              // the last missing value would make the customer complete and fold the fields away
              // in the middle of the word.
              setOpen(true);
              editor.change({ customer: changed });
            }}
          />
        </div>
      )}
    </section>
  );
}

function InvoiceTerms({ editor: { draft, change } }: SectionProps) {
  const t = useTranslations("fleetInvoices.editor");
  return (
    <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
      <DateField
        size="sm"
        label={t("serviceFrom")}
        value={draft.servicePeriodStart}
        required
        onChange={(servicePeriodStart) => {
          const isBeforeEnd = servicePeriodStart <= draft.servicePeriodEnd;
          // Moves the end along when the start passes it, in the same change, so the draft never
          // holds a reversed period from this field. With a period from the 1st to the 10th, a
          // start on the 15th gives the 15th to the 15th; a start on the 5th leaves the end alone.
          change({ servicePeriodStart, ...(!isBeforeEnd && { servicePeriodEnd: servicePeriodStart }) });
        }}
      />
      <DateField
        size="sm"
        label={t("serviceTo")}
        value={draft.servicePeriodEnd}
        min={draft.servicePeriodStart}
        required
        onChange={(servicePeriodEnd) => change({ servicePeriodEnd })}
      />
      <DateField
        size="sm"
        label={t("due")}
        value={draft.dueDate}
        required
        onChange={(dueDate) => change({ dueDate })}
      />
      <Field label={t("orderNumber")}>
        <InvoiceInput
          value={draft.purchaseOrderReference}
          placeholder={t("optional")}
          onChange={({ currentTarget }) => change({ purchaseOrderReference: currentTarget.value })}
        />
      </Field>
    </div>
  );
}

function InvoiceLines({ editor }: SectionProps) {
  const t = useTranslations("fleetInvoices.editor");
  const { money } = useInvoiceFormats();
  const { lines, totals } = editor;
  const section = useRef<HTMLElement>(null);
  // A ref and not state, since setting it should not cause a render of its own.
  const isAdded = useRef(false);
  // Has no dependency list, so it runs after every render and relies on the flag to do nothing
  // most of the time. The new row has to be in the DOM before it can take the focus.
  useEffect(() => {
    if (!isAdded.current) return;
    // Cleared first, so later renders, such as those from typing, do not pull the focus back to
    // the last line.
    isAdded.current = false;
    section.current?.querySelector<HTMLElement>("li:last-child textarea")?.focus();
  });
  // Finds amounts by position, so the totals must list the lines in the editor's order. Without an
  // amount it gives a dash rather than a zero that could be taken for a result.
  const netOf = (index: number) => {
    const amounts = totals.totals?.lines[index];
    return amounts ? money(amounts.net, editor.draft.currency) : "—";
  };
  // Rows are keyed by the editor's own key and not by index, so removing a middle line leaves the
  // text being typed in the others with the right row. The last remaining line gets no remove
  // handler, so the list cannot be emptied here.
  return (
    <section ref={section} className="flex flex-col gap-2">
      <div aria-hidden="true" className={`${LINE_GRID} text-trovela-grey text-xs max-sm:hidden`}>
        <span className="ps-1">{t("description")}</span>
        <span className="text-end">{t("quantity")}</span>
        <span className="text-end">{t("unitPrice")}</span>
        <span>{t("vat")}</span>
        <span className="text-end">{t("net")}</span>
      </div>
      <ul ref={nextFocusRef} className="flex flex-col gap-2">
        {lines.map(({ key, line }, index) => (
          <InvoiceLineRow
            key={key}
            line={line}
            number={index + 1}
            net={netOf(index)}
            onChange={(change) => editor.changeLine(key, change)}
            onRemove={lines.length > 1 ? () => editor.removeLine(key) : undefined}
          />
        ))}
      </ul>
      <Button
        variant="ghost"
        size="chat"
        className="self-start"
        onClick={() => {
          // Set before the line is added, so that the flag is already up when the render with the
          // new row is done.
          isAdded.current = true;
          editor.addLine();
        }}
      >
        <Plus aria-hidden="true" />
        {t("addLine")}
      </Button>
    </section>
  );
}

/** What the platform found when it last looked at the draft. */
function Findings({ editor: { findings } }: SectionProps) {
  const t = useTranslations("fleetInvoices");
  // Either list is enough to show the box; it stays away when there are no findings yet or both
  // lists are empty.
  if (!findings || (findings.issueProblems.length === 0 && findings.standardsRules.length === 0)) return null;
  return (
    <section role="status" className="rounded-lg bg-amber-bg p-3 text-amber-text text-sm">
      <h3 className="font-semibold">{t("editor.problemsTitle")}</h3>
      <ul className="mt-1 list-disc ps-4">
        {findings.issueProblems.map((problem) => (
          <li key={problem}>{t(issueProblemKey(problem))}</li>
        ))}
      </ul>
      {findings.standardsRules.length > 0 && (
        <p className="mt-1 text-xs">{t("editor.standardsRules", { rules: findings.standardsRules.join(", ") })}</p>
      )}
    </section>
  );
}
