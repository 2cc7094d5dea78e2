/*
 * Offers an instant payout in one of three forms: a button with the fee, a reason why there is
 * none, or a button to continue an interrupted attempt. Its only state is whether the sheet is
 * open, and account, user, organization and success callback pass straight through to that sheet.
 */
import { useState } from "react";
import type { InstantPayoutQuote } from "#app/billing/earnings";
import { formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import type { InstantPayoutAttempt } from "../rules/instant-payout-attempt";
import { InstantPayoutSheet } from "./instant-payout-sheet";

type InstantPayoutOfferProps = {
  quote: InstantPayoutQuote | undefined;
  /** A payout of which nobody knows whether it happened. */
  pendingAttempt: InstantPayoutAttempt | null | undefined;
  payoutAccountId: string;
  userId: string;
  organizationId: string;
  onAddCard: () => void;
  onSuccess: () => Promise<void>;
};

/** Lets a driver be paid within minutes, or says why he cannot. */
export function InstantPayoutOffer({ quote, pendingAttempt, onAddCard, ...sheet }: InstantPayoutOfferProps) {
  const t = useTranslations("driverWalletPage.instant");
  const tSheet = useTranslations("earningsScreen.instantPayoutSheet");
  const locale = useLocale();
  const [isOpen, setOpen] = useState(false);
  // The quote of an interrupted attempt goes before the current one, and with neither of them
  // nothing is drawn.
  const offered = pendingAttempt?.quote ?? quote;
  if (!offered) return null;

  function content(terms: InstantPayoutQuote) {
    // An interrupted attempt skips this check, so it can still be continued when the current quote
    // is not eligible.
    if (!pendingAttempt && !terms.eligible) {
      // Without a given reason the general one is used. Only a missing card comes with a button,
      // since the driver can mend that here.
      const reason = terms.ineligibleReason ?? "unavailable";
      const amount = formatMoney(terms.minimumAmountCents, terms.currency, locale);
      return (
        <>
          <p>{t(`reasons.${reason}`, { amount })}</p>
          {reason === "no_instant_external_account" && (
            <Button variant="link" size="auto" className="text-sm" onClick={onAddCard}>
              {tSheet("title")}
            </Button>
          )}
        </>
      );
    }
    return (
      <>
        <Button size="chat" className="h-10" onClick={() => setOpen(true)}>
          {pendingAttempt ? t("continue") : tSheet("title")}
        </Button>
        <p>
          {pendingAttempt ? t("interrupted") : t("fee", { fee: formatMoney(terms.feeCents, terms.currency, locale) })}
        </p>
      </>
    );
  }
  // The sheet is mounted anew at each opening, so it reads the stored attempt afresh every time.
  return (
    <div className="mt-2 flex flex-col items-start gap-2">
      {content(offered)}
      {isOpen && <InstantPayoutSheet {...sheet} quote={quote ?? offered} onClose={() => setOpen(false)} />}
    </div>
  );
}
