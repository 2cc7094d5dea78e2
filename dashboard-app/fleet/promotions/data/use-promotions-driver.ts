/*
 * Holds the queries and changes for banner applications, monthly photos, referral invites and the
 * fleet's upload policy, all over one transport. Reads go through query hooks, while the changes
 * are grouped in one hook, where all but the upload preparation reload the related queries on
 * success. Each change also states what to do when no answer comes; three of them read the current
 * data to find out whether the change took effect.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { assertFileTransferReady, promotionsTransport as transport } from "#app/runtime";
import { callOf, useChange } from "#app/runtime/changes";
import {
  type BannerApplication,
  type BannerProof,
  FleetProofUploadPolicy,
  type PrepareProofUploadRequestSchema,
  PromotionProofStatus,
  PromotionService,
} from "#sdk/gen/promotions/v1/promotions_pb";
import { ReferralService } from "#sdk/gen/referrals/v1/referrals_pb";
import { BANNER_PROGRAM_KEY } from "../rules/constants";

/**
 * These method descriptors serve both the queries and the reload keys, which ties each reload to
 * the query it is meant for.
 */
const { getBannerProgramTerms, getMyApplication, listMyProofs } = PromotionService.method;
const promotions = createClient(PromotionService, transport);
const referrals = createClient(ReferralService, transport);
const submitProof = callOf(PromotionService.method.submitProof, transport);
const updateFleetPolicy = callOf(PromotionService.method.updateFleetProofUploadPolicy, transport);
const createInvite = callOf(ReferralService.method.createInvite, transport);
const silent = { silent: true };

/**
 * One shared empty list instead of a new `[]` per render, so memos and effects that depend on it
 * stay quiet while there is no data.
 */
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

/**
 * `Required` makes the compiler ask for a default here whenever the filter gains a field. Fields
 * given by the caller win: { monthYear: "2026-03" } keeps the limit of 50 and narrows the month. A
 * field passed as undefined also replaces its default, so leave it out instead.
 */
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
  // The keys carry no input, so they match these queries whatever program or filter they were made
  // with. The promise settles once the active ones have been refetched.
  const reload = () => {
    const of = { transport, cardinality: "finite" as const };
    const keys = [
      createConnectQueryKey({ schema: getMyApplication, ...of }),
      createConnectQueryKey({ schema: listMyProofs, ...of }),
      createConnectQueryKey({ schema: ReferralService.method.listReferralCodes, ...of }),
    ];
    return Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
  };
  return {
    prepareUpload: useChange({
      send: async (photo: MessageInitShape<typeof PrepareProofUploadRequestSchema>) => {
        // Where files cannot be sent, nothing is asked of the platform.
        assertFileTransferReady();
        return promotions.prepareProofUpload(photo);
      },
      ifUnanswered: "again",
    }),
    submitProofMutation: useChange({
      send: submitProof,
      ifUnanswered: {
        // Reads the photos of the same application and month, and pairs each with its id so that a
        // new one can be told from those already there.
        newIn: async ({ programKey, applicationId, monthYear }) => {
          const { proofs } = await promotions.listMyProofs({ ...EVERY_PROOF, programKey, applicationId, monthYear });
          return proofs.map((proof) => ({ id: proof.id, proof }));
        },
        isIt: ({ proof }, { monthYear }) => proof.monthYear === monthYear,
      },
      onSuccess: reload,
    }),
    updateFleetPolicyMutation: useChange({
      send: updateFleetPolicy,
      // Gives true if the stored policy is the one asked for, and undefined rather than false if
      // it is not: a differing value is left as "not known". The first application speaks for the
      // fleet, as in useFleetProofUploadPolicy.
      async ifUnanswered({ programKey, fleetProofUploadPolicy }) {
        const { applications } = await promotions.getMyApplication({ programKey, includeVehicleApplications: true });
        return applications[0]?.fleetProofUploadPolicy === fleetProofUploadPolicy || undefined;
      },
      onSuccess: reload,
    }),
    createInviteMutation: useChange({
      send: createInvite,
      ifUnanswered: {
        newIn: async () => (await referrals.listReferralCodes({})).codes.map((code) => ({ id: code.id, code })),
        // The list holds the codes of other programs too, so a code counts only if its program
        // matches.
        isIt: ({ code }, { programKey }) => code.programKey === programKey,
      },
      onSuccess: reload,
    }),
  };
}

/** Whether a fleet's drivers may send the photos; one setting for all of its vehicles. */
export function useFleetProofUploadPolicy(programKey = BANNER_PROGRAM_KEY) {
  const { data, isLoading, refetch } = useMyBannerApplications(programKey);
  const { updateFleetPolicyMutation } = useBannerProofMutations();
  const { ADMINS_ONLY, ADMINS_AND_DRIVERS, UNSPECIFIED } = FleetProofUploadPolicy;
  const application = data?.applications[0];
  // Without an application, and so while loading, drivers count as allowed. Callers that must not
  // show this too early should look at `isLoading`.
  const policy = application?.fleetProofUploadPolicy ?? ADMINS_AND_DRIVERS;
  return {
    application,
    isLoading,
    refetch,
    policy,
    canDriversUpload: policy === ADMINS_AND_DRIVERS || policy === UNSPECIFIED,
    // Returns the change's promise, which rejects on failure, so the caller has to catch it. The
    // displayed policy follows the reloaded application and is not switched in advance.
    setCanDriversUpload: (isAllowed: boolean) =>
      updateFleetPolicyMutation.mutateAsync({
        programKey,
        fleetProofUploadPolicy: isAllowed ? ADMINS_AND_DRIVERS : ADMINS_ONLY,
      }),
    isUpdating: updateFleetPolicyMutation.isPending,
  };
}
