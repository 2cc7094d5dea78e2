/*
 * Lets a fleet set volume, modules, term, invoice details and payment, and then concludes the
 * contract. `useCheckoutSelection` holds what is chosen about the plan, while this component holds
 * the payment choice, the last refusal and the busy state. On the button, missing invoice details
 * are checked first, then the payment card prepares itself through its handle, and only then is
 * the commitment sent. Any step that fails leaves a refusal beside the button and the choices as
 * they are. The summary is worded from the same selection and quote that the form works with.
 */
import { CreditCard, Landmark, TriangleAlert } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import {
  TmsCheckoutSection,
  TmsModuleList,
  TmsOverageChoice,
  TmsTermChoice,
  TmsVolumeTierPicker,
} from "#app/plans-payments/choices";
import {
  renewalChoiceFromOverage,
  TMS_PLAN_CHECKOUT_PATH,
  type TmsContractTerm,
  type TmsPriceList,
  tmsUnitPriceAbove,
  useCommitTmsContract,
  useTmsBillingReadiness,
  useTmsUsage,
} from "#app/plans-payments/contract";
import { TMS_ALERT_CLASS } from "#app/plans-payments/contract-view";
import {
  TMS_COLLECTION_BY_CHOICE,
  type TmsPaymentChoice,
  TmsPaymentChoiceCard,
  type TmsPaymentHandle,
  tmsPaymentChoiceOf,
  tmsPaymentChoices,
  useCardSetupRedirectResult,
} from "#app/plans-payments/payment-method";
import { buildPublicSiteUrl, DashboardLink } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import { NotRead } from "#app/runtime/reading";
import { type TmsContract, TmsOverageChoice as TmsOverageValue } from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsBillingTerm } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import { billingDetailCode } from "../rules/billing-details";
import { type TmsCommitRefusal, tmsCommitRefusal } from "../rules/tms-commit-refusal";
import { useCheckoutSelection } from "../use-checkout-selection";
import { TmsCheckoutChoiceButton } from "./tms-checkout-choice-button";
import { type CompanyEditor, TmsCheckoutInvoiceDetails } from "./tms-checkout-invoice-details";
import { TmsCheckoutSummary } from "./tms-checkout-summary";
import { useSummaryContent } from "./use-summary-content";

/**
 * Typed as a full `Record`, so a new contract term fails type checking until its wire value is
 * added here.
 */
const TMS_TERM_BY_CHOICE: Record<TmsContractTerm, TmsBillingTerm> = {
  annual: TmsBillingTerm.ANNUAL,
  monthly: TmsBillingTerm.MONTHLY,
};
/**
 * Looked up by payment choice when the buttons are drawn, so a choice that is newly offered needs
 * its icon here.
 */
const PAYMENT_ICONS = { sepa_debit: Landmark, card: CreditCard };

/**
 * Does nothing when no element has the id, so it can be called for a part that has not been drawn
 * yet.
 */
const bringIntoView = (id: string) => document.getElementById(id)?.scrollIntoView({ block: "center" });

type TmsCheckoutFormProps = { contract: TmsContract; priceList: TmsPriceList; CompanyEditor: CompanyEditor };

