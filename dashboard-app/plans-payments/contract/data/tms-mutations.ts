import { Code, ConnectError } from "@connectrpc/connect";
import { type QueryClient, useMutation, useQueryClient } from "@tanstack/react-query";
import { ONBOARDING_STATUS_QUERY_KEY } from "#app/runtime";
import type {
  CommitTmsContractRequest,
  SetTmsDirectDebitRequest,
  SetTmsVolumeCeilingRequest,
} from "#sdk/gen/payments/v1/fleet_billing_pb";
import type { TmsContract, TmsPaymentMethodType } from "#sdk/gen/payments/v1/tms_contract_pb";
import { readTmsErrorInfo } from "../rules/tms-error-info";
import { fleetBilling } from "./fleet-billing-client";
import { tmsContractQueryKey } from "./fleet-billing-hooks";
import { TMS_CHANGE_PREVIEW_QUERY_KEY, type TmsContractChange, tmsUsageQueryKey } from "./tms-queries";

/** The terms that a fleet agrees to when it concludes the contract. */
export const TMS_TERMS_VERSION = "2.8";

/** Takes over a changed contract; without one it is read anew. What follows from it is read anew in any case. */
export const refreshTmsContract =
  (queryClient: QueryClient, organizationId: string) => async (contract?: TmsContract | undefined) => {
    const contractKey = tmsContractQueryKey(organizationId);
    if (contract) queryClient.setQueryData(contractKey, contract);
    await Promise.all([
      !contract && queryClient.invalidateQueries({ queryKey: contractKey }),
      queryClient.invalidateQueries({ queryKey: tmsUsageQueryKey(organizationId) }),
      queryClient.invalidateQueries({ queryKey: TMS_CHANGE_PREVIEW_QUERY_KEY }),
      // Modules unlock screens.
      queryClient.invalidateQueries({ queryKey: ONBOARDING_STATUS_QUERY_KEY }),
    ]);
  };

const OPEN_OUTCOMES = [Code.Unavailable, Code.DeadlineExceeded, Code.Unknown, Code.Canceled, Code.Internal];

/** Whether the platform may have done the work although no answer came. */
export const isOutcomeUnknown = (error: unknown): boolean => OPEN_OUTCOMES.includes(ConnectError.from(error).code);

/** A change of the contract. Each screen tells its own successes and failures. */
function useTmsMutation<Variables>(
  name: string,
  organizationId: string,
  send: (variables: Variables) => Promise<{ contract?: TmsContract | undefined }>,
) {
  const refresh = refreshTmsContract(useQueryClient(), organizationId);
  return useMutation({
    mutationKey: [name, organizationId],
    mutationFn: async (variables: Variables) => {
      try {
        return (await send(variables)).contract;
      } catch (error) {
        // A lost answer may have changed the contract, and a refusal may mean that it or its prices are no longer as shown.
        const isOutdated =
          ConnectError.from(error).code === Code.FailedPrecondition ||
          readTmsErrorInfo(error)?.reason === "PRICE_LIST_CHANGED";
        if (isOutdated || isOutcomeUnknown(error)) await refresh();
        throw error;
      }
    },
    onSuccess: refresh,
    retry: false,
    meta: { silent: true },
  });
}

export const useChangeTmsContract = (organizationId: string) =>
  useTmsMutation("tms-contract-change", organizationId, (change: TmsContractChange) => {
    if (change.case === "module") {
      const { moduleId, action } = change.value;
      return fleetBilling.changeTmsContractModule({ organizationId, moduleId, action });
    }
    if (change.case === "term") return fleetBilling.changeTmsContractTerm({ organizationId, term: change.value });
    if (change.case === "cancel") return fleetBilling.cancelTmsContract({ organizationId });
    throw new Error("A contract is concluded at the checkout");
  });

export const useUndoTmsCancellation = (organizationId: string) =>
  useTmsMutation("tms-contract-undo-cancellation", organizationId, (_: undefined) =>
    fleetBilling.undoTmsContractCancellation({ organizationId }),
  );

export const useSetTmsUsageCap = (organizationId: string) =>
  useTmsMutation("tms-usage-cap", organizationId, (aiOverageCapCents: bigint) =>
    fleetBilling.setTmsUsageCap({ organizationId, aiOverageCapCents }),
  );

type VolumeCeiling = Pick<SetTmsVolumeCeilingRequest, "volumeCeilingUnits" | "volumeCeilingOverage">;

export const useSetTmsVolumeCeiling = (organizationId: string) =>
  useTmsMutation("tms-volume-ceiling", organizationId, (ceiling: VolumeCeiling) =>
    fleetBilling.setTmsVolumeCeiling({ organizationId, ...ceiling }),
  );

export const useSetTmsCollectionMethod = (organizationId: string) =>
  useTmsMutation("tms-collection-method", organizationId, (collectionMethod: TmsPaymentMethodType) =>
    fleetBilling.setTmsCollectionMethod({ organizationId, collectionMethod }),
  );

type Commitment = Omit<CommitTmsContractRequest, "$typeName" | "$unknown" | "organizationId" | "termsVersion">;

export const useCommitTmsContract = (organizationId: string) =>
  useTmsMutation("tms-contract-commit", organizationId, (commitment: Commitment) =>
    fleetBilling.commitTmsContract({ organizationId, termsVersion: TMS_TERMS_VERSION, ...commitment }),
  );

type Mandate = Omit<SetTmsDirectDebitRequest, "$typeName" | "$unknown" | "organizationId"> & { idempotencyKey: string };

export const useSetTmsDirectDebit = (organizationId: string) =>
  useTmsMutation("tms-direct-debit", organizationId, ({ idempotencyKey, ...mandate }: Mandate) =>
    fleetBilling.setTmsDirectDebit({ organizationId, ...mandate }, { headers: { "Idempotency-Key": idempotencyKey } }),
  );

export const useSetTmsPaymentMethod = (organizationId: string) =>
  useTmsMutation("tms-card", organizationId, (setupIntentId: string) =>
    fleetBilling.setTmsPaymentMethod({ organizationId, setupIntentId }),
  );
