/*
 * Draws the payment card of the order review from props, keeping no payment choice of its own. The
 * terms decide which choices are listed, the balance query decides whether the balance can be
 * picked or needs a top-up, and the online methods decide between a list of them and a card form
 * on the spot. A pick leaves as a patch of the draft, and the list shows it once the parent passes
 * it back in `payment`. If the terms could not be read, a retry takes the place of all this.
 */
import { type Ref, useId } from "react";
import { type CardForm, CardPaymentForm, type ExpressWallet, isCardEntryAvailable } from "#app/plans-payments/cards";
import { createLazyClientComponent, formatMoney } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { useLocale, useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Label } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { CashStopPicker } from "../components/cash-stop-picker";
import { ReviewCard } from "../components/frame/review-card";
import { type OnlineMethod, useAvailableBalance } from "../payment/payment-calls";
import { PaymentMethodList } from "../payment/payment-method-list";
import {
  isPaymentOffered,
  PAYMENT_CHOICES,
  type PaymentChoice,
  type PaymentPlan,
  paymentDraftForChoice,
} from "../payment/payment-plan";
import type { usePaymentPlan } from "../payment/use-payment-plan";
import { WaitingTime } from "../pricing/waiting-time";
import { cashStopOptions, normalizeCashStopIndex } from "../rules/cash-stop";
import type { OrderDraft } from "../rules/order-draft";
import type { QuoteSnapshot } from "../rules/quote";

/** Comes with the balance that it fills. */
const TopUp = createLazyClientComponent(async () => (await import("#app/billing/wallet/top-up")).WalletTopUpDrawer);

/**
 * Set only on the full card; the card that stands in for unread terms has no id, so a lookup by
 * this id finds nothing then.
 */
export const PAYMENT_SECTION_ID = "order-payment-section";

/**
 * Maps wallet ids to message keys under `orderLifecycle.payment.method`. A further wallet needs an
 * entry here before it can be listed.
 */
const WALLET_LABELS = { apple_pay: "applePay", google_pay: "googlePay" } as const;

type PaymentSectionProps = {
  draft: OrderDraft;
  payment: PaymentPlan;
  terms: ReturnType<typeof usePaymentPlan>["terms"];
  /** Reads the terms again that nobody could read so far. */
  onTermsRetry: (() => unknown) | undefined;
  organizationId: string;
  /**
   * In minor units, like the balance it is compared with. At zero the card form and the cash
   * amount are left out.
   */
  amountCents: number;
  currency: string;
  /** What waiting costs with this order. */
  waiting: Pick<QuoteSnapshot, "waitingFreeMinutes" | "waitingTerms"> | undefined;
  captureMethod: "manual" | "automatic";
  /**
   * Undefined means that the methods are not known, an empty list that there are none. Only the
   * empty list lets the card form appear.
   */
  onlineMethods: readonly OnlineMethod[] | undefined;
  /** The ways to pay online could not be read. */
  onMethodsRetry: (() => unknown) | undefined;
  onlineMethod: string;
  /** Those of the payer's device, and the one with which he pays. */
  wallets: readonly ExpressWallet[];
  /**
   * Undefined stands for paying by card, which is then marked in the list when device wallets are
   * on offer.
   */
  wallet: ExpressWallet | undefined;
  onOnlineMethodChange: (id: string) => void;
  onChange: (patch: Partial<OrderDraft>) => void;
  onCardCompleteChange: (isComplete: boolean) => void;
  card: Ref<CardForm | null>;
  /** Waiting and the like may be charged after the delivery. */
  consent: boolean;
  onConsentChange: (consent: boolean) => void;
  disabled: boolean;
};

