/*
 * Chooses between content, failure and waiting for the two ledger queries, which the caller owns
 * and passes in. A retry refetches just the query that failed.
 */
import { hasFailedToLoad } from "#app/runtime/queries";
import { useTranslations } from "#ui/environment";
import { LoadFailure } from "#ui/tables";
import type { useLedgerBalance, useLedgerTransactions } from "../data/use-ledger";
import { LedgerSummaryCards } from "./ledger-summary-cards";
import { LedgerTransactionsTable } from "./ledger-transactions-table";

/** What an account holds, or that nobody could say. */
export function LedgerBalance({ query }: { query: ReturnType<typeof useLedgerBalance> }) {
  const t = useTranslations("walletPage");
  // Until data arrives the cards get undefined totals, so their frame stands from the first
  // render.
  if (!hasFailedToLoad(query)) return <LedgerSummaryCards totals={query.data?.totals} />;
  return <LoadFailure panel message={t("loadFailed")} onRetry={query.refetch} />;
}

/** The latest movements of an account, once they are known. */
export function LedgerTransactions({ query }: { query: ReturnType<typeof useLedgerTransactions> }) {
  const t = useTranslations("walletPage");
  // Data is looked at before failure, so movements already held stay on screen whatever state a
  // later refetch is in.
  if (query.data) return <LedgerTransactionsTable entries={query.data.entries} />;
  if (hasFailedToLoad(query)) return <LoadFailure panel message={t("transactionsFailed")} onRetry={query.refetch} />;
  return (
    <p role="status" className="rounded-2xl bg-white p-5 text-sm">
      {t("transactionsLoading")}
    </p>
  );
}
