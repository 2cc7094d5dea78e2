import { useTranslations } from "#ui/environment";
import { ADMINISTRATION_SURFACE_CLASS } from "#ui/tables";
import { useLedgerBalance, useLedgerTransactions } from "../data/use-ledger";
import { WalletTopUpDrawer } from "../top-up";
import { LedgerSummaryCards } from "./ledger-summary-cards";
import { LedgerTransactionsTable } from "./ledger-transactions-table";

const CARD = "rounded-xl bg-white p-5 text-sm";

/** The balance of whoever is signed in, with its latest movements and a way to fill it. */
export function WalletSection() {
  const t = useTranslations("walletPage");
  const balance = useLedgerBalance();
  const transactions = useLedgerTransactions({ limit: 10 });
  const totals = balance.data?.totals;
  const entries = transactions.data?.entries;

  function movements() {
    if (transactions.isError && !entries) {
      return (
        <p role="alert" className={CARD}>
          {t("transactionsFailed")}
        </p>
      );
    }
    if (!entries) {
      return (
        <p role="status" className={CARD}>
          {t("transactionsLoading")}
        </p>
      );
    }
    return <LedgerTransactionsTable entries={entries} />;
  }

  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <header className="flex flex-wrap items-start justify-between gap-4">
        <h1 className="font-semibold text-2xl">{t("title")}</h1>
        <WalletTopUpDrawer currency={totals?.currency ?? "eur"} />
      </header>
      {balance.isError ? (
        <p role="alert" className={CARD}>
          {t("loadFailed")}
        </p>
      ) : (
        <LedgerSummaryCards totals={totals} />
      )}
      {movements()}
    </div>
  );
}
