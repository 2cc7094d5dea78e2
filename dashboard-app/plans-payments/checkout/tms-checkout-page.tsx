/*
 * Shows the checkout form, the confirmation or a redirect to the plans, depending on the contract.
 * The shell wraps a loader that hands contract and price list to a gate, or renders the redirect
 * when there is no contract. The gate then decides by the contract's state now and by its state
 * when the gate was mounted.
 */
import { useEffect, useState } from "react";
import { isTmsCheckoutOpen, TMS_BILLING_PLANS_PATH, type TmsPriceList } from "#app/plans-payments/contract";
import { TmsContractPage } from "#app/plans-payments/contract-view";
import { useDashboardRouter } from "#app/runtime";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsCheckoutDone } from "./components/tms-checkout-done";
import { TmsCheckoutForm } from "./components/tms-checkout-form";
import type { CompanyEditor } from "./components/tms-checkout-invoice-details";
import { TmsCheckoutShell } from "./components/tms-checkout-shell";

/** Where a free start becomes a contract. */
export function TmsCheckoutPage({ CompanyEditor }: { CompanyEditor: CompanyEditor }) {
  return (
    <TmsCheckoutShell>
      <TmsContractPage none={<TmsPlansRedirect />}>
        {(contract, priceList) => (
          <TmsCheckoutGate contract={contract} priceList={priceList} CompanyEditor={CompanyEditor} />
        )}
      </TmsContractPage>
    </TmsCheckoutShell>
  );
}

type TmsCheckoutGateProps = { contract: TmsContract; priceList: TmsPriceList; CompanyEditor: CompanyEditor };

function TmsCheckoutGate({ contract, priceList, CompanyEditor }: TmsCheckoutGateProps) {
  const isOpen = isTmsCheckoutOpen(contract.state);
  // State keeps its first value, so this remembers whether the checkout was open at mount. A
  // contract that closes while the gate stays mounted leads to the confirmation; one that was
  // already closed leads to the redirect.
  const [wasOpen] = useState(isOpen);
  if (isOpen) return <TmsCheckoutForm contract={contract} priceList={priceList} CompanyEditor={CompanyEditor} />;
  // Only who has just concluded the contract wants to read what was agreed.
  return wasOpen ? <TmsCheckoutDone contract={contract} priceList={priceList} /> : <TmsPlansRedirect />;
}

function TmsPlansRedirect() {
  const router = useDashboardRouter();
  useEffect(() => {
    // Replacing the history entry keeps the back button from returning here and being redirected
    // again.
    void router.replace(TMS_BILLING_PLANS_PATH, { scroll: false });
  }, [router]);
  return null;
}
