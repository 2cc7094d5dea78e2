/*
 * Loads two things in sequence, the contract of the resolved organization and then the price list
 * version that this contract names, and hands both to a render function. Until both are there it
 * shows a skeleton, a failure with a retry, or the caller's node for a fleet without a contract.
 */
import type { ReactNode } from "react";
import {
  type TmsPriceList,
  tmsDirectDebitPollInterval,
  useTmsContract,
  useTmsPriceList,
} from "#app/plans-payments/contract";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { hasFailedToLoad } from "#app/runtime/queries";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";

type TmsContractPageProps = {
  /** Shown to a fleet that has no contract. */
  none: ReactNode;
  children: (contract: TmsContract, priceList: TmsPriceList) => ReactNode;
};

/** Loads a fleet's contract with the prices that apply to it. */
export function TmsContractPage({ none, children }: TmsContractPageProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract");
  const { organizationId, isResolvingOrganization } = useResolvedFleetBillingOrganization();
  const contract = useTmsContract({
    organizationId,
    enabled: !isResolvingOrganization,
    refetchInterval: tmsDirectDebitPollInterval,
  });
  // Waits for the contract, because its version is part of the query key. The 0 only stands in
  // while the query is disabled.
  const priceList = useTmsPriceList({
    version: Number(contract.data?.priceListVersion ?? 0n),
    enabled: Boolean(contract.data),
  });

  // The query that holds the page up: the contract until it has data, then the price list. Pending
  // state and retry both follow it.
  const missing = contract.data ? priceList : contract;
  if (isResolvingOrganization || (missing.isPending && !hasFailedToLoad(missing))) {
    return <Skeleton className="min-h-80 w-full rounded-2xl" />;
  }
  if (contract.data && priceList.data) return children(contract.data, priceList.data);
  // Null is an answer, no contract, while undefined means that nothing was loaded. A contract
  // whose price list came back null also ends in the failure.
  return contract.data === null ? none : <LoadFailure message={t("loadFailed")} onRetry={missing.refetch} />;
}
