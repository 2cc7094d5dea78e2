/*
 * Turns a CSV file into draft invoices in three steps: read the file, choose the customer, send
 * the invoices without errors. Headers are matched to known fields first; missing required ones
 * block the import, unknown ones are just named. Groups are then built from file, columns and
 * customer, and built again when one of these, the settings or the language changes. Nothing is
 * sent before the button is pressed, and a successful import leads back to the list.
 */
import { useMemo, useState } from "react";
import { CsvImportError, DISPLAY_TIME_ZONE, readCsvFile, todayDateKey, useDashboardRouter } from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import type { FleetInvoiceCustomer, FleetInvoiceSettings } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { computeInvoiceTotals } from "#sdk/invoicing";
import { joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { FileDropZone } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { toast } from "#ui/toast";
import { InvoiceCustomerPicker } from "../components/invoice-customer-picker";
import { InvoiceErrorAlert } from "../components/invoice-error-alert";
import { fleetInvoiceActions, useFleetInvoiceChange } from "../data/use-fleet-invoice-actions";
import { useInvoiceFormats } from "../data/use-invoice-formats";
import { type InvoiceCsv, parseInvoiceCsv } from "../rules/invoice-csv";
import {
  buildInvoicesFromCsv,
  IMPORT_FIELDS,
  type ImportGroup,
  matchInvoiceCsvColumns,
  REQUIRED_IMPORT_FIELDS,
} from "../rules/invoice-import";

type InvoiceImportProps = { organizationId: string; settings: FleetInvoiceSettings };

/** Far above the characters that are read, of which one may take three bytes. */
const MAX_BYTES = 6_000_000;

/**
 * Keys are the exact messages of the errors thrown while reading, values the ends of translation
 * keys. If a message is reworded there without being changed here, the user sees the raw error
 * instead of the translated one.
 */
const FAILURES = {
  "CSV exceeds 2 MB.": "tooLarge",
  "Unexpected text after a quoted CSV field.": "quote",
  "Unclosed CSV quote.": "quote",
  "CSV may contain at most 500 rows.": "tooManyRows",
  "CSV requires unique column headers.": "headers",
  "CSV rows must have the same number of columns as the header.": "columns",
} as const;

/** Makes drafts from a file of invoice lines. Invoices with errors stay behind; the file can be mended and read again. */
export function InvoiceImport({ organizationId, settings }: InvoiceImportProps) {
  const t = useTranslations("fleetInvoices");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const router = useDashboardRouter();
  const [file, setFile] = useState<{ name: string; csv: InvoiceCsv } | null>(null);
  const [fileError, setFileError] = useState<unknown>();
  // Kept when another file is chosen, so a mended file is matched against the same customer at
  // once.
  const [customer, setCustomer] = useState<FleetInvoiceCustomer>();

  const columns = useMemo(() => file && matchInvoiceCsvColumns(file.csv.headers, t), [file, t]);
  // Before a file is read there are no columns, and nothing counts as missing.
  const missing = columns ? REQUIRED_IMPORT_FIELDS.filter((field) => !columns[field]) : [];
  // Headers that no field has claimed. They do not stop the import; the user is told that they are
  // left out.
  const ignored = file && columns ? file.csv.headers.filter((header) => !Object.values(columns).includes(header)) : [];
  // Since the customer outlives a change of file, groups may be built even though required columns
  // are missing. The list of groups and the button therefore check for missing columns themselves.
  const built = useMemo((): { groups: ImportGroup[]; failure?: unknown } => {
    if (!file || !columns || !customer) return { groups: [] };
    const today = todayDateKey(DISPLAY_TIME_ZONE);
    try {
      return { groups: buildInvoicesFromCsv({ csv: file.csv, columns, customer, settings, today, locale, t }) };
    } catch (failure) {
      // This runs while rendering, where a thrown error would take down the page; handed back as a
      // value, it can be shown in the alert.
      return { groups: [], failure };
    }
  }, [file, columns, customer, settings, locale, t]);
  // Of five groups, two with errors, three are sent and faultyCount is two. A group without errors
  // but also without an invoice counts as faulty as well.
  const rows = built.groups.flatMap(({ errors, invoice }) => (errors.length === 0 && invoice ? [invoice] : []));
  const faultyCount = built.groups.length - rows.length;

  const read = async (chosen: File) => {
    setFileError(undefined);
    try {
      // Reading and parsing share one try, so either failure ends in the same message, and the
      // file is set only when both have succeeded.
      setFile({ name: chosen.name, csv: parseInvoiceCsv(await readCsvFile(chosen, MAX_BYTES)) });
    } catch (error) {
      const isTooLarge = error instanceof CsvImportError && error.code === "file-too-large";
      // "Unclosed CSV quote." gives "quote" and so the text of import.errors.quote. An unknown
      // message gives undefined and a thrown value that is no Error gives false; in both cases the
      // original is passed on as it is.
      const key = isTooLarge ? "tooLarge" : error instanceof Error && FAILURES[error.message as keyof typeof FAILURES];
      setFileError(key ? new Error(t(`import.errors.${key}`)) : error);
      setFile(null);
    }
  };

  const create = useFleetInvoiceChange(organizationId, {
    ...fleetInvoiceActions.importRows,
    // The second argument is what was sent, so the message counts the invoices handed over and not
    // the groups in the file.
    onSuccess: async (_, { length: count }) => {
      toast.success(t("import.done", { count }));
      await router.push("/fleet/invoices");
    },
  });
  // A file that has been read counts as unsaved work, even before a customer is chosen.
  useUnsavedChanges(file !== null, create.isPending);

  // Field names serve as translation keys, so the user reads the names of the columns in their own
  // language.
  const labels = (fields: readonly (typeof IMPORT_FIELDS)[number][]) => joinWords(fields.map((field) => t(field)));

  return (
    <>
      <DrawerPanelHeader
        title={t("import.title")}
        description={t("import.description")}
        closeLabel={tCommon("close")}
        closeDisabled={create.isPending}
      />
      <DrawerPanelBody className="flex flex-col gap-6">
        {file ? (
          <div className="flex items-center gap-4 rounded-lg bg-trovela-surface px-4 py-3 text-sm">
            <p className="min-w-0 flex-1 truncate font-medium">{file.name}</p>
            <Button variant="outline" size="chat" disabled={create.isPending} onClick={() => setFile(null)}>
              {t("import.otherFile")}
            </Button>
          </div>
        ) : (
          <>
            <FileDropZone accept=".csv,text/csv" hint={t("import.fileHint")} onFileSelect={read} />
            <p className="text-sm text-trovela-grey">
              {t("import.columns", {
                columns: labels(REQUIRED_IMPORT_FIELDS),
                optional: labels(IMPORT_FIELDS.filter((field) => !REQUIRED_IMPORT_FIELDS.includes(field))),
              })}
            </p>
          </>
        )}
        {(!file || faultyCount > 0) && <p className="text-sm text-trovela-grey">{t("import.dateFormat")}</p>}
        <InvoiceErrorAlert error={fileError} />
        {missing.length > 0 && (
          <p role="alert" className="rounded-lg bg-red-bg px-3 py-2 text-red-text text-sm">
            {t("import.missingColumns", { columns: labels(missing) })}
          </p>
        )}
        {ignored.length > 0 && (
          <p role="status" className="rounded-lg bg-amber-bg px-3 py-2 text-amber-text text-sm">
            {t("import.ignoredColumns", { columns: ignored.join(", ") })}
          </p>
        )}
        {file && missing.length === 0 && (
          <section className="flex max-w-md flex-col gap-2">
            <h3 className="font-medium text-label">{t("import.chooseCustomer")}</h3>
            <InvoiceCustomerPicker
              organizationId={organizationId}
              customer={customer}
              onChange={setCustomer}
              disabled={create.isPending}
              hideLabel
            />
          </section>
        )}
        <InvoiceErrorAlert error={built.failure ?? create.error} />
        {missing.length === 0 && <ImportGroups groups={built.groups} />}
      </DrawerPanelBody>
      <DrawerPanelFooter className="sm:items-center">
        <Button
          size="sm"
          disabled={rows.length === 0 || missing.length > 0 || create.isPending}
          onClick={() => create.mutate(rows)}
        >
          {create.isPending && <Spinner className="size-4" />}
          {t("import.submit", { count: rows.length })}
        </Button>
        {faultyCount > 0 && missing.length === 0 && (
          <p className="text-amber-text text-sm">{t("import.withErrors", { count: faultyCount })}</p>
        )}
      </DrawerPanelFooter>
    </>
  );
}

/**
 * Lists the invoices found in the file, faulty ones included, with the file rows behind each so
 * that errors can be looked up there.
 */
function ImportGroups({ groups }: { groups: readonly ImportGroup[] }) {
  const t = useTranslations("fleetInvoices");
  const { money } = useInvoiceFormats();
  // The total is computed here from the draft's lines, as nothing has been saved yet. A group with
  // errors or without a draft gets a dash, so no sum is shown for an invoice that will not be
  // sent.
  const grossOf = ({ errors, invoice }: ImportGroup) =>
    errors.length === 0 && invoice?.draft ? money(computeInvoiceTotals(invoice.draft.lines).gross) : "—";
  return (
    <ul className="text-sm [&>*+*]:border-trovela-creme [&>*+*]:border-t">
      {groups.map((group) => (
        <li key={group.reference} className="flex gap-4 py-3">
          <div className="min-w-0 flex-1">
            <p className="font-medium">{group.reference || t("import.noReference")}</p>
            <p className="text-trovela-grey">
              {t("import.rows", { count: group.sourceRows.length, rows: group.sourceRows.join(", ") })}
            </p>
            {group.errors.map((error) => (
              <p key={error} className="text-destructive">
                {error}
              </p>
            ))}
          </div>
          <span className="font-medium tabular-nums">{grossOf(group)}</span>
        </li>
      ))}
    </ul>
  );
}
