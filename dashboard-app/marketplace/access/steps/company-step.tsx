/*
 * Shows the company's details as a step of the application and moves on once they are saved. The
 * form hook supplies the title, the body and the main action; this step wraps that action so that
 * a successful save also advances. If the register check calls for action, a second form with its
 * own button appears above the details.
 */
import { useBusinessProfileStep } from "#app/fleet-admin/company/editor";
import { useCompanyCheck } from "#app/fleet-admin/verification";
import { useUnsavedChanges } from "#app/runtime/records";
import { DiscardChangesDialog } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { PlatformAccessStepFrame } from "../components/access-step-frame";
import type { PlatformAccessStepProps } from "./step-props";

export function CompanyStep({ page, onAdvance, onBack, notice }: PlatformAccessStepProps) {
  const t = useTranslations("fleetPlatformAccess");
  const tForm = useTranslations("fleetMarketplaceReadiness.form");
  const form = useBusinessProfileStep({ askVehicles: true, registrySearch: true });
  // Guards unsaved input when the user leaves, with the dialog asking whether to discard it.
  useUnsavedChanges(form.dirty, form.saving, DiscardChangesDialog);
  const { primaryAction } = form;
  async function save(): Promise<boolean> {
    // Only an exact true counts as saved. Any other result, or no action at all, keeps the user on
    // the step with his input.
    const isSaved = (await primaryAction?.onClick()) === true;
    if (isSaved) onAdvance();
    return isSaved;
  }
  return (
    <PlatformAccessStepFrame
      title={form.title}
      description={t("descriptions.business_details")}
      notice={notice}
      onBack={onBack}
      // Under review there is nothing to save; while the register is searched, its panel leads on.
      primary={
        primaryAction
          ? { ...primaryAction, onClick: save }
          : page.done
            ? { label: tForm("continue"), onClick: onAdvance }
            : undefined
      }
    >
      {page.companyCheck === "action_required" && <CompanyCheck />}
      {form.body}
    </PlatformAccessStepFrame>
  );
}

/** The platform wants to know more of the company than the register says. */
function CompanyCheck() {
  // This action is separate from the main button of the step: it runs the check's own form and
  // does not advance.
  const { title, body, primaryAction } = useCompanyCheck().form;
  return (
    <section className="flex flex-col items-start gap-4 rounded-xl border border-amber-border bg-white p-5">
      <h2 className="font-semibold text-lg">{title}</h2>
      {body}
      {primaryAction && (
        <Button size="sm" className="px-5" disabled={primaryAction.disabled} onClick={() => primaryAction.onClick()}>
          {primaryAction.label}
        </Button>
      )}
    </section>
  );
}
