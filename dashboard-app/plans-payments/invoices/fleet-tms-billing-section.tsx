/*
 * Shows a fleet's invoices, payment method and invoice delivery for its contract. The contract
 * page supplies the contract and price list, and the overview passes them on to the sections.
 * Whether the payment sheet is open lives in the URL and not in state: opening and closing rewrite
 * the search, and the next render reads it back. A contract that is not committed yet is sent to
 * the checkout instead.
 */
import { useEffect } from "react";
import {
  parseTmsInvoicesSearch,
  paymentMethodSearch,
  TMS_BILLING_INVOICES_PATH,
  TMS_PLAN_CHECKOUT_PATH,
  type TmsPriceList,
  tmsBillingInvoicesPath,
  tmsContractSelection,
} from "#app/plans-payments/contract";
import { TmsContractPage } from "#app/plans-payments/contract-view";
import { InvoiceDeliveryCard } from "#app/plans-payments/invoice-delivery";
import {
  organizationOverviewSettingsHref,
  TmsPaymentMethodSheet,
  TmsPaymentSection,
  useCardSetupRedirectResult,
} from "#app/plans-payments/payment-method";
import { useDashboardRouter } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { useSearchValues } from "#app/runtime/search";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useTranslations } from "#ui/environment";
import { TmsInvoiceList } from "./tms-invoice-list";

/** What a fleet was billed for its contract, and how it pays. */
export const FleetTmsBillingSection = () => (
  <TmsContractPage none={null}>
    {(contract, priceList) => <TmsBillingOverview contract={contract} priceList={priceList} />}
  </TmsContractPage>
);

type TmsBillingOverviewProps = { contract: TmsContract; priceList: TmsPriceList };

function TmsBillingOverview({ contract, priceList }: TmsBillingOverviewProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.billing");
  const router = useDashboardRouter();
  const { organizationId, committedAt } = contract;
  // Separates a running contract from one still being set up; both the redirect and the payment
  // sheet depend on it.
  const isCommitted = committedAt !== undefined;
  // The sheet gets a monthly amount only from a selection that exists and is not individual;
  // otherwise it receives null.
  const selection = tmsContractSelection(contract, priceList, undefined);
  // Only an explicit true in the search asks for the sheet; a missing value counts as no.
  const wantsPayment = parseTmsInvoicesSearch(useSearchValues(paymentMethodSearch)).payment === true;
  useCardSetupRedirectResult(organizationId, TMS_BILLING_INVOICES_PATH);

  // Before there is a contract, a payment method is chosen together with it.
  const belongsToCheckout = wantsPayment && !isCommitted;
  // Navigation has to wait until after rendering, hence the effect. Replacing the entry keeps the
  // back button from returning to an address that would redirect again. Meanwhile the sheet stays
  // shut, because it also requires a committed contract.
  useEffect(() => {
    if (belongsToCheckout) void router.replace(TMS_PLAN_CHECKOUT_PATH, { scroll: false });
  }, [router, belongsToCheckout]);
  // Serves for opening and closing alike, since the sheet passes its new state here. Toggling adds
  // no history entries and leaves the scroll position alone.
  const openSheet = (payment: boolean) => void router.replace(tmsBillingInvoicesPath({ payment }), { scroll: false });

  return (
    <div className="flex flex-col parts-8">
      <FleetTabHeader title={t("title")} />
      <TmsInvoiceList
        organizationId={organizationId}
        creditBalanceCents={contract.creditBalanceCents}
        currency={priceList.currency}
      />
      <TmsPaymentSection
        contract={contract}
        onChangeMethod={() => {
          // Here the checkout is pushed and not replaced, so the payer can come back to this page.
          if (isCommitted) openSheet(true);
          else void router.push(TMS_PLAN_CHECKOUT_PATH, { scroll: false });
        }}
      />
      <InvoiceDeliveryCard
        appearance="section"
        organizationId={organizationId}
        organizationSettingsHref={organizationOverviewSettingsHref}
      />
      <TmsPaymentMethodSheet
        contract={contract}
        monthlyCents={selection && !selection.individual ? selection.cents : null}
        open={wantsPayment && isCommitted}
        onOpenChange={openSheet}
      />
    </div>
  );
}
