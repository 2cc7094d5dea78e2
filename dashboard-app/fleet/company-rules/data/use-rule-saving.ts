/*
 * Stores a `RuleChange` by running it on the rules the query holds and sending the result together
 * with the version those rules came with. Each way of failing that has words of its own ends up in
 * one `saveError`, which the next `apply`, a successful reload or `forgetError` clears.
 */
import { useState } from "react";
import { isVersionConflict } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import type { RuleChange } from "../rules/change-company-rules";
import { useFleetCompanyRules } from "./use-fleet-company-rules";

/** Stores changes of the rules for the dialogs that make them, and says why one could not be stored. */
export function useRuleSaving(organizationId: string) {
  const t = useTranslations("fleetManagement.companyRules.failures");
  const tForm = useTranslations("recordForm");
  const rules = useFleetCompanyRules(organizationId);
  const [saveError, setSaveError] = useState<string | null>(null);

  /** Answers whether the change has been stored. */
  async function apply(change: RuleChange): Promise<boolean> {
    setSaveError(null);
    if (!rules.data) return false;
    // The change runs on what is loaded now, not on what a dialog was opened with, so null means
    // that its entry has gone since.
    const next = change(rules.data.rules);
    if (!next) {
      setSaveError(t("gone"));
      return false;
    }
    try {
      await rules.save({ rules: next, expectedVersion: rules.data.version });
      return true;
    } catch (error) {
      setSaveError(isVersionConflict(error) ? tForm("changedMeanwhile") : t("saveFailed"));
      return false;
    }
  }

  const frame = {
    isSaving: rules.isSaving,
    saveError,
    onReload() {
      // `refetch` resolves even when loading fails and hands the error over in its result, so the
      // message goes only after a reload that worked.
      rules.refetch().then(({ error }) => !error && setSaveError(null));
    },
  };
  return { rules, apply, frame, forgetError: () => setSaveError(null) };
}
