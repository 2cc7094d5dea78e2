import type { ReactNode } from "react";
import { ModuleUpsellNotice } from "#app/plans-payments/upsell";
import { useOnboardingStatus } from "#app/runtime";
import { fleetModuleUpsell } from "#app/session";

const MODULE = "proof_requirements";

/** What stands in place of the requirements that a fleet's plan does not hold; nothing when it holds them. */
export function usePaidProofUpsell(): ReactNode {
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  return fleetModuleUpsell(entitlements, MODULE) && <ModuleUpsellNotice module={MODULE} />;
}
