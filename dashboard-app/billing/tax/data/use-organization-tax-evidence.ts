/*
 * Loads an organization's tax letters and offers the actions on them: upload, complete and
 * preview. An upload has three steps in fixed order: prepare announces the file and its checksum,
 * the bytes go to the place it returned, and complete closes the document by its id. The query
 * polls while the letter that counts is being read or scanned. After an upload or a completion,
 * the letters, the readiness data and the tax case are fetched anew, because all three may depend
 * on them.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import {
  createTaxEvidenceClient,
  isTaxEvidenceScanPending,
  isTaxEvidenceSubmitted,
  type TaxEvidenceClient,
  type TaxEvidenceDocumentView,
  type TaxEvidencePurposeSlug,
  type TaxEvidenceRequirement,
  taxEvidenceDocumentView,
  taxEvidenceQueryKey,
  taxEvidenceRequirement,
} from "#app/billing/payout-destinations";
import { getDashboardPlatform, paymentsTransport, sha256Hex, uploadPresignedDocument } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { isDocumentReadingPending, toVerificationDocumentReading } from "#app/verification/identity";
import { fleetMarketplaceReadinessQueryKey } from "#app/verification/readiness";
import { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import type { TaxEvidenceDocument, TaxIdentifierType } from "#sdk/gen/payments/v1/tax_evidence_pb";
import { taxProfileCaseQueryKey } from "./tax-profile-client";

const READING_INTERVAL_MS = 2_000;
const SCAN_INTERVAL_MS = 3_000;

const rpc = createClient(OnboardingService, paymentsTransport);

export const createWorkspaceTaxEvidenceClient = (organizationId: string): TaxEvidenceClient =>
  createTaxEvidenceClient(rpc, organizationId);

/**
 * Starts with the organization's key, so invalidating that shorter key reaches the letters of each
 * version. The version becomes a string because query keys are hashed as JSON, which cannot hold a
 * bigint.
 */
export const taxEvidenceProfileQueryKey = (organizationId: string | null, profileVersion: bigint) =>
  [...taxEvidenceQueryKey(organizationId as string), String(profileVersion)] as const;

export type TaxLetter = { file: File; purpose: TaxIdentifierType; profileVersion: bigint };

/** Hands in a tax letter for the details as they are saved now. */
export async function uploadTaxEvidence(
  client: TaxEvidenceClient,
  { file, purpose, profileVersion: expectedProfileVersion }: TaxLetter,
  requestId: string,
) {
  // The checksum is computed before the request goes out, so a file that cannot be read fails
  // before anything is prepared. `document` is kept for its id; the rest describes the upload.
  const { document, ...upload } = await client.prepare({
    requestId,
    purpose,
    expectedProfileVersion,
    filename: file.name,
    contentType: file.type,
    sizeBytes: file.size,
    checksumSha256: await sha256Hex(file),
  });
  // Must finish before `complete`, which tells the platform that the file is there.
  await uploadPresignedDocument(upload, file);
  return client.complete(document.id);
}

/** How the platform shows that it has a letter whose answer got lost. */
export const ifTaxLetterUnanswered = (client: () => TaxEvidenceClient) => ({
  // Only letters that count as submitted are candidates; one that was merely prepared does not
  // prove that the upload got through.
  newIn: async () =>
    (await client().list()).documents.filter((letter) =>
      isTaxEvidenceSubmitted(taxEvidenceDocumentView(letter).status),
    ),
  // Compares purpose and file name, not the content, so two different files with the same name and
  // purpose look alike here.
  isIt: ({ purpose, filename }: TaxEvidenceDocument, sent: Pick<TaxLetter, "file" | "purpose">) =>
    purpose === sent.purpose && filename === sent.file.name,
});