/** How the order is paid, in the ways that the organization has. */
export function PaymentSection({
  draft,
  payment,
  terms,
  onTermsRetry,
  organizationId,
  amountCents,
  currency,
  waiting,
  captureMethod,
  onlineMethods,
  onMethodsRetry,
  onlineMethod,
  wallets,
  wallet,
  onOnlineMethodChange,
  onChange,
  onCardCompleteChange,
  card,
  consent,
  onConsentChange,
  disabled,
}: PaymentSectionProps) {
  const consentId = useId();
  const t = useTranslations("dashboardOrderConfirm.payment");
  const tMethod = useTranslations("orderLifecycle.payment.method");
  const tWallet = useTranslations("driverWalletPage");
  const tTerms = useTranslations("settingsPage.organizationDeliveryCard.errors");
  const locale = useLocale();
  const balance = useAvailableBalance(organizationId, isPaymentOffered("balance", terms));
  // Until the balance is read, the amount is undefined and the order's currency stands in for the
  // balance's.
  const { availableCents, currency: balanceCurrency = currency } = balance.data ?? {};
  const money = (cents: number) => formatMoney(cents, balanceCurrency, locale);
  // An unknown balance counts as too small, so it cannot be picked before it is read. With 7500
  // cents to pay, 5000 is short, while exactly 7500 is enough.
  const isShort = availableCents === undefined || availableCents < amountCents;
  // Whoever never had a balance has no use for an empty one.
  const hasBalance = terms.walletEnabled || Boolean(availableCents) || payment.choice === "balance";
  // Keeps the order of `PAYMENT_CHOICES`. A balance that is empty or unread drops out unless the
  // wallet is enabled or the balance is already chosen; without that last case the current choice
  // would vanish from the list.
  const visible = PAYMENT_CHOICES.filter(
    (choice) => isPaymentOffered(choice, terms) && (choice !== "balance" || hasBalance),
  );
  // Both an unknown and an empty list count as not hosted, so code that must tell them apart
  // checks the length itself.
  const isHosted = (onlineMethods?.length ?? 0) > 0;
  // Uses the wallet ids themselves as method ids, so `onOnlineMethodChange` reports "card" or, for
  // example, "apple_pay".
  const cardMethods: OnlineMethod[] = [
    { id: "card", description: tMethod("card") },
    ...wallets.map((id) => ({ id, description: tMethod(WALLET_LABELS[id]) })),
  ];
  // Hosted methods win: the wallets of the device are listed only when there are none.
  const takesWallets = !isHosted && wallets.length > 0;

  // Stays empty while the balance is unknown. With 5000 cents available and 7500 to pay, it names
  // 50.00 as the balance and 25.00 as missing.
  const balanceHint = () => {
    if (availableCents === undefined) return "";
    const amount = money(availableCents);
    return isShort
      ? t("balanceMissing", { amount, missing: money(amountCents - availableCents) })
      : t("balanceHint", { amount });
  };
  // Used twice below: as the balance's action, and as its details while the balance is short.
  // After a top-up the balance is fetched again, which works out `isShort`, the hint and the list
  // anew. Without data the state of the query takes its place.
  const topUp = balance.data ? (
    <TopUp variant="outline" currency={balanceCurrency} onToppedUp={() => void balance.refetch()} />
  ) : (
    <NotRead of={balance} inline failed={tWallet("loadFailed")} waiting={null} />
  );

  // A choice for which the terms yield no draft values changes nothing. Otherwise those values and
  // the mark of an explicit choice go out in one patch, so the draft never holds one without the
  // other.
  function choose(choice: PaymentChoice): void {
    const chosen = paymentDraftForChoice(choice, terms);
    if (chosen) onChange({ ...chosen, isPaymentChosen: true });
  }

  // Stands after all the hooks, because React needs the same hooks in the same order on each
  // render.
  if (onTermsRetry) {
    return (
      <ReviewCard title={t("title")}>
        <LoadFailure inline message={tTerms("agreementUnavailable")} onRetry={onTermsRetry} />
      </ReviewCard>
    );
  }
  // `onlineMethods` is left out of the props while undefined, so unknown is not passed on as a
  // value. The card form needs four things at once: a list that was read and is empty, no chosen
  // wallet, an amount above zero, and card entry being available.
  return (
    <ReviewCard id={PAYMENT_SECTION_ID} title={t("title")} className="scroll-mt-4">
      <PaymentMethodList
        paymentMethodLabel={t("title")}
        paymentOptions={{
          invoice: t("invoice"),
          online: isCardEntryAvailable() ? tMethod("card") : t("online"),
          balance: tMethod("wallet"),
          cash: tMethod("cash"),
        }}
        paymentHints={{
          invoice: t("invoiceHint", { days: terms.statementPaymentTermsDays }),
          balance: balanceHint(),
          cash: t("cashHint"),
        }}
        visiblePaymentMethods={visible}
        unavailablePaymentMethods={isShort ? ["balance"] : []}
        paymentMethod={payment.choice}
        onPaymentChange={choose}
        disabled={disabled}
        {...(onlineMethods && { onlineMethods: takesWallets ? cardMethods : onlineMethods })}
        onlineMethod={takesWallets ? (wallet ?? "card") : onlineMethod}
        onOnlineMethodChange={onOnlineMethodChange}
        cashDetails={
          <CashStopPicker
            stops={cashStopOptions(draft.stops)}
            value={normalizeCashStopIndex(draft)}
            onChange={(cashStopIndex) => onChange({ cashStopIndex })}
            amountLabel={amountCents > 0 ? formatMoney(amountCents, currency, locale) : undefined}
            disabled={disabled}
          />
        }
        balanceDetails={isShort && topUp}
        balanceAction={topUp}
        onlineDetails={
          <div className="flex flex-col gap-4">
            {onMethodsRetry && <LoadFailure inline message={t("methodsFailed")} onRetry={onMethodsRetry} />}
            {isHosted && <p className="text-sm text-trovela-grey">{t("hostedHint")}</p>}
            {onlineMethods?.length === 0 && !wallet && amountCents > 0 && isCardEntryAvailable() && (
              <CardPaymentForm
                ref={card}
                amountCents={amountCents}
                currency={currency}
                captureMethod={captureMethod}
                onCompleteChange={onCardCompleteChange}
              />
            )}
            <Label htmlFor={consentId} className="flex items-start gap-2 font-normal text-sm leading-snug">
              <Checkbox id={consentId} checked={consent} onCheckedChange={onConsentChange} disabled={disabled} />
              {t("postDeliveryConsent")}
            </Label>
          </div>
        }
      />
      <WaitingTime
        waitingFreeMinutes={waiting?.waitingFreeMinutes}
        waitingTerms={waiting?.waitingTerms}
        paymentChoice={payment.choice}
      />
    </ReviewCard>
  );
}
