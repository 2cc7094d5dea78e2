import { createConnectQueryKey, useMutation, useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { assertFileTransferReady, promotionsTransport as transport } from "#app/runtime";
import {
  type BannerApplication,
  type BannerProof,
  FleetProofUploadPolicy,
  PromotionProofStatus,
  PromotionService,
} from "#sdk/gen/promotions/v1/promotions_pb";
import { ReferralService } from "#sdk/gen/referrals/v1/referrals_pb";
import { BANNER_PROGRAM_KEY } from "../rules/constants";

const { getBannerProgramTerms, getMyApplication, listMyProofs } = PromotionService.method;
const silent = { silent: true };

export const NO_APPLICATIONS: readonly BannerApplication[] = [];
export const NO_PROOFS: readonly BannerProof[] = [];

/** What a vehicle with the banner earns in a month. */
export const useBannerProgramTerms = () =>
  useQuery(getBannerProgramTerms, { programKey: BANNER_PROGRAM_KEY }, { transport });

export const useMyBannerApplications = (programKey = BANNER_PROGRAM_KEY, enabled = true) =>
  useQuery(getMyApplication, { programKey, includeVehicleApplications: true }, { transport, enabled, meta: silent });

export type BannerProofFilter = {
  cursor?: string;
  limit?: number;
  status?: PromotionProofStatus;
  monthYear?: string;
  includeAllSubmitters?: boolean;
  submittedByUserId?: string;
  applicationId?: string;
  fleetVehicleId?: string;
};

const EVERY_PROOF: Required<BannerProofFilter> = {
  cursor: "",
  limit: 50,
  status: PromotionProofStatus.UNSPECIFIED,
  monthYear: "",
  includeAllSubmitters: false,
  submittedByUserId: "",
  applicationId: "",
  fleetVehicleId: "",
};

/** The photos that were handed in, the latest fifty of those that the filter names. */
export const useMyBannerProofs = (programKey = BANNER_PROGRAM_KEY, filter: BannerProofFilter = {}, enabled = true) =>
  useQuery(listMyProofs, { programKey, ...EVERY_PROOF, ...filter }, { transport, enabled, meta: silent });

/** Sends photos and changes what the fleet allows. Whoever calls shows the failures. */
export function useBannerProofMutations() {
  const queryClient = useQueryClient();
  const reload = () => {
    const of = { transport, cardinality: "finite" as const };
    const keys = [
      createConnectQueryKey({ schema: getMyApplication, ...of }),
      createConnectQueryKey({ schema: listMyProofs, ...of }),
      createConnectQueryKey({ schema: ReferralService.method.listReferralCodes, ...of }),
    ];
    return Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
  };
  const options = { transport, onSuccess: reload, meta: silent };
  const prepare = useMutation(PromotionService.method.prepareProofUpload, { transport, meta: silent });
  return {
    prepareUpload: {
      ...prepare,
      // Where files cannot be sent, nothing is asked of the platform.
      mutate: (...call: Parameters<typeof prepare.mutate>) => {
        assertFileTransferReady();
        prepare.mutate(...call);
      },
      mutateAsync: async (...call: Parameters<typeof prepare.mutateAsync>) => {
        assertFileTransferReady();
        return prepare.mutateAsync(...call);
      },
    },
    submitProofMutation: useMutation(PromotionService.method.submitProof, options),
    updateFleetPolicyMutation: useMutation(PromotionService.method.updateFleetProofUploadPolicy, options),
    createInviteMutation: useMutation(ReferralService.method.createInvite, options),
  };
}

/** Whether a fleet's drivers may send the photos; one setting for all of its vehicles. */
export function useFleetProofUploadPolicy(programKey = BANNER_PROGRAM_KEY) {
  const { data, isLoading, refetch } = useMyBannerApplications(programKey);
  const { updateFleetPolicyMutation } = useBannerProofMutations();
  const { ADMINS_ONLY, ADMINS_AND_DRIVERS, UNSPECIFIED } = FleetProofUploadPolicy;
  const application = data?.applications[0];
  const policy = application?.fleetProofUploadPolicy ?? ADMINS_AND_DRIVERS;
  return {
    application,
    isLoading,
    refetch,
    policy,
    canDriversUpload: policy === ADMINS_AND_DRIVERS || policy === UNSPECIFIED,
    setCanDriversUpload: (isAllowed: boolean) =>
      updateFleetPolicyMutation.mutateAsync({
        programKey,
        fleetProofUploadPolicy: isAllowed ? ADMINS_AND_DRIVERS : ADMINS_ONLY,
      }),
    isUpdating: updateFleetPolicyMutation.isPending,
  };
}
