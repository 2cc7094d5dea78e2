/*
 * Collects the tax details and their proof. The tax form model does the saving, and a rule
 * function combines it with the pages to decide between three situations: company details are
 * needed first, the form can be saved, or the step can continue. After a save the step does not
 * advance by itself until the page counts as done.
 */
import { useEffect, useRef, useState } from "react";
import { useTaxProfileDrawerModel } from "#app/billing/tax";
import { useUnsavedChanges } from "#app/runtime/records";
import { DiscardChangesDialog } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { PlatformAccessStepFrame } from "../components/access-step-frame";
import { PhoneHandoffCard } from "../components/phone-handoff-card";
import { usePlatformAccessPageTitle } from "../data/use-access-texts";
import { taxStepState } from "../rules/tax-step";
import type { PlatformAccessStepProps } from "./step-props";

export function TaxStep({ page, pages, onAdvance, onBack, onOpen, notice }: PlatformAccessStepProps) {
  const t = useTranslations("fleetPlatformAccess");
  const tForm = useTranslations("fleetMarketplaceReadiness.form");
  const title = usePlatformAccessPageTitle()("tax");
  const [isSaved, setSaved] = useState(false);
  const form = useTaxProfileDrawerModel({
    enabled: true,
    mode: "save",
    title,
    primaryActionLabel: tForm("continue"),
    proofBeforeSave: { note: t("proofChosen") },
    // Only notes the save. The page may not be done yet, so the effect below waits for both.
    onSuccess: () => setSaved(true),
  });
  useUnsavedChanges(form.typed, form.saving, DiscardChangesDialog);

  // The effect runs again whenever onAdvance changes identity. The ref keeps it from advancing
  // twice after one save.
  const hasAdvanced = useRef(false);
  useEffect(() => {
    if (!isSaved || !page.done || hasAdvanced.current) return;
    hasAdvanced.current = true;
    onAdvance();
  }, [isSaved, page.done, onAdvance]);

  const { kind, blocker, ready } = taxStepState({ page, pages, ...form });
  const goOn = { label: tForm("continue"), disabled: !ready, onClick: onAdvance };
  const footnotes = { proof: t("taxProofRequired"), open_items: t("taxOpenItems") };
  // All three buttons are built and one is picked by kind. When only proof is lacking, the form's
  // own action is used under the continue label.
  const primary = {
    company_details: { label: t("taxCompanyDetailsAction"), onClick: () => onOpen("business_details") },
    save: form.primaryAction,
    continue: blocker === "proof" && form.primaryAction ? { ...form.primaryAction, label: goOn.label } : goOn,
  }[kind];
  return (
    <PlatformAccessStepFrame
      title={title}
      description={t("descriptions.tax")}
      notice={notice}
      footnote={kind === "company_details" ? t("taxCompanyDetailsRequired") : blocker ? footnotes[blocker] : undefined}
      onBack={onBack}
      primary={primary}
    >
      {kind !== "company_details" && form.body}
      {kind === "continue" && form.proofMissing && <PhoneHandoffCard page="tax" />}
    </PlatformAccessStepFrame>
  );
}
