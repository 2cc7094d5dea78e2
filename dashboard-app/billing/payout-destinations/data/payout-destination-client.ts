import { type CallOptions, type Client, Code, ConnectError } from "@connectrpc/connect";
import type { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import type { PayoutDestination } from "#sdk/gen/payments/v1/payout_destination_pb";
import type { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import { assertTaxEvidenceUpload } from "../rules/proof-upload";

/** What keeps bank accounts and terms on the platform: methods of two services. */
export type PayoutDestinationRpc = Pick<
  Client<typeof PayoutService>,
  | "getPayoutDestinations"
  | "savePayoutDestination"
  | "confirmPayoutDestination"
  | "preparePayoutDestinationProofUpload"
  | "completePayoutDestinationProofUpload"
  | "getPayoutDestinationProofLink"
> &
  Pick<Client<typeof OnboardingService>, "acceptPlatformTerms">;

export type PayoutDestinationDraft = { accountHolderName: string; iban: string; bic: string };

export type BankProofUpload = {
  /** A new random one for each file. */
  proofId: string;
  filename: string;
  contentType: string;
  sizeBytes: number;
  checksumSha256: string;
};

/** The bank accounts of one organization. An answer about any other is an error. */
export function createPayoutDestinationClient(rpc: PayoutDestinationRpc, organizationId: string) {
  if (!organizationId.trim()) throw new Error("A payout Workspace is required");

  function own(destination: PayoutDestination | undefined): PayoutDestination {
    if (destination?.organizationId === organizationId) return destination;
    throw new Error("Bank destination Workspace mismatch");
  }

  return {
    organizationId,

    get: async (signal?: AbortSignal) => {
      const state = await rpc.getPayoutDestinations({ organizationId }, callOptions(signal));
      state.destinations.forEach(own);
      return state;
    },

    /** A repeat with the same key makes no second account; an outdated list is refused. */
    save: async (draft: PayoutDestinationDraft, idempotencyKey: string, expectedLatestDestinationId: string) => {
      const { accountHolderName, iban, bic } = draft;
      const request = { organizationId, accountHolderName, iban, bic, idempotencyKey, expectedLatestDestinationId };
      return own((await rpc.savePayoutDestination(request)).destination);
    },

    confirm: async (destination: PayoutDestination, accountOwnershipConfirmed: boolean) => {
      const { id: destinationId, stateVersion: expectedStateVersion } = own(destination);
      const request = { organizationId, destinationId, expectedStateVersion, accountOwnershipConfirmed };
      return own((await rpc.confirmPayoutDestination(request)).destination);
    },

    acceptTerms: async (termsVersion: string): Promise<void> => {
      if (!termsVersion.trim()) throw new ConnectError("Terms are unavailable", Code.Unavailable);
      await rpc.acceptPlatformTerms({ organizationId, termsVersion });
    },

    prepareProof: async (destination: PayoutDestination, { sizeBytes, ...upload }: BankProofUpload) => {
      const { id: destinationId } = own(destination);
      assertTaxEvidenceUpload(upload.contentType, sizeBytes);
      const request = { ...upload, organizationId, destinationId, sizeBytes: BigInt(sizeBytes) };
      const { proof, uploadUrl, headers } = await rpc.preparePayoutDestinationProofUpload(request);
      if (!proof || !uploadUrl) throw new Error("Bank proof upload unavailable");
      return { proof, uploadUrl, headers };
    },

    completeProof: async (proofId: string) => {
      const { proof } = await rpc.completePayoutDestinationProofUpload({ organizationId, proofId });
      if (!proof) throw new Error("Bank proof unavailable");
      return proof;
    },

    proofLink: (proofId: string) => rpc.getPayoutDestinationProofLink({ organizationId, proofId }),
  };
}

export type PayoutDestinationClient = ReturnType<typeof createPayoutDestinationClient>;

const callOptions = (signal: AbortSignal | undefined): CallOptions => (signal ? { signal } : {});
