import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { paymentsTransport, QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import { FleetBillingService } from "#sdk/gen/payments/v1/fleet_billing_pb";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { mapTmsPriceList } from "../rules/tms-price-list";

const billing = createClient(FleetBillingService, paymentsTransport);

export const tmsContractQueryKey = (organizationId: string | null | undefined) =>
  ["tms-contract", organizationId || null] as const;

type ContractOptions = {
  organizationId: string | null | undefined;
  enabled?: boolean;
  /** How soon to ask again, while something about the contract is under way. */
  refetchInterval?: (contract: TmsContract | null | undefined) => number | false;
};

/** A fleet's contract for transport management; null when it has none. */
export function useTmsContract({ organizationId, enabled = true, refetchInterval }: ContractOptions) {
  return useQuery({
    queryKey: tmsContractQueryKey(organizationId),
    queryFn: async ({ signal }) => {
      const { contract } = await billing.getTmsContract({ organizationId: organizationId ?? "" }, { signal });
      return contract ?? null;
    },
    enabled: enabled && Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
    refetchInterval: ({ state }) => refetchInterval?.(state.data) ?? false,
  });
}

/** The published prices, or those under which a contract was made; null when there are none. */
export function useTmsPriceList({ enabled = true, version = 0 }: { enabled?: boolean; version?: number } = {}) {
  return useQuery({
    queryKey: ["tms-price-list", version],
    queryFn: async ({ signal }) => {
      const { priceList, offers } = await billing.getTmsPriceList({ version: BigInt(version) }, { signal });
      return priceList ? mapTmsPriceList(priceList, offers) : null;
    },
    enabled,
    staleTime: QUERY_STALE_TIMES.STATIC,
    gcTime: QUERY_GC_TIMES.STATIC,
    meta: { silent: true },
  });
}
