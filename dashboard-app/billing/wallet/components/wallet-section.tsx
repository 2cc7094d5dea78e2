import { FleetTabHeader } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { ADMINISTRATION_SURFACE_CLASS } from "#ui/tables";
import { useLedgerBalance, useLedgerTransactions } from "../data/use-ledger";
import { WalletTopUpDrawer } from "../top-up";
import { LedgerBalance, LedgerTransactions } from "./ledger-panels";

/** The balance of whoever is signed in, with its latest movements and a way to fill it. */
export function WalletSection() {
  const t = useTranslations("walletPage");
  const balance = useLedgerBalance();
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader
        isPage
        title={t("title")}
        actions={<WalletTopUpDrawer currency={balance.data?.totals?.currency ?? "eur"} />}
      />
      <LedgerBalance query={balance} />
      <LedgerTransactions query={useLedgerTransactions({ limit: 10, startingAfter: "" })} />
    </div>
  );
}
