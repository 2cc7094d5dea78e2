/*
 * Shows one chosen month of a marketplace account and gives out its statements. The month in state
 * feeds the figures, the export and the tax documents, while its year decides which annual
 * statement is offered. The statement buttons share one function that requests the file and then
 * saves a CSV or opens a PDF in the preview. One string in state tells which of them is at work
 * and locks them all meanwhile.
 */
import { Download, Eye } from "lucide-react";
import { useState } from "react";
import {
  MonthSelect,
  monthLabel,
  monthOf,
  recentMonths,
  type StatementPeriodId,
  statementPeriod,
} from "#app/billing/earnings";
import { SupplierTaxDocumentArchiveSection } from "#app/billing/tax-documents";
import { useLedgerStatementExport } from "#app/billing/wallet";
import { platformDate } from "#app/runtime";
import { DocumentPreview, type PreviewedDocument, saveDownload } from "#app/transport-documents";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import { useMonthlyAccountingExport } from "../data/use-accounting-export";
import { AccountingExport } from "./accounting-export";
import type { MarketplaceStatementsProps } from "./marketplace-statements";
import { MonthFigures } from "./month-figures";

const MONTHS = 18;

type Format = "pdf" | "csv";

/** One month at a time: its figures, its statement, and its papers. */
export function MarketplaceStatementsBody({ ownerType, ownerId = "", taxDocuments }: MarketplaceStatementsProps) {
  const t = useTranslations("marketplaceStatements");
  const locale = useLocale();
  // Worked out once on mount, so the choice stays the same while the page is open, even over the
  // end of a month.
  const [months] = useState(() => recentMonths(platformDate(), MONTHS));
  const [month, setMonth] = useState(months[0] ?? "month:2026-01");
  const [preview, setPreview] = useState<PreviewedDocument | null>(null);
  const statement = useLedgerStatementExport();
  // Held here because AccountingExport is mounted anew for each month and would lose a request
  // that runs or failed.
  const accountingExport = useMonthlyAccountingExport();
  const year = monthOf(month).slice(0, 4);
  // Empty while nothing runs, otherwise kind and format, such as "annual-pdf". The function
  // button() builds the same string to find the one that shows a spinner, so both places must
  // agree.
  const [running, setRunning] = useState("");

  async function open(id: StatementPeriodId, format: Format): Promise<void> {
    const kind = id.startsWith("year:") ? "annual" : "period";
    setRunning(`${kind}-${format}`);
    try {
      const period = statementPeriod(id, platformDate());
      const { downloadUrl, fileName } = await statement.mutateAsync({ ownerType, ownerId, ...period, format, kind });
      if (format === "csv") {
        // A failed save is reported right here, because the outer catch stays silent.
        await saveDownload({ url: downloadUrl, fileName }).catch(() => toast.error(t("downloadFailed")));
        return;
      }
      // Month and year are those from the moment of the click, so the title fits the statement
      // even if another month is chosen while it is prepared.
      const title = kind === "annual" ? t("annual", { year }) : t("title", { month: monthLabel(month, locale) });
      setPreview({ title, fileName, sourceUrl: downloadUrl });
    } catch {
      // The page reports a failed statement for us.
    } finally {
      // Also reached by the early return for CSV; without it the buttons would stay locked.
      setRunning("");
    }
  }

  const button = (id: StatementPeriodId, format: Format, label: string) => {
    const isRunning = running === `${id.startsWith("year:") ? "annual" : "period"}-${format}`;
    const Icon = format === "pdf" ? Eye : Download;
    return (
      <Button variant="outline" size="chat" disabled={running !== ""} onClick={() => void open(id, format)}>
        {isRunning ? <Spinner className="size-4" /> : <Icon aria-hidden="true" />}
        {isRunning ? t("preparing") : label}
      </Button>
    );
  };

  // The key on AccountingExport drops its message about a failed download when the month changes.
  // An empty owner id reaches the export as undefined, but the figures as it is.
  return (
    <div className="flex flex-col gap-4">
      <section className="flex flex-col gap-5 rounded-2xl bg-white p-5">
        <div className="flex flex-wrap items-center justify-between gap-3">
          <MonthSelect label={t("month")} months={months} value={month} onChange={setMonth} />
          <div className="flex flex-wrap gap-2">
            {button(month, "pdf", t("pdf"))}
            {button(month, "csv", t("csv"))}
            {button(`year:${year}`, "pdf", t("annual", { year }))}
          </div>
        </div>
        <MonthFigures month={month} ownerType={ownerType} ownerId={ownerId} />
        <AccountingExport
          key={month}
          month={month}
          ownerType={ownerType}
          ownerId={ownerId || undefined}
          request={accountingExport}
        />
      </section>
      {taxDocuments && <SupplierTaxDocumentArchiveSection month={month} />}
      <DocumentPreview document={preview} onClose={() => setPreview(null)} />
    </div>
  );
}