/** When to look again: soon, while the letter that counts is being read or scanned. */
export function taxEvidenceRefetchInterval(proof: TaxEvidenceRequirement | null): number | false {
  // Reading is looked at before scanning: if both are pending, the next look comes after 2,000 ms,
  // not 3,000. When neither is, `false` stops the polling.
  const reading = toVerificationDocumentReading(proof?.document?.reading);
  if (reading && isDocumentReadingPending(reading)) return READING_INTERVAL_MS;
  return isTaxEvidenceScanPending(proof) ? SCAN_INTERVAL_MS : false;
}

/**
 * Takes the first match, so the order of `documents` decides when several letters have the same
 * purpose.
 */
export const taxEvidenceDocumentForPurpose = (
  documents: readonly TaxEvidenceDocumentView[],
  purpose: TaxEvidencePurposeSlug,
): TaxEvidenceDocumentView | null => documents.find((document) => document.purpose === purpose) ?? null;

type TaxEvidenceInput = { organizationId: string | null; profileVersion: bigint; enabled: boolean };

/** The tax letters of an organization. */
export function useOrganizationTaxEvidence({ organizationId, profileVersion, enabled }: TaxEvidenceInput) {
  const queryClient = useQueryClient();
  // Kept until the organization changes, and null without one, which also keeps the query off.
  const client = useMemo(
    () => (organizationId ? createWorkspaceTaxEvidenceClient(organizationId) : null),
    [organizationId],
  );
  // Narrows the client for callers that cannot go on without it, and throws if one is used before
  // there is an organization.
  function needClient(): TaxEvidenceClient {
    if (!client) throw new Error("tax evidence needs a workspace");
    return client;
  }
  const query = useQuery({
    queryKey: taxEvidenceProfileQueryKey(organizationId, profileVersion),
    queryFn: ({ signal }) => needClient().list(signal),
    enabled: enabled && client !== null,
    retry: 1,
    // Worked out again from the latest data, so polling ends by itself once the letter has been
    // read and scanned. Before the first answer there is no interval.
    refetchInterval: ({ state }) => taxEvidenceRefetchInterval(state.data ? taxEvidenceRequirement(state.data) : null),
    meta: { silent: true },
  });
  // Waits for all three invalidations, so the active queries among them have been fetched again
  // when it resolves.
  const changed = async () => {
    const id = organizationId ?? "";
    await Promise.all(
      [taxEvidenceQueryKey(id), fleetMarketplaceReadinessQueryKey(id), taxProfileCaseQueryKey(id)].map((queryKey) =>
        queryClient.invalidateQueries({ queryKey }),
      ),
    );
  };
  const upload = useChange({
    // The caller gives only the file and its purpose. The version comes from the hook's input, so
    // a letter is sent for the same details whose letters are listed.
    send: (letter: Omit<TaxLetter, "profileVersion">, requestId) =>
      uploadTaxEvidence(needClient(), { ...letter, profileVersion }, requestId),
    ifUnanswered: ifTaxLetterUnanswered(needClient),
    onSettled: changed,
  });
  const complete = useChange({
    send: (documentId: string) => needClient().complete(documentId),
    ifUnanswered: "again",
    onSettled: changed,
  });
  // Asks for a new address on each press and opens it outside the app. It changes no letter, so
  // nothing is invalidated afterwards.
  const preview = useChange({
    send: async (documentId: string) => {
      const { url } = await needClient().preview(documentId);
      await getDashboardPlatform().openExternal(new URL(url));
    },
    ifUnanswered: "again",
  });

  // Until the list has loaded, `proof` is null and `documents` is empty, so callers have to look
  // at `query` to tell loading from having no letters. Outdated letters are dropped from
  // `documents`, but `query.data` still holds them.
  return {
    query,
    proof: query.data ? taxEvidenceRequirement(query.data) : null,
    documents: (query.data?.documents ?? []).map(taxEvidenceDocumentView).filter(({ status }) => status !== "outdated"),
    supported: getDashboardPlatform().capabilities.presignedFileTransfers,
    upload,
    complete,
    preview,
  };
}

export type OrganizationTaxEvidence = ReturnType<typeof useOrganizationTaxEvidence>;
