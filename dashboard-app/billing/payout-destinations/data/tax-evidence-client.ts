import type { Client } from "@connectrpc/connect";
import type { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import type { TaxEvidenceDocument, TaxIdentifierType } from "#sdk/gen/payments/v1/tax_evidence_pb";
import { assertTaxEvidenceUpload } from "../rules/proof-upload";

export type TaxEvidenceRpc = Pick<
  Client<typeof OnboardingService>,
  | "listOrganizationTaxEvidence"
  | "prepareOrganizationTaxEvidenceUpload"
  | "completeOrganizationTaxEvidenceUpload"
  | "getOrganizationTaxEvidenceLink"
>;

export type TaxEvidenceUpload = {
  /** Kept for repeats of the same upload. */
  requestId: string;
  purpose: TaxIdentifierType;
  expectedProfileVersion: bigint;
  filename: string;
  contentType: string;
  sizeBytes: number;
  checksumSha256: string;
};

/** The tax letters of one organization. An answer about any other is an error. */
export function createTaxEvidenceClient(rpc: TaxEvidenceRpc, organizationId: string) {
  if (!organizationId.trim()) throw new Error("A tax Workspace is required");

  function own(document: TaxEvidenceDocument | undefined): TaxEvidenceDocument {
    if (document?.organizationId === organizationId) return document;
    throw new Error("Tax evidence Workspace mismatch");
  }

  return {
    organizationId,

    list: async (signal?: AbortSignal) => {
      const evidence = await rpc.listOrganizationTaxEvidence({ organizationId }, signal ? { signal } : {});
      evidence.documents.forEach(own);
      return evidence;
    },

    prepare: async ({ sizeBytes, ...upload }: TaxEvidenceUpload) => {
      assertTaxEvidenceUpload(upload.contentType, sizeBytes);
      const request = { ...upload, organizationId, sizeBytes: BigInt(sizeBytes) };
      const { document, uploadUrl, headers } = await rpc.prepareOrganizationTaxEvidenceUpload(request);
      if (!uploadUrl) throw new Error("Tax evidence upload unavailable");
      return { document: own(document), uploadUrl, headers };
    },

    complete: async (documentId: string) =>
      own((await rpc.completeOrganizationTaxEvidenceUpload({ organizationId, documentId })).document),

    preview: (documentId: string) => rpc.getOrganizationTaxEvidenceLink({ organizationId, documentId }),
  };
}

export type TaxEvidenceClient = ReturnType<typeof createTaxEvidenceClient>;

export const taxEvidenceQueryKey = (organizationId: string) => ["tax-evidence", organizationId] as const;
