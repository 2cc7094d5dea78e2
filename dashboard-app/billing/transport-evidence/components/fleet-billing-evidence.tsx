/*
 * Shows the evidence tab with its title and, behind a gate, the export panel. The gate stays empty
 * until the workspace is known to be a fleet, the roles have loaded and the platform can transfer
 * files. Only then does it decide between the panel and a note that access is restricted.
 */
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { useActiveOrganization, useDashboardPlatform } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { canAccessFleetControlCenter, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { ADMINISTRATION_SURFACE_CLASS } from "#ui/tables";
import { TransportEvidenceExportPanel } from "./transport-evidence-export-panel";

/** Where a fleet gets the proofs of what it has driven. */
export function FleetBillingEvidence() {
  const t = useTranslations("billingPage.tabs");
  const { organizationId } = useResolvedFleetBillingOrganization();
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={t("evidence")} />
      <TransportEvidenceGate key={organizationId} />
    </div>
  );
}

function TransportEvidenceGate() {
  const t = useTranslations("billingPage.fleetStatements.transportEvidence");
  const { capabilities } = useDashboardPlatform();
  const organization = useActiveOrganization().data;
  const isFleet = organization?.type === "fleet";
  // Roles are asked for only once the workspace is known to be a fleet.
  const { roles, isLoading } = useActiveMemberRoles(isFleet);
  // Loading is checked before the roles, or the restriction would flash up for members who do have
  // access.
  if (!isFleet || isLoading || !capabilities.presignedFileTransfers) return null;
  if (!canAccessFleetControlCenter(roles)) {
    return (
      <p role="status" className="text-sm">
        {t("accessRestricted")}
      </p>
    );
  }
  // The key gives each organization a fresh panel, so no state carries over.
  return <TransportEvidenceExportPanel key={organization.id} />;
}
