/*
 * Draws one statement with its total, payment card, downloads and orders, and produces the
 * downloads. The payment state is worked out once and handed to both the badge and the card. The
 * query for the lines is shared as well: the table shows the pages loaded so far, while the CSV
 * export continues the same query to its end. All exports pass through one runner, which records
 * the one under way and the one that failed.
 */
import { useState } from "react";
import { DISPLAY_TIME_ZONE, todayDateKey } from "#app/runtime";
import { saveFile } from "#app/transport-documents";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, type BadgeProps, Button } from "#ui/foundation";
import { useStatementFormats } from "../data/use-statement-formats";
import { getStatementArchive, getStatementDocument, useStatementLines } from "../data/use-statements";
import { type BillingStatement, type StatementPaymentState, statementPaymentState } from "../rules/billing-statement";
import { buildStatementCsv } from "../rules/statement-csv";
import { StatementLines } from "./statement-lines";
import { StatementPaymentCard } from "./statement-payment-card";

type StatementExportKind = "bundle" | "pdf" | "csv";

/**
 * A state without an entry here, such as void, gets the secondary badge.
 */
const BADGES: Partial<Record<StatementPaymentState, BadgeProps["variant"]>> = {
  paid: "success",
  due: "warning",
  overdue: "destructive",
  review: "info",
};

/** One statement: how it is paid, its files and its orders. */
export function StatementDetail({ statement }: { statement: BillingStatement }) {
  const t = useTranslations("businessBilling.statements");
  const locale = useLocale();
  const { day, money, period } = useStatementFormats();
  const query = useStatementLines(statement.id);
  // Holds the kind and not just a flag, because the pressed button shows that it is preparing
  // while the others are merely disabled.
  const [running, setRunning] = useState<StatementExportKind | null>(null);
  const [failed, setFailed] = useState<StatementExportKind | null>(null);
  const lines = query.data?.pages.flatMap((page) => page.lines) ?? [];
  const state = statementPaymentState(statement, todayDateKey(DISPLAY_TIME_ZONE));
  // While open, a statement offers no downloads and shows a note in place of its number and issue
  // date.
  const isOpen = statement.status === "open";
  const { statementNumber, issuedAt } = statement;

  async function saveBundle() {
    const { bytes, filename } = await getStatementArchive(statement, locale);
    saveFile(new Blob([new Uint8Array(bytes)], { type: "application/zip" }), filename);
  }

  async function savePdf() {
    const { pdf, fileName } = await getStatementDocument(statement.id);
    saveFile(new Blob([new Uint8Array(pdf)], { type: "application/pdf" }), fileName);
  }

  async function saveCsv() {
    // The query object is a snapshot of this render and does not change while the loop runs, so
    // the loop goes by the result that each fetch returns.
    let { data, hasNextPage } = query;
    // A failed page has to reject here. Otherwise hasNextPage could stay true and the loop would
    // ask for the same page without end.
    while (hasNextPage) ({ data, hasNextPage } = await query.fetchNextPage({ throwOnError: true }));
    const csv = buildStatementCsv({
      statement,
      lines: data?.pages.flatMap((page) => page.lines) ?? [],
      headerLabel: (column) => t(`csv.${column}`),
      decimalSeparator: locale === "de" ? "," : ".",
    });
    // An empty statement number falls back to the billing period too, which ?? would not do.
    saveFile(new Blob([csv], { type: "text/csv;charset=utf-8" }), `${statementNumber || statement.billingPeriod}.csv`);
  }

  // Never rejects, so the buttons can call it without handling an error: the cause is dropped and
  // only the kind is kept, which picks the message. The finally block enables the buttons again
  // after success and failure alike.
  async function run(kind: StatementExportKind, save: () => Promise<void>) {
    setFailed(null);
    setRunning(kind);
    try {
      await save();
    } catch {
      setFailed(kind);
    } finally {
      setRunning(null);
    }
  }

  // The CSV button also stays off until a line is loaded, since saveCsv starts from the pages that
  // the query already has.
  return (
    <div className="flex flex-col gap-5">
      <header className="flex flex-wrap items-start justify-between gap-3">
        <div>
          <h2 className="font-semibold text-xl">{t("statementTitle", { period: period(statement.billingPeriod) })}</h2>
          <p className="mt-1 text-sm text-trovela-grey">
            {isOpen ? t("states.open") : joinFacts([statementNumber, issuedAt && t("issued", { date: day(issuedAt) })])}
          </p>
        </div>
        <div className="flex items-center gap-3">
          <span className="font-semibold text-xl tabular-nums">
            {money(statement.totalAmountCents, statement.currency)}
          </span>
          <Badge variant={BADGES[state] ?? "secondary"}>{t(`states.${state}`)}</Badge>
        </div>
      </header>
      <StatementPaymentCard statement={statement} state={state} />
      {!isOpen && (
        <div className="flex flex-wrap items-center gap-2">
          <Button size="chat" disabled={running !== null} onClick={() => void run("bundle", saveBundle)}>
            {running === "bundle" ? t("actions.preparing") : t("actions.bundle")}
          </Button>
          <Button variant="outline" size="chat" disabled={running !== null} onClick={() => void run("pdf", savePdf)}>
            {running === "pdf" ? t("actions.preparing") : t("actions.pdf")}
          </Button>
          <Button
            variant="outline"
            size="chat"
            disabled={running !== null || lines.length === 0}
            onClick={() => void run("csv", saveCsv)}
          >
            {running === "csv" ? t("actions.preparing") : t("actions.csv")}
          </Button>
          {failed && (
            <p role="alert" className="text-destructive text-sm">
              {t(`actions.${failed}Failed`)}
            </p>
          )}
        </div>
      )}
      <StatementLines query={query} lines={lines} />
    </div>
  );
}
