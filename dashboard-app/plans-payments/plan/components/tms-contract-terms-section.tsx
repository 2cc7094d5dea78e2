/*
 * Shows the term, prices and cancellation state of a concluded contract and lets the fleet change
 * them. Switching term or cancelling first stores a chosen change, which the preview drawer
 * displays and confirm() then sends. Withdrawing a planned switch and undoing a cancellation skip
 * the drawer and run at once. Which actions appear follows from the contract's state, so texts and
 * buttons are derived anew on each render.
 */
import { useState } from "react";
import {
  findTmsContractTerm,
  formatTmsDate,
  isTmsCheckoutOpen,
  isTmsProofOnly,
  type TmsContractChange,
  type TmsPriceList,
  tmsCancelChange,
  tmsDateOf,
  tmsFreeTierUnits,
  tmsTermChange,
  tmsTermName,
  useChangeTmsContract,
  useUndoTmsCancellation,
} from "#app/plans-payments/contract";
import { TMS_CARD_LIST_CLASS, TmsChangePreviewDrawer } from "#app/plans-payments/contract-view";
import { trackEvent } from "#app/runtime/analytics";
import { FleetCompanyDetailRow } from "#app/verification/legal-forms";
import type { PreviewTmsContractChangeResponse } from "#sdk/gen/payments/v1/fleet_billing_pb";
import { TmsCommitmentState, type TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsBillingTerm } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { toast } from "#ui/toast";
import { TmsContractSummaryRow } from "./tms-contract-summary-row";

type TmsContractTermsSectionProps = { contract: TmsContract; priceList: TmsPriceList };

const { MONTHLY, ANNUAL } = TmsBillingTerm;
/**
 * Stands in when the price list has no annual offer or gives its commitment as 0 months.
 */
const USUAL_COMMITMENT_MONTHS = 12;
const action = { variant: "outline", size: "chat" } as const;

