/*
 * Builds the plan page of a fleet and sends two kinds of link on to other pages. The outer
 * component handles payment links and gives TmsContractPage both the free start offer and a
 * callback for the contract view. Once there is a contract with a price list, the inner component
 * reads the usage, derives the selection from all three and hands the results to the sections.
 * State and kind of the contract decide which sections appear. Both redirects run in effects,
 * after rendering.
 */
import { useEffect } from "react";
import {
  isTmsCheckoutOpen,
  isTmsProofOnly,
  parseTmsPlansSearch,
  planChangeSearch,
  TMS_BILLING_INVOICES_PATH,
  TMS_PLAN_CHECKOUT_PATH,
  type TmsPriceList,
  tmsContractSelection,
  useTmsUsage,
} from "#app/plans-payments/contract";
import { TmsContractPage } from "#app/plans-payments/contract-view";
import { useDashboardRouter, useSearchParams } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { useSearchValues } from "#app/runtime/search";
import { TmsCommitmentState, type TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useTranslations } from "#ui/environment";
import { TmsContractTermsSection } from "./components/tms-contract-terms-section";
import { TmsFreeStartOffer } from "./components/tms-free-start-offer";
import { TmsModulesSection } from "./components/tms-modules-section";
import { TmsOrderTiersSection } from "./components/tms-order-tiers-section";
import { TmsPlanHeader } from "./components/tms-plan-header";
import { TmsVolumeCeilingSection } from "./components/tms-volume-ceiling-section";

/** What a fleet has agreed with the platform, and what it could change. */
export function FleetPlanSection() {
  const search = useSearchParams();
  const router = useDashboardRouter();
  const { payment } = parseTmsPlansSearch(useSearchValues(planChangeSearch));
  // The payment method has a place of its own now; older links still lead here.
  const paymentHref = payment ? `${TMS_BILLING_INVOICES_PATH}?${search}` : undefined;
  // Depends on the finished address, a string, so a new search object with the same content does
  // not redirect again. The whole query goes along, which hands the payment value to the invoices
  // page.
  useEffect(() => {
    if (paymentHref) void router.replace(paymentHref, { scroll: false });
  }, [router, paymentHref]);
  return (
    <TmsContractPage none={<TmsFreeStartOffer />}>
      {(contract, priceList) => <TmsPlanOverview contract={contract} priceList={priceList} />}
    </TmsContractPage>
  );
}

type TmsPlanOverviewProps = { contract: TmsContract; priceList: TmsPriceList };

/**
 * A component of its own because its hooks need the contract's organization, and hooks may not be
 * called from the render callback above.
 */
function TmsPlanOverview({ contract, priceList }: TmsPlanOverviewProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract");
  const router = useDashboardRouter();
  const { module, commit } = parseTmsPlansSearch(useSearchValues(planChangeSearch));
  const { data: usage } = useTmsUsage(contract.organizationId);
  // An estimated selection is not passed on as a ceiling below, though its individual flag still
  // is. The header receives the selection as it stands.
  const selection = tmsContractSelection(contract, priceList, usage);
  // A commit link leads to the checkout only while the contract's state still allows one.
  // Otherwise the overview stays on screen.
  const isCheckoutWanted = Boolean(commit) && isTmsCheckoutOpen(contract.state);
  useEffect(() => {
    if (isCheckoutWanted) void router.replace(TMS_PLAN_CHECKOUT_PATH);
  }, [router, isCheckoutWanted]);

  // An ended contract loses the ceiling section but keeps modules, order tiers and terms.
  const isEnded = contract.state === TmsCommitmentState.ENDED;
  // A proof-only contract is left with the header and the terms.
  const sellsOrders = !isTmsProofOnly(contract);
  return (
    <div className="flex flex-col parts-8">
      <FleetTabHeader title={t("title")} />
      <TmsPlanHeader contract={contract} priceList={priceList} usage={usage} selection={selection} />
      {sellsOrders && !isEnded && !isTmsCheckoutOpen(contract.state) && (
        <TmsVolumeCeilingSection
          contract={contract}
          priceList={priceList}
          usage={usage}
          ceiling={selection?.estimated ? undefined : selection}
          isIndividual={selection?.individual ?? false}
        />
      )}
      {sellsOrders && <TmsModulesSection contract={contract} priceList={priceList} focusModuleId={module} />}
      {sellsOrders && (
        <TmsOrderTiersSection
          priceList={priceList}
          recentUnits={usage?.recentUnits === undefined ? undefined : Number(usage.recentUnits)}
        />
      )}
      <TmsContractTermsSection contract={contract} priceList={priceList} />
    </div>
  );
}
