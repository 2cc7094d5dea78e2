import { tmsPlansPathForEntitlement, useTmsContract, useTmsPriceList } from "#app/plans-payments/contract";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";

/** Where the plan is that unlocks a module: in the fleet's contract, else where the screen says. */
export function useFleetUpsellHref(entitlement: string, fallbackHref: string): string {
  const { organizationId, organizationType, canManageBilling } = useResolvedFleetBillingOrganization();
  const { data: contract } = useTmsContract({
    organizationId,
    enabled: organizationType === "fleet" && canManageBilling,
  });
  const { data: priceList } = useTmsPriceList({
    enabled: Boolean(contract),
    version: Number(contract?.priceListVersion ?? 0),
  });
  return contract ? tmsPlansPathForEntitlement(priceList, entitlement) : fallbackHref;
}