/** How long a concluded contract runs, what prices apply, and how it ends. */
export function TmsContractTermsSection({ contract, priceList }: TmsContractTermsSectionProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.contractSection");
  const locale = useLocale();
  const change = useChangeTmsContract(contract.organizationId);
  const undo = useUndoTmsCancellation(contract.organizationId);
  // The choice outlives the open drawer, which still shows it while it slides away.
  const [chosen, setChosen] = useState<TmsContractChange | null>(null);
  // Kept apart from chosen because title, rows and confirm label follow chosen even after closing.
  // Clearing chosen instead would turn a closing cancellation drawer into the wording for a
  // monthly switch.
  const [isOpen, setOpen] = useState(false);
  const [error, setError] = useState<string>();
  // Must stay below the hooks, which React needs to run in the same order on every render.
  if (isTmsCheckoutOpen(contract.state)) return null;

  const isCommitted = contract.state === TmsCommitmentState.COMMITTED;
  const isCancelling = contract.state === TmsCommitmentState.CANCELLING;
  const isEnded = contract.state === TmsCommitmentState.ENDED;
  const isProofOnly = isTmsProofOnly(contract);
  const isAnnual = contract.term === ANNUAL;
  const offer = findTmsContractTerm(priceList, "annual");
  // Decides the wording for the time after cancellation; 0 means no free orders are promised.
  const freeOrders = isProofOnly ? 0 : tmsFreeTierUnits(priceList);
  // A planned switch needs both a term and a start date; with one of them missing the contract is
  // treated as simply continuing.
  const isSwitching = contract.nextTerm !== TmsBillingTerm.UNSPECIFIED && contract.nextTermFrom !== undefined;

  // A missing date becomes an empty string, so the translations still receive a value.
  const dayOf = (moment: Date | undefined) => (moment ? formatTmsDate(moment, locale, "long") : "");
  const lastDay = (end: Parameters<typeof tmsDateOf>[0]) => dayOf(tmsDateOf(end));
  // Clears the error of an earlier attempt, which would otherwise greet the user in the newly
  // opened drawer.
  const choose = (next: TmsContractChange) => {
    setError(undefined);
    setChosen(next);
    setOpen(true);
  };

  const termText = () => {
    const date = lastDay(contract.endsAt);
    // Once cancelled or ended, endsAt is the date that counts. A running annual contract shows
    // commitmentEndsAt instead, and a running monthly one has no date to show.
    if (isCancelling || isEnded) return isAnnual ? t("annualNoRenewal", { date }) : t("monthlyUntil", { date });
    if (!isAnnual) return t("monthlyCancellable");
    // Uses || rather than ?? so that 0 months also falls back: an offer of 24 shows 24, an offer
    // of 0 shows 12.
    const months = offer?.commitmentMonths || USUAL_COMMITMENT_MONTHS;
    return t("annualUntil", { date: lastDay(contract.commitmentEndsAt), months });
  };
  // Asks for the term the contract already has, which takes back the planned one. An annual
  // contract due to become monthly therefore sends ANNUAL.
  const withdrawSwitch = () =>
    change.mutate(tmsTermChange(contract.term), {
      onSuccess: () => toast.success(t("switchWithdrawn")),
      onError: () => toast.error(t("failed")),
    });
  const termAction = () => {
    if (!isCommitted) return undefined;
    // Comes before the term checks, so a planned switch has to be withdrawn before another can be
    // chosen.
    if (isSwitching) {
      return (
        <Button {...action} disabled={change.isPending} onClick={withdrawSwitch}>
          {t("withdrawSwitch")}
        </Button>
      );
    }
    if (isAnnual) {
      return (
        <Button {...action} onClick={() => choose(tmsTermChange(MONTHLY))}>
          {t("toMonthly")}
        </Button>
      );
    }
    // Without an annual offer in the price list there is nothing to switch to, and the row has no
    // button.
    return (
      offer && (
        <Button {...action} onClick={() => choose(tmsTermChange(ANNUAL))}>
          {t("toAnnual", { months: offer.freeMonthsPerYear })}
        </Button>
      )
    );
  };

  const pricesText = () => {
    const { nextPriceListVersion, nextPriceListFrom: from } = contract;
    // The version is a bigint, hence 0n; a value above it announces a coming price list and takes
    // precedence over the usual price text.
    if (nextPriceListVersion > 0n) {
      return t("nextPriceList", { date: from ? formatTmsDate(from, locale, "long") : "" });
    }
    return isAnnual ? t("pricesFixed") : t("pricesMonthly");
  };

  const cancellationText = () => {
    if (isCancelling) return t("cancelledState");
    if (isEnded) return t("endedState");
    return isAnnual ? t("cancelAnnualHint") : t("cancelMonthlyHint");
  };
  // Gives the same outcome in two wordings: state for the row of a contract being cancelled,
  // preview for the drawer before confirming. Proof-only contracts are tested first, because their
  // freeOrders is also 0 and they would otherwise get the general text.
  const afterwards = () => {
    if (isProofOnly) return { state: t("cancelledAfterProofs"), preview: t("cancelAfterTextProofs") };
    if (freeOrders === 0) return { state: t("cancelledAfter"), preview: t("cancelAfterText") };
    const orders = { orders: freeOrders };
    return { state: t("cancelledAfterFree", orders), preview: t("cancelAfterTextFree", orders) };
  };
  const undoCancellation = () =>
    undo.mutate(undefined, {
      onSuccess: () => toast.success(t("cancellationUndone")),
      onError: () => toast.error(t("failed")),
    });

  const isCancelChosen = chosen?.case === "cancel";
  const isAnnualChosen = chosen?.case === "term" && chosen.value === ANNUAL;
  // With nothing chosen this falls through to the monthly title, but the drawer then receives no
  // change.
  const title = isCancelChosen ? t("cancelTitle") : isAnnualChosen ? t("toAnnualTitle") : t("toMonthlyTitle");
  const description = () => {
    if (isCancelChosen) return undefined;
    if (!isAnnualChosen || !offer) return t("toMonthlyDescription");
    return t("toAnnualDescription", { commitment: offer.commitmentMonths, months: offer.freeMonthsPerYear });
  };
  // Prefers the end date of the previewed contract and uses the preview's effective date when that
  // is absent.
  const cancelRows = ({ contract: changed, effectiveAt }: PreviewTmsContractChangeResponse) => (
    <>
      <FleetCompanyDetailRow label={t("cancelLastDay")}>
        {lastDay(changed?.endsAt ?? effectiveAt)}
      </FleetCompanyDetailRow>
      <FleetCompanyDetailRow label={t("cancelUntilThen")}>{t("cancelUntilThenText")}</FleetCompanyDetailRow>
      <FleetCompanyDetailRow label={t("cancelAfter")}>{afterwards().preview}</FleetCompanyDetailRow>
    </>
  );
  // Sends exactly the change that was previewed. Success closes the drawer; failure leaves it open
  // with the error inside, so the user can confirm again.
  const confirm = () => {
    if (!chosen) return;
    change.mutate(chosen, {
      onSuccess: (changed) => {
        setOpen(false);
        if (chosen.case === "term") {
          trackEvent("tms_term_changed", { term: tmsTermName(chosen.value) });
          toast.success(t("switched"));
          return;
        }
        // The event reports the term of the contract being cancelled, whereas a switch reports the
        // new term.
        trackEvent("tms_contract_cancelled", { term: tmsTermName(contract.term) });
        // The date comes from the returned contract, as the contract in the props may not carry
        // the new end yet.
        toast.success(t("cancelled", { date: lastDay(changed?.endsAt) }));
      },
      onError: () => setError(t("failed")),
    });
  };

  return (
    <section aria-labelledby="tms-contract">
      <h3 id="tms-contract" className="mb-3 font-semibold text-lg">
        {t("title")}
      </h3>
      <dl className={TMS_CARD_LIST_CLASS}>
        {!isProofOnly && (
          <FleetCompanyDetailRow label={t("term")} action={termAction()}>
            {termText()}
            {isSwitching && contract.nextTermFrom && (
              <span className="mt-1 block text-trovela-grey">
                {t("switchScheduled", {
                  term: contract.nextTerm === ANNUAL ? t("annual") : t("monthly"),
                  date: formatTmsDate(contract.nextTermFrom, locale, "long"),
                })}
              </span>
            )}
          </FleetCompanyDetailRow>
        )}
        <FleetCompanyDetailRow label={t("prices")}>{pricesText()}</FleetCompanyDetailRow>
        <FleetCompanyDetailRow
          label={t("cancellation")}
          action={
            isCommitted ? (
              <Button {...action} onClick={() => choose(tmsCancelChange())}>
                {t("cancelContract")}
              </Button>
            ) : (
              isCancelling && (
                <Button {...action} disabled={undo.isPending} onClick={undoCancellation}>
                  {t("undoCancellation")}
                </Button>
              )
            )
          }
        >
          {cancellationText()}
          {isCancelling && <span className="mt-1 block text-trovela-grey">{afterwards().state}</span>}
        </FleetCompanyDetailRow>
        <TmsContractSummaryRow organizationId={contract.organizationId} />
      </dl>
      <TmsChangePreviewDrawer
        organizationId={contract.organizationId}
        change={isOpen ? chosen : null}
        priceList={priceList}
        title={title}
        description={description()}
        rows={isCancelChosen ? cancelRows : undefined}
        confirmLabel={isCancelChosen ? t("confirmCancel") : t("confirmSwitch")}
        pending={change.isPending}
        error={error}
        onConfirm={confirm}
        onOpenChange={setOpen}
      />
    </section>
  );
}
