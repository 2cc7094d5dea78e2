import { equals } from "@bufbuild/protobuf";
import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { ONBOARDING_STATUS_QUERY_KEY } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import type {
  CommitTmsContractRequest,
  SetTmsDirectDebitRequest,
  SetTmsVolumeCeilingRequest,
} from "#sdk/gen/payments/v1/fleet_billing_pb";
import {
  TmsCheckoutStatus,
  TmsCommitmentState,
  type TmsContract,
  TmsPaymentMethodSchema,
  TmsPaymentMethodType,
} from "#sdk/gen/payments/v1/tms_contract_pb";
import { isTmsChangeDone } from "../rules/tms-change-done";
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
      // What has just been changed stays on the screen as it was looked at: nobody can look at it again.
      queryClient.invalidateQueries({
        queryKey: TMS_CHANGE_PREVIEW_QUERY_KEY,
        refetchType: contract ? "none" : "active",
      }),
      // Modules unlock screens.
      queryClient.invalidateQueries({ queryKey: ONBOARDING_STATUS_QUERY_KEY }),
    ]);
  };

type TmsChange<Sent> = {
  organizationId: string;
  send: (sent: Sent, requestId: string) => Promise<{ contract?: TmsContract | undefined }>;
  /** Whether a contract shows the change, when its answer got lost. */
  isDone: (contract: TmsContract, sent: Sent) => boolean;
};

/** A change of the contract. Each screen tells its own successes and failures. */
function useTmsChange<Sent>({ organizationId, send, isDone }: TmsChange<Sent>) {
  const refresh = refreshTmsContract(useQueryClient(), organizationId);
  return useChange({
    send: async (sent: Sent, requestId) => (await send(sent, requestId)).contract,
    async ifUnanswered(sent) {
      const { contract } = await fleetBilling.getTmsContract({ organizationId });
      return contract && isDone(contract, sent) ? contract : undefined;
    },
    onSuccess: refresh,
    // A refusal may mean that the contract or its prices are no longer as shown.
    onError: () => refresh(),
  });
}

export const useChangeTmsContract = (organizationId: string) =>
  useTmsChange({
    organizationId,
    send(change: TmsContractChange) {
      if (change.case === "module") {
        const { moduleId, action } = change.value;
        return fleetBilling.changeTmsContractModule({ organizationId, moduleId, action });
      }
      if (change.case === "term") return fleetBilling.changeTmsContractTerm({ organizationId, term: change.value });
      if (change.case === "cancel") return fleetBilling.cancelTmsContract({ organizationId });
      throw new Error("A contract is concluded at the checkout");
    },
    isDone: isTmsChangeDone,
  });

export const useUndoTmsCancellation = (organizationId: string) =>
  useTmsChange({
    organizationId,
    send: (_: undefined) => fleetBilling.undoTmsContractCancellation({ organizationId }),
    isDone: ({ state }) => state === TmsCommitmentState.COMMITTED,
  });

export const useSetTmsUsageCap = (organizationId: string) =>
  useTmsChange({
    organizationId,
    send: (aiOverageCapCents: bigint) => fleetBilling.setTmsUsageCap({ organizationId, aiOverageCapCents }),
    isDone: (contract, sent) => contract.aiOverageCapCents === sent,
  });

type VolumeCeiling = Pick<SetTmsVolumeCeilingRequest, "volumeCeilingUnits" | "volumeCeilingOverage">;

/** Changes the limit of orders, what happens beyond it, or both. */
export const useSetTmsVolumeCeiling = (organizationId: string) =>
  useTmsChange({
    organizationId,
    async send(changes: Partial<VolumeCeiling>) {
      // The platform takes both together: the other one stays as a colleague has set it.
      const { contract } = await fleetBilling.getTmsContract({ organizationId });
      const { volumeCeilingUnits, volumeCeilingOverage } = contract ?? {};
      return fleetBilling.setTmsVolumeCeiling({ organizationId, volumeCeilingUnits, volumeCeilingOverage, ...changes });
    },
    isDone: shows,
  });

export const useSetTmsCollectionMethod = (organizationId: string) =>
  useTmsChange({
    organizationId,
    send: (collectionMethod: TmsPaymentMethodType) =>
      fleetBilling.setTmsCollectionMethod({ organizationId, collectionMethod }),
    isDone: (contract, sent) => contract.collectionMethod === sent,
  });

type Commitment = Omit<CommitTmsContractRequest, "$typeName" | "$unknown" | "organizationId" | "termsVersion">;

export const useCommitTmsContract = (organizationId: string) =>
  useTmsChange({
    organizationId,
    send: (commitment: Commitment) =>
      fleetBilling.commitTmsContract({ organizationId, termsVersion: TMS_TERMS_VERSION, ...commitment }),
    isDone: (contract, { priceListVersion: _prices, keepModuleIds, ...sent }) =>
      contract.state === TmsCommitmentState.COMMITTED &&
      shows(contract, sent) &&
      keepModuleIds.every((id) => contract.modules.some(({ moduleId }) => moduleId === id)),
  });

type Mandate = Omit<SetTmsDirectDebitRequest, "$typeName" | "$unknown" | "organizationId">;

export const useSetTmsDirectDebit = (organizationId: string) =>
  useTmsChange({
    organizationId,
    send: (mandate: Mandate, requestId) =>
      fleetBilling.setTmsDirectDebit({ organizationId, ...mandate }, { headers: { "Idempotency-Key": requestId } }),
    isDone({ directDebitSetup: setup, paymentMethod }, { iban }) {
      const last4 = iban.slice(-4);
      if (setup) return setup.state !== TmsCheckoutStatus.FAILED && setup.ibanLast4 === last4;
      const { method, active, last4: stored } = paymentMethod ?? {};
      return method === TmsPaymentMethodType.SEPA_DEBIT && active === true && stored === last4;
    },
  });

export function useSetTmsPaymentMethod(organizationId: string) {
  const queryClient = useQueryClient();
  return useTmsChange({
    organizationId,
    send: (setupIntentId: string) => fleetBilling.setTmsPaymentMethod({ organizationId, setupIntentId }),
    // The setup's id does not say which card it is.
    isDone({ paymentMethod }) {
      const before = queryClient.getQueryData<TmsContract>(tmsContractQueryKey(organizationId))?.paymentMethod;
      if (paymentMethod?.method !== TmsPaymentMethodType.CARD) return false;
      return !before || !equals(TmsPaymentMethodSchema, before, paymentMethod);
    },
  });
}
