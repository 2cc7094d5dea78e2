import { useTranslations } from "#ui/environment";
import type { useLedgerBalance, useLedgerTransactions } from "../data/use-ledger";
import { LedgerSummaryCards } from "./ledger-summary-cards";
import { LedgerTransactionsTable } from "./ledger-transactions-table";

const CARD = "rounded-xl bg-white p-5 text-sm";

/** What an account holds, or that nobody could say. */
export function LedgerBalance({ query }: { query: ReturnType<typeof useLedgerBalance> }) {
  const t = useTranslations("walletPage");
  if (query.data || !query.isError) return <LedgerSummaryCards totals={query.data?.totals} />;
  return (
    <p role="alert" className={CARD}>
      {t("loadFailed")}
    </p>
  );
}

/** The latest movements of an account, once they are known. */
export function LedgerTransactions({ query }: { query: ReturnType<typeof useLedgerTransactions> }) {
  const t = useTranslations("walletPage");
  if (query.data) return <LedgerTransactionsTable entries={query.data.entries} />;
  return (
    <p role={query.isError ? "alert" : "status"} className={CARD}>
      {query.isError ? t("transactionsFailed") : t("transactionsLoading")}
    </p>
  );
}
