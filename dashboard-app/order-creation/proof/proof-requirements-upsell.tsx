import type { ReactNode } from "react";
import { DashboardLink, useOnboardingStatus } from "#app/runtime";
import { fleetModuleUpsell } from "#app/session";
import { useTranslations } from "#ui/environment";
import { buttonVariants } from "#ui/foundation";

const MODULE = "proof_requirements";

/** What stands in place of the requirements that a fleet's plan does not hold; nothing when it holds them. */
export function usePaidProofUpsell(): ReactNode {
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  return fleetModuleUpsell(entitlements, MODULE) && <ProofRequirementsUpsell />;
}

/** Says that barcodes and checks belong to a module that the fleet can add. */
function ProofRequirementsUpsell() {
  const t = useTranslations("fleetManagement.moduleUpsell");
  return (
    <div className="flex items-center gap-4 rounded-lg bg-trovela-surface px-4 py-3 text-sm">
      <div className="min-w-0 flex-1">
        <p className="font-medium">{t("title")}</p>
        <p className="text-trovela-grey">{t("description")}</p>
      </div>
      <DashboardLink
        href={`/fleet/billing/plans?module=${MODULE}`}
        className={buttonVariants({ variant: "outline", size: "chat" })}
      >
        {t("cta")}
      </DashboardLink>
    </div>
  );
}
