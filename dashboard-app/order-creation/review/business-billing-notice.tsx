import { useDashboardRouter } from "#app/runtime";
import { canManageBusinessOperationsFromRoles, useActiveMemberRoles } from "#app/session";
import { useBuyerBillingReadiness } from "../data/use-buyer-billing-readiness";
import { BillingReadinessNotice } from "./billing-readiness-notice";

/** Says what is missing for a business's invoices, and leads those there who may add it. */
export function BusinessBillingNotice({ organizationId }: { organizationId: string }) {
  const { data } = useBuyerBillingReadiness(organizationId);
  const { roles } = useActiveMemberRoles();
  const router = useDashboardRouter();
  return (
    <BillingReadinessNotice
      canManage={canManageBusinessOperationsFromRoles(roles)}
      readiness={data}
      onReview={() => void router.push("/business/settings?section=organization-overview")}
    />
  );
}
