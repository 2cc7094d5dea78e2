/*
 * Lets a fleet switch how its invoices are collected, inside a drawer. The picker keeps the
 * selected choice, and the card below it either applies a method already in place through the
 * collection mutation or sets up a new one. Both paths end with a toast and onDone, which closes
 * the drawer.
 */
import { useState } from "react";
import { useSetTmsCollectionMethod } from "#app/plans-payments/contract";
import { trackEvent } from "#app/runtime/analytics";
import { useUnsavedChanges } from "#app/runtime/records";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useTranslations } from "#ui/environment";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelHeader } from "#ui/overlays";
import { toast } from "#ui/toast";
import { TMS_COLLECTION_BY_CHOICE, tmsPaymentChoiceOf } from "./payment-choice";
import { TmsPaymentChoiceCard } from "./tms-payment-choice-card";
import { TmsPaymentChoiceGroup } from "./tms-payment-choice-group";

type TmsPaymentMethodSheetProps = {
  contract: TmsContract;
  monthlyCents: number | null;
  open: boolean;
  onOpenChange: (isOpen: boolean) => void;
};

/** Where a fleet chooses how it pays. */
export function TmsPaymentMethodSheet({ contract, monthlyCents, open, onOpenChange }: TmsPaymentMethodSheetProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const tCommon = useTranslations("common");
  return (
    <Drawer open={open} onOpenChange={onOpenChange}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader title={t("sheetTitle")} closeLabel={tCommon("close")} />
        <DrawerPanelBody>
          {open && (
            <TmsPaymentMethodPicker
              contract={contract}
              monthlyCents={monthlyCents}
              onDone={() => onOpenChange(false)}
            />
          )}
        </DrawerPanelBody>
      </DrawerPanel>
    </Drawer>
  );
}

/**
 * Mounted while the drawer is open and dropped on close, so each opening starts again from the
 * contract's current method. The card is keyed by choice, so switching between the options also
 * discards a half-filled form.
 */
type TmsPaymentMethodPickerProps = { contract: TmsContract; monthlyCents: number | null; onDone: () => void };

function TmsPaymentMethodPicker({ contract, monthlyCents, onDone }: TmsPaymentMethodPickerProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const collect = useSetTmsCollectionMethod(contract.organizationId);
  // A collection method that matches none of the choices starts the picker on direct debit.
  const [choice, setChoice] = useState(tmsPaymentChoiceOf(contract.collectionMethod) ?? "sepa_debit");
  const method = TMS_COLLECTION_BY_CHOICE[choice];
  // Selecting another option is not reported as unsaved input; the running request is.
  useUnsavedChanges(false, collect.isPending);
  const use = () =>
    collect.mutate(method, {
      onSuccess: () => {
        trackEvent("tms_collection_method_changed", { method: choice });
        toast.success(t("saved"));
        onDone();
      },
      // The drawer stays open on failure, so the same choice can be tried again.
      onError: () => toast.error(t("failed")),
    });
  return (
    <div className="flex flex-col gap-6">
      <TmsPaymentChoiceGroup value={choice} onValueChange={setChoice} disabled={collect.isPending} />
      <TmsPaymentChoiceCard
        key={choice}
        contract={contract}
        choice={choice}
        inUse={contract.collectionMethod === method}
        onUse={use}
        using={collect.isPending}
        monthlyCents={monthlyCents}
        onSetUp={() => {
          // A card is announced as active, a direct debit merely as submitted, since its setup can
          // still be pending.
          toast.success(choice === "card" ? t("cardActive") : t("directDebitSubmitted"));
          onDone();
        }}
      />
    </div>
  );
}
