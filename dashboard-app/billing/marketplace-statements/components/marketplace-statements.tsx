import { useActiveOrganization } from "#app/runtime";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import type { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { MarketplaceStatementsBody } from "./marketplace-statements-body";

export type MarketplaceStatementsProps = {
  ownerType: PartyType;
  ownerId?: string | undefined;
  /** Shows the month's invoices and credit notes as well. */
  taxDocuments?: boolean;
};

/** What a driver or a fleet earned on the marketplace, month by month. Nobody else has anything to see here. */
export function MarketplaceStatements({ ownerType, ownerId, taxDocuments = true }: MarketplaceStatementsProps) {
  const organization = useActiveOrganization();
  const type = organization.data?.type;
  const isCarrier = type === "driver" || type === "fleet";
  const { roles, isLoading } = useActiveMemberRoles(isCarrier);
  if (!organization.data || !isCarrier || isLoading || !canManageFleetBillingFromRoles(roles)) return null;
  return (
    <MarketplaceStatementsBody
      key={organization.data.id}
      ownerType={ownerType}
      ownerId={ownerId}
      taxDocuments={taxDocuments}
    />
  );
}
