import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { isTaxEvidenceSubmitted, taxEvidenceDocumentView, taxEvidenceQueryKey } from "#app/billing/payout-destinations";
import { useChange } from "#app/runtime/changes";
import { documentReadingPrefill, fillEmptyFields, useDocumentReadingOnPick } from "#app/verification/identity";
import { fleetMarketplaceReadinessQueryKey } from "#app/verification/readiness";
import { type ListOrganizationTaxEvidenceResponse, TaxIdentifierType } from "#sdk/gen/payments/v1/tax_evidence_pb";
import { VerificationDocumentKind } from "#sdk/gen/payments/v1/verification_document_reading_pb";
import type { TaxProfileCase } from "../rules/tax-profile";
import type { TaxProfileForm } from "../rules/tax-profile-form";
import { taxProfileCaseQueryKey } from "./tax-profile-client";
import {
  createWorkspaceTaxEvidenceClient,
  ifTaxLetterUnanswered,
  type TaxLetter,
  taxEvidenceProfileQueryKey,
  uploadTaxEvidence,
} from "./use-organization-tax-evidence";

type HeldLetter = { file: File; purpose: TaxIdentifierType };

type TaxProofInput = {
  organizationId: string;
  /** The form as it is by then: somebody may type while a letter is being read. */
  readForm: () => TaxProfileForm;
  onPrefill: (changes: Partial<TaxProfileForm>) => void;
};

/** Whether a letter was handed in that counts for the saved details. */
export const isProofSubmitted = ({ documents }: Pick<ListOrganizationTaxEvidenceResponse, "documents">): boolean =>
  documents.some((document) => isTaxEvidenceSubmitted(taxEvidenceDocumentView(document).status));

/** A tax letter that was chosen before the details are saved, and goes along with them. */
export function useTaxProof({ organizationId, readForm, onPrefill }: TaxProofInput) {
  const queryClient = useQueryClient();
  const reading = useDocumentReadingOnPick(organizationId);
  const [held, setHeld] = useState<HeldLetter | null>(null);
  const upload = useChange({
    send: (letter: TaxLetter, requestId) =>
      uploadTaxEvidence(createWorkspaceTaxEvidenceClient(organizationId), letter, requestId),
    ifUnanswered: ifTaxLetterUnanswered(() => createWorkspaceTaxEvidenceClient(organizationId)),
  });

  function pick(letter: HeldLetter) {
    setHeld(letter);
    const { taxNumber, vatId } = readForm();
    reading.read({
      file: letter.file,
      kind: VerificationDocumentKind.TAX_LETTER,
      typed: { taxNumber, vatId },
      onResult: ({ reading: read }) => {
        const form = readForm();
        const suggested = documentReadingPrefill(VerificationDocumentKind.TAX_LETTER, read);
        const taken = fillEmptyFields({ taxNumber: form.taxNumber, vatId: form.vatId }, suggested);
        const changes = {
          ...(form.hasTaxNumber && taken.taxNumber && { taxNumber: taken.taxNumber }),
          ...(form.hasVatId && taken.vatId && { vatId: taken.vatId }),
        };
        if (Object.keys(changes).length === 0) return;
        onPrefill(changes);
        reading.markPrefilled();
      },
    });
  }

  /** Hands in the letter for details that were just saved. Answers whether the platform has what it wants. */
  async function handIn({ profile }: TaxProfileCase): Promise<boolean> {
    if (!organizationId || !profile) return true;
    const version = BigInt(profile.version);
    const client = createWorkspaceTaxEvidenceClient(organizationId);
    if (held) {
      const isNumberSaved = held.purpose === TaxIdentifierType.TAX_NUMBER ? profile.taxNumber : profile.vatId;
      try {
        if (isNumberSaved) await upload.mutateAsync({ ...held, profileVersion: version });
      } finally {
        // Saved details take their letters themselves: a refused one must not come along with the next save.
        setHeld(null);
        reading.clear();
      }
    }
    const evidence = await client.list();
    queryClient.setQueryData(taxEvidenceProfileQueryKey(organizationId, version), evidence);
    await Promise.all(
      [
        taxEvidenceQueryKey(organizationId),
        fleetMarketplaceReadinessQueryKey(organizationId),
        taxProfileCaseQueryKey(organizationId),
      ].map((queryKey) => queryClient.invalidateQueries({ queryKey })),
    );
    return evidence.acceptedPurposes.length === 0 || isProofSubmitted(evidence);
  }

  return { held, pick, handIn, reading };
}
