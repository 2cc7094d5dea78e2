import { useBusinessProfileStep } from "#app/fleet-admin/company/editor";
import { useTranslations } from "#ui/environment";
import { PlatformAccessStepFrame } from "../components/access-step-frame";
import { type PlatformAccessStepProps, useReportDirty } from "./step-props";

export function CompanyStep({ page, onAdvance, onBack, onDirtyChange, notice }: PlatformAccessStepProps) {
  const t = useTranslations("fleetPlatformAccess");
  const tForm = useTranslations("fleetMarketplaceReadiness.form");
  const form = useBusinessProfileStep({ askVehicles: true, registrySearch: true });
  useReportDirty(form.dirty, onDirtyChange);
  const { primaryAction } = form;
  async function save(): Promise<boolean> {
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
      {form.body}
    </PlatformAccessStepFrame>
  );
}
