/*
 * Turns the totals of a ledger into three cards. The first two take their figures from
 * presentLedgerBalance, which also decides whether the account is owing; the third shows
 * balanceCents straight from the totals. Every amount goes through one local formatter, so all
 * cards share the same currency and locale.
 */
import { Clock3, Landmark, type LucideIcon, WalletCards } from "lucide-react";
import type { ReactNode } from "react";
import { formatMoney } from "#app/runtime";
import type { LedgerTotals } from "#sdk/gen/payments/v1/wallet_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { presentLedgerBalance } from "../rules/ledger-balance";

/** What an account holds: free or owed, on its way, and in all. */
export function LedgerSummaryCards({ totals }: { totals?: LedgerTotals | undefined }) {
  const t = useTranslations("businessBilling.summary");
  const tEarnings = useTranslations("earningsScreen");
  const locale = useLocale();
  // Missing totals become an empty object, so the cards can render before anything has loaded.
  const balance = presentLedgerBalance(totals ?? {});
  // Takes bigint or number cents, since the totals and the fallback 0 differ in type. Missing
  // totals or an empty currency give EUR, and "eur" is passed on as "EUR".
  const money = (cents: number | bigint) => formatMoney(Number(cents), totals?.currency.toUpperCase() || "EUR", locale);
  const isOwing = balance.state === "amount_owed";
  const limit = money(balance.debtLimitCents);
  const { marketplaceWorkPaused, manualBankPendingCents, payoutSetupPendingCents } = balance;

  // The debt limit is mentioned only if the account owes and the limit is above zero; otherwise
  // the ordinary hint stays, even for an owing account. With a limit, marketplaceWorkPaused
  // switches both the text and the amber emphasis.
  const hint =
    isOwing && balance.debtLimitCents > 0 ? (
      <span className={cn(marketplaceWorkPaused && "font-medium text-amber-text")}>
        {tEarnings(marketplaceWorkPaused ? "debtLimitReached" : "debtLimitHint", { limit })}
      </span>
    ) : (
      t("availableHint")
    );
  return (
    <div className="grid gap-4 md:grid-cols-3">
      <SummaryCard
        icon={WalletCards}
        tone="bg-green-bg text-green-text"
        title={isOwing ? tEarnings("amountOwed") : tEarnings("availableBalance")}
        amount={money(balance.primaryCents)}
        hint={hint}
      />
      <SummaryCard
        icon={Clock3}
        tone="bg-amber-bg text-amber-text"
        title={t("pending")}
        amount={money(balance.processingCents)}
        hint={t("pendingHint")}
      >
        {manualBankPendingCents > 0 && (
          <p role="status">{`${tEarnings("statusBankPending")}: ${money(manualBankPendingCents)}`}</p>
        )}
        {payoutSetupPendingCents > 0 && (
          <p role="status">{`${tEarnings("payoutSetupPendingBalance")}: ${money(payoutSetupPendingCents)}`}</p>
        )}
      </SummaryCard>
      <SummaryCard
        icon={Landmark}
        tone="bg-blue-bg text-blue-text"
        title={t("balance")}
        amount={money(totals?.balanceCents ?? 0)}
        hint={t("balanceHint")}
      />
    </div>
  );
}

/**
 * The amount arrives already formatted. The tone holds the background and text classes of the
 * icon's circle, and children appear below the hint.
 */
type SummaryCardProps = {
  icon: LucideIcon;
  tone: string;
  title: string;
  amount: string;
  hint: ReactNode;
  children?: ReactNode;
};

const SummaryCard = ({ icon: Icon, tone, title, amount, hint, children }: SummaryCardProps) => (
  <article className="flex items-start justify-between gap-3 rounded-2xl bg-white p-5">
    <div className="min-w-0 text-sm text-trovela-grey">
      <h2>{title}</h2>
      <p className="mt-1 mb-1.5 font-semibold text-2xl text-trovela-navy tabular-nums">{amount}</p>
      <p>{hint}</p>
      {children}
    </div>
    <span className={cn("flex size-9 shrink-0 items-center justify-center rounded-full", tone)}>
      <Icon aria-hidden="true" className="size-4.5" />
    </span>
  </article>
);
