import type { ReactNode } from "react";
import { createLazyClientComponent, useOnboardingStatus } from "#app/runtime";
import { fleetModuleUpsell } from "#app/session";

const MODULE = "proof_requirements";

const ModuleUpsellNotice = createLazyClientComponent<{ module: string }>(() =>
  import("#app/plans-payments/upsell").then((upsell) => upsell.ModuleUpsellNotice),
);

/** What stands in place of the requirements that a fleet's plan does not hold; nothing when it holds them. */
export function usePaidProofUpsell(): ReactNode {
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  return fleetModuleUpsell(entitlements, MODULE) && <ModuleUpsellNotice module={MODULE} />;
}
