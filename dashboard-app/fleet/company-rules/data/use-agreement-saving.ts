/*
 * Carries one change of a customer agreement from a dialog to the store. A change is a function of
 * the current agreement; its result is saved, or the record is removed when the result equals the
 * default. Failures become a translated message in saveError, and the dialog learns from the
 * returned boolean whether it may close.
 */
import { useState } from "react";
import { sameJson } from "#app/runtime";
import { isVersionConflict } from "#app/runtime/records";
import { DEFAULT_CUSTOMER_AGREEMENT } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import type { AgreementChange } from "../rules/change-agreement";
import { useCustomerAgreements } from "./use-customer-agreements";

/** Stores changes of agreements for the dialogs that make them, and says why one could not be stored. */
export function useAgreementSaving(organizationId: string) {
  const t = useTranslations("fleetManagement.companyRules.failures");
  const tForm = useTranslations("recordForm");
  const agreements = useCustomerAgreements(organizationId);
  const [saveError, setSaveError] = useState<string | null>(null);

  /** Answers whether the change has been stored. */
  async function apply(crmAccountId: string, customerName: string, change: AgreementChange): Promise<boolean> {
    setSaveError(null);
    const record = agreements.data?.find((known) => known.crmAccountId === crmAccountId);
    // A customer without a record starts from the default agreement. A change that gives nothing
    // back has lost what it was meant for, and nothing is sent.
    const agreement = change(record?.agreement ?? DEFAULT_CUSTOMER_AGREEMENT);
    if (!agreement) {
      setSaveError(t("gone"));
      return false;
    }
    // Version 0 stands for a record that is not there yet.
    const expectedVersion = record?.version ?? 0;
    try {
      // An agreement about nothing is none.
      if (record && sameJson(agreement, DEFAULT_CUSTOMER_AGREEMENT)) {
        await agreements.remove({ crmAccountId, expectedVersion });
      } else {
        await agreements.save({ crmAccountId, write: { customerName, agreement, expectedVersion } });
      }
      return true;
    } catch (error) {
      setSaveError(isVersionConflict(error) ? tForm("changedMeanwhile") : t("saveFailed"));
      return false;
    }
  }

  const frame = {
    isSaving: agreements.isSaving,
    saveError,
    // The message goes once fresh data has arrived; if reloading fails too, it stays.
    onReload() {
      agreements.refetch().then(({ error }) => !error && setSaveError(null));
    },
  };
  return { agreements, apply, frame, forgetError: () => setSaveError(null) };
}
