import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import type { useLedgerBalance, useLedgerTransactions } from "../data/use-ledger";
import { LedgerSummaryCards } from "./ledger-summary-cards";
import { LedgerTransactionsTable } from "./ledger-transactions-table";

const CARD = "flex flex-wrap items-center gap-3 rounded-xl bg-white p-5 text-sm";

/** What an account holds, or that nobody could say. */
export function LedgerBalance({ query }: { query: ReturnType<typeof useLedgerBalance> }) {
  const t = useTranslations("walletPage");
  if (query.data || !query.isError) return <LedgerSummaryCards totals={query.data?.totals} />;
  return <Failure text={t("loadFailed")} query={query} />;
}

/** The latest movements of an account, once they are known. */
export function LedgerTransactions({ query }: { query: ReturnType<typeof useLedgerTransactions> }) {
  const t = useTranslations("walletPage");
  if (query.data) return <LedgerTransactionsTable entries={query.data.entries} />;
  if (query.isError) return <Failure text={t("transactionsFailed")} query={query} />;
  return (
    <p role="status" className={CARD}>
      {t("transactionsLoading")}
    </p>
  );
}

type FailureProps = { text: string; query: { isFetching: boolean; refetch: () => unknown } };

function Failure({ text, query }: FailureProps) {
  const t = useTranslations("common");
  return (
    <div role="alert" className={CARD}>
      {text}
      <Button variant="outline" size="chat" disabled={query.isFetching} onClick={() => void query.refetch()}>
        {t("retry")}
      </Button>
    </div>
  );
}
