import { useImperativeHandle, useState } from "react";
import { isTmsDirectDebitPending } from "#app/plans-payments/contract";
import { TmsPaymentMethodLabel } from "#app/plans-payments/contract-view";
import { createLazyClientComponent } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import {
  activeTmsPaymentMethodOf,
  TMS_COLLECTION_BY_CHOICE,
  type TmsPaymentChoice,
  type TmsPaymentHandleRef,
} from "./payment-choice";
import { TmsPaymentMethodSummary } from "./tms-payment-method-summary";
import { TmsSepaMandateForm } from "./tms-sepa-mandate-form";

const TmsCardSetup = createLazyClientComponent(async () => (await import("./tms-card-setup")).TmsCardSetup, {
  fallback: () => <Skeleton className="h-32 w-full rounded-xl" />,
});

/** Tells a larger form that nothing is left to do. */
function TmsReadyPaymentHandle({ handle }: { handle: TmsPaymentHandleRef }) {
  useImperativeHandle(handle, () => ({ prepare: async () => true }), []);
  return null;
}

type TmsPaymentChoiceCardProps = {
  contract: TmsContract;
  choice: TmsPaymentChoice;
  /** Invoices are paid this way already. */
  inUse: boolean;
  onUse?: () => void;
  using?: boolean;
  handle?: TmsPaymentHandleRef;
  monthlyCents: number | null;
  onSetUp: () => void;
};

/** One way to pay: the account or card that is in place, or the form for a new one. */
export function TmsPaymentChoiceCard({ contract, choice, handle, monthlyCents, ...props }: TmsPaymentChoiceCardProps) {
  const { inUse, onUse, using = false, onSetUp } = props;
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const [wantsNew, setWantsNew] = useState(false);
  const method = activeTmsPaymentMethodOf(contract, choice);
  const finish = () => {
    trackEvent("tms_payment_method_added", { method: choice });
    setWantsNew(false);
    onSetUp();
  };

  if (choice === "sepa_debit" && isTmsDirectDebitPending(contract)) {
    return (
      <>
        <TmsReadyPaymentHandle handle={handle} />
        <TmsPaymentMethodSummary contract={contract} collection={TMS_COLLECTION_BY_CHOICE.sepa_debit} />
      </>
    );
  }
  if (method && !wantsNew) {
    return (
      <div className="flex flex-col items-start gap-4 text-sm">
        <TmsReadyPaymentHandle handle={handle} />
        <TmsPaymentMethodLabel collection={method.method} method={method} mandate />
        <div className="flex flex-wrap items-center gap-4">
          {onUse && !inUse && (
            <Button size="sm" disabled={using} onClick={onUse}>
              {t("useThis")}
            </Button>
          )}
          <Button variant="link" size="auto" onClick={() => setWantsNew(true)}>
            {choice === "card" ? t("newCard") : t("newAccount")}
          </Button>
        </div>
      </div>
    );
  }
  if (choice === "card") {
    return (
      <TmsCardSetup
        organizationId={contract.organizationId}
        handle={handle}
        monthlyCents={monthlyCents}
        onSaved={finish}
      />
    );
  }
  return <TmsSepaMandateForm contract={contract} handle={handle} onSubmitted={finish} />;
}
