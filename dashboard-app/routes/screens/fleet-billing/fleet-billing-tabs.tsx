/*
 * Holds three billing tabs that put a translated header over a component from the billing modules.
 * Statements and tax documents first resolve which organization the billing belongs to, while the
 * bank tab leaves that to the component it embeds. The tax documents tab also looks for a
 * transport management contract, to point to the invoices kept elsewhere.
 */
import { MarketplaceStatements } from "#app/billing/marketplace-statements";
import { WorkspacePayoutBankDetails } from "#app/billing/payout-account";
import { SupplierTaxDocumentArchiveSection } from "#app/billing/tax-documents";
import { TMS_BILLING_INVOICES_PATH, useTmsContract } from "#app/plans-payments/contract";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { DashboardLink } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { useTranslations } from "#ui/environment";
import { ADMINISTRATION_SURFACE_CLASS } from "#ui/tables";

/** A fleet's months on the marketplace. */
export function FleetBillingStatements() {
  const t = useTranslations("billingPage.fleetStatements");
  // The organization id is also the key of the statements, so switching organizations mounts them
  // afresh and keeps no state of the previous fleet. While there is none, the owner id is passed
  // as undefined instead of null.
  const { organizationId } = useResolvedFleetBillingOrganization();
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={t("title")} />
      <MarketplaceStatements
        key={organizationId}
        ownerType={PartyType.FLEET}
        ownerId={organizationId ?? undefined}
        taxDocuments={false}
      />
    </div>
  );
}

/** A fleet's invoices and credit notes from the marketplace. */
export function FleetBillingTaxDocuments() {
  const t = useTranslations("billingPage.fleetTaxDocuments");
  const { organizationId, isResolvingOrganization, canManageBilling } = useResolvedFleetBillingOrganization();
  // Waits until the organization is resolved and asks only for users who may manage billing. For
  // others the contract data is not requested here.
  const contract = useTmsContract({ organizationId, enabled: !isResolvingOrganization && canManageBilling });
  // The translation calls this with the text between its link tags, so translators decide which
  // words form the link.
  const link = (chunks: React.ReactNode) => (
    <DashboardLink href={TMS_BILLING_INVOICES_PATH} className="text-trovela-navy underline">
      {chunks}
    </DashboardLink>
  );
  // The sentence about the other invoices appears only once a contract has been found; while
  // loading, or without one, the description stands alone. The archive's own heading is off
  // because the tab header already gives the title.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader
        title={t("title")}
        description={
          <>
            {t("description")}
            {contract.data && <> {t.rich("tmsInvoices", { link })}</>}
          </>
        }
      />
      <SupplierTaxDocumentArchiveSection showHeading={false} emptyBody={t("emptyBody")} />
    </div>
  );
}

/** The bank account on which a fleet is paid. */
export function FleetBillingBank() {
  const t = useTranslations("payoutBank");
  // The details are embedded in a white card here, below the tab's header.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={t("title")} />
      <div className="rounded-2xl bg-white p-5">
        <WorkspacePayoutBankDetails embedded />
      </div>
    </div>
  );
}