/** Everything that is decided before a fleet concludes its contract. */
export function TmsCheckoutForm({ contract, priceList, CompanyEditor }: TmsCheckoutFormProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.checkout");
  const tPlan = useTranslations("fleetPlan.checkout");
  const tPayment = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const locale = useLocale();
  const { organizationId } = contract;
  const usage = useTmsUsage(organizationId);
  const readiness = useTmsBillingReadiness(organizationId);
  const commit = useCommitTmsContract(organizationId);
  // Undefined means that usage has not been read, and it stays distinct from 0. The tier picker
  // gets null for the first; in both cases it gets no recommendation, since that needs a count
  // above zero.
  const recentUnits = usage.data?.recentUnits === undefined ? undefined : Number(usage.data.recentUnits);
  const selection = useCheckoutSelection(contract, priceList, recentUnits);
  // For a proof-only contract the volume, module and term sections are not drawn, yet `term` and
  // `keptIds` from here still go into the commitment.
  const { isProofOnly, volume, term, overage, overageApplies, keptIds, annual } = selection;
  // Passed to the payment card as `handle`, and read when the fleet concludes. It is the one way
  // in which the form reaches into the card.
  const payment = useRef<TmsPaymentHandle>(null);
  const choices = tmsPaymentChoices();
  // The contract gives only the starting value; once mounted, a later change of the contract does
  // not move the choice.
  const [chosenPayment, setPayment] = useState<TmsPaymentChoice>(
    tmsPaymentChoiceOf(contract.collectionMethod) ?? "sepa_debit",
  );
  // What is offered may not include what was chosen. With only `sepa_debit` on offer, a contract
  // that starts on `card` is treated as `sepa_debit`. Everything below must use `choice`, not
  // `chosenPayment`, or the card shown and the method sent could differ.
  const choice = choices.includes(chosenPayment) ? chosenPayment : "sepa_debit";
  const [refusal, setRefusal] = useState<TmsCommitRefusal>();
  const [isPreparing, setPreparing] = useState(false);
  useCardSetupRedirectResult(organizationId, TMS_PLAN_CHECKOUT_PATH);

  // Covers both waits, preparing the payment and sending the commitment. The plan controls and
  // payment buttons are disabled meanwhile, so that the choices shown stay those being sent.
  const isBusy = isPreparing || commit.isPending;
  // Priced for the chosen term. The term section asks `quoteFor` for both terms on its own, so the
  // two can be compared there.
  const quote = selection.quoteFor(term);
  // The raw field names become detail codes, which the invoice section splits by who or what has
  // to supply them.
  const missing = readiness.data?.missingFields.map(billingDetailCode) ?? [];

  async function concludeContract() {
    // Guards the function itself as well as the disabled button, so a second call while one is
    // running sends nothing.
    if (isBusy) return;
    // Cleared before the checks, so a message from the last attempt does not stand next to a new
    // one.
    setRefusal(undefined);
    // Comes before the payment step, so that no payment is prepared for a contract that cannot be
    // concluded yet.
    if (missing.length > 0) {
      setRefusal({ text: tPlan("complete") });
      // This id is on the list inside `TmsCheckoutInvoiceDetails`; the section around it carries
      // `tms-checkout-invoices`. Renaming either needs care, as a wrong id here fails silently.
      bringIntoView("tms-checkout-invoice");
      return;
    }
    // The ref is null until the card has put its handle there, so there is nothing to prepare yet.
    if (!payment.current) {
      setRefusal({ text: t("choosePayment") });
      return;
    }
    setPreparing(true);
    // The card reports a payment that is not ready by a false result. The commitment must wait for
    // this answer, because it names the collection method that the card has just prepared.
    const isPrepared = await payment.current.prepare();
    setPreparing(false);
    if (!isPrepared) {
      setRefusal({ text: t("checkPayment") });
      bringIntoView("tms-checkout-payment");
      return;
    }
    // Without a volume the ceiling goes out as 0. The overage choice is sent only where it applies
    // and is otherwise `UNSPECIFIED`, so a setting left over from another tier is not agreed by
    // accident. With 500 units and overage applying, for example, the call carries 500 and the
    // translated choice.
    try {
      await commit.mutateAsync({
        term: TMS_TERM_BY_CHOICE[term],
        collectionMethod: TMS_COLLECTION_BY_CHOICE[choice],
        // The prices that were shown; while newer ones load, the contract names those already.
        priceListVersion: BigInt(priceList.version),
        keepModuleIds: keptIds,
        volumeCeilingUnits: BigInt(volume?.units ?? 0),
        volumeCeilingOverage: overageApplies ? renewalChoiceFromOverage(overage) : TmsOverageValue.UNSPECIFIED,
      });
      // Stands after the awaited call, so a refused commitment is not counted as given.
      trackEvent("tms_commitment_given", {
        path: isProofOnly ? "proof_only" : "disposition",
        term,
        method: choice,
        volume_ceiling: volume?.units,
        volume_overage: overageApplies ? overage : undefined,
      });
    } catch (failure) {
      // Turns the failure into words and, where there is one, a link to the settings that resolve
      // it.
      setRefusal(tmsCommitRefusal(failure, t));
    }
  }

  // Gives all the summary needs except `action`, `legal` and `error`, which are added below
  // because they depend on the state of this form.
  const summary = useSummaryContent({ contract, priceList, selection, quote });
  return (
    <div className="grid grid-cols-1 items-start gap-8 lg:grid-cols-[minmax(0,1fr)_24rem]">
      <div className="flex flex-col gap-10">
        {isProofOnly && <p>{tPlan("proofs")}</p>}
        {!isProofOnly && (
          <>
            <TmsCheckoutSection id="tms-checkout-volume" title={t("volumeTitle")}>
              <div className="flex flex-col gap-4">
                <TmsVolumeTierPicker
                  tiers={selection.options}
                  value={volume?.units ?? 0}
                  recommended={recentUnits ? selection.recommended?.units : undefined}
                  recentUnits={recentUnits ?? null}
                  priceList={priceList}
                  disabled={isBusy}
                  onChange={selection.setUnits}
                />
                {volume?.individual && <p className="text-sm text-trovela-grey">{tPlan("individual")}</p>}
                {overageApplies && volume && (
                  <TmsOverageChoice
                    value={overage}
                    ceiling={volume.units}
                    unitCents={tmsUnitPriceAbove(priceList, volume.units)}
                    ceilingCents={quote.totalCents}
                    currency={priceList.currency}
                    disabled={isBusy}
                    onChange={selection.setOverage}
                  />
                )}
              </div>
            </TmsCheckoutSection>
            <TmsCheckoutSection id="tms-checkout-modules" title={tPlan("modules")} lead={tPlan("modulesLead")}>
              <TmsModuleList
                modules={selection.modules}
                kept={selection.kept}
                currency={priceList.currency}
                disabled={isBusy}
                onToggle={selection.toggleModule}
              />
            </TmsCheckoutSection>
            {annual && (
              <TmsCheckoutSection id="tms-checkout-term" title={t("termTitle")}>
                <TmsTermChoice
                  value={term}
                  annualCents={volume?.individual ? null : selection.quoteFor("annual").totalCents}
                  monthlyCents={volume?.individual ? null : selection.quoteFor("monthly").totalCents}
                  freeMonths={annual.freeMonthsPerYear}
                  currency={priceList.currency}
                  disabled={isBusy}
                  onChange={selection.setTerm}
                />
              </TmsCheckoutSection>
            )}
          </>
        )}
        <TmsCheckoutSection id="tms-checkout-invoices" title={tPlan("invoice")}>
          {!readiness.data && (
            <NotRead
              of={readiness}
              inline
              failed={tPlan("readinessFailed")}
              waiting={<Skeleton className="h-32 w-full rounded-xl" />}
            />
          )}
          {readiness.data && (
            <TmsCheckoutInvoiceDetails
              CompanyEditor={CompanyEditor}
              organizationId={organizationId}
              missing={missing}
              recipients={readiness.data.recipients}
              onChanged={() => void readiness.refetch()}
            />
          )}
        </TmsCheckoutSection>
        <TmsCheckoutSection id="tms-checkout-payment" title={tPlan("payment")}>
          {choices.length > 1 && (
            // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame of its own.
            <div role="group" aria-labelledby="tms-checkout-payment" className="mb-4 flex gap-3">
              {choices.map((one) => (
                <TmsCheckoutChoiceButton
                  key={one}
                  selected={one === choice}
                  disabled={isBusy}
                  icon={PAYMENT_ICONS[one]}
                  label={tPayment(`choice.${one}`)}
                  onSelect={() => setPayment(one)}
                />
              ))}
            </div>
          )}
          <div className="rounded-xl bg-white p-4">
            <TmsPaymentChoiceCard
              key={choice}
              contract={contract}
              choice={choice}
              inUse={false}
              handle={payment}
              monthlyCents={quote.individual ? null : quote.totalCents}
              onSetUp={() => {}}
            />
          </div>
        </TmsCheckoutSection>
      </div>
      <div className="lg:sticky lg:top-24">
        <TmsCheckoutSummary
          {...summary}
          error={refusal && <Refusal {...refusal} linkLabel={t("invoiceComplete")} />}
          action={
            <Button disabled={isBusy} onClick={() => void concludeContract()}>
              {isBusy && <Spinner className="size-5" />}
              {isBusy ? tPlan("pending") : tPlan("action")}
            </Button>
          }
          legal={tPlan.rich("legal", {
            // Opens in a new tab, because the choices live in the memory of this page and would be
            // lost by leaving it.
            link: (text: ReactNode) => (
              <DashboardLink
                href={buildPublicSiteUrl(locale, "/terms-of-service")}
                target="_blank"
                rel="noopener noreferrer"
                className="underline"
              >
                {text}
              </DashboardLink>
            ),
          })}
        />
      </div>
    </div>
  );
}

/**
 * The refusals set by the form's own checks carry only text; a link appears when `settingsHref` is
 * given. `role="alert"` has the message read out when it appears, as the focus stays on the
 * button.
 */
function Refusal({ text, settingsHref, linkLabel }: TmsCommitRefusal & { linkLabel: string }) {
  return (
    <div role="alert" className={TMS_ALERT_CLASS}>
      <TriangleAlert aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
      <p>
        {text}{" "}
        {settingsHref && (
          <DashboardLink href={settingsHref} className="font-semibold underline">
            {linkLabel}
          </DashboardLink>
        )}
      </p>
    </div>
  );
}
