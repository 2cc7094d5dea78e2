import { timestampDate } from "@bufbuild/protobuf/wkt";
import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { platformNow, QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import { TmsCheckoutStatus, type TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { fleetBilling, getTmsPriceList } from "./fleet-billing-client";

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
      const { contract } = await fleetBilling.getTmsContract({ organizationId: organizationId ?? "" }, { signal });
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
    queryFn: ({ signal }) => getTmsPriceList({ version }, signal),
    enabled,
    // New prices take the place of the old ones without taking what somebody is filling in off the screen.
    placeholderData: keepPreviousData,
    staleTime: QUERY_STALE_TIMES.STATIC,
    gcTime: QUERY_GC_TIMES.STATIC,
    meta: { silent: true },
  });
}

const POLL_INTERVAL_MS = 1_500;
const POLL_DURATION_MS = 120_000;

export const isTmsDirectDebitPending = (contract: TmsContract | null | undefined): boolean =>
  contract?.directDebitSetup?.state === TmsCheckoutStatus.PENDING;

/** While a new direct debit is being set up, the contract is read every moment, though not for ever. */
export function tmsDirectDebitPollInterval(
  contract: TmsContract | null | undefined,
  now = platformNow(),
): number | false {
  const acceptedAt = contract?.directDebitSetup?.acceptedAt;
  if (!isTmsDirectDebitPending(contract) || !acceptedAt) return false;
  return now - timestampDate(acceptedAt).getTime() < POLL_DURATION_MS ? POLL_INTERVAL_MS : false;
}
