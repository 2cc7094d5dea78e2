import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import {
  type ListOrganizationTaxEvidenceResponse,
  type TaxEvidenceDocument,
  TaxEvidenceStatus,
  TaxIdentifierType,
} from "#sdk/gen/payments/v1/tax_evidence_pb";
import type { DocumentReading } from "#sdk/gen/payments/v1/verification_document_reading_pb";

const { PENDING_REVIEW, APPROVED, CHANGES_REQUESTED, UPLOAD_PENDING } = TaxEvidenceStatus;

const statuses = {
  [TaxEvidenceStatus.UNSPECIFIED]: "unknown",
  [UPLOAD_PENDING]: "upload_pending",
  [TaxEvidenceStatus.SCAN_PENDING]: "scan_pending",
  [TaxEvidenceStatus.SCAN_FAILED]: "scan_failed",
  [PENDING_REVIEW]: "pending_review",
  [APPROVED]: "approved",
  [CHANGES_REQUESTED]: "changes_requested",
} as const;
export type TaxEvidenceViewStatus = (typeof statuses)[TaxEvidenceStatus] | "outdated";

export type TaxEvidencePurposeSlug = "tax_number" | "vat_id" | "unknown";

export function taxEvidencePurposeSlug(purpose: TaxIdentifierType): TaxEvidencePurposeSlug {
  if (purpose === TaxIdentifierType.TAX_NUMBER) return "tax_number";
  return purpose === TaxIdentifierType.VAT_ID ? "vat_id" : "unknown";
}

export type TaxEvidenceDocumentView = {
  id: string;
  organizationId: string;
  filename: string;
  contentType: string;
  reviewReason: string;
  manualException: boolean;
  confirmedByVies: boolean;
  purpose: TaxEvidencePurposeSlug;
  status: TaxEvidenceViewStatus;
  /** As in 2026-03-31T09:30:00.000Z. */
  uploadedAt: string | null;
  stateVersion: string;
  canPreview: boolean;
  canComplete: boolean;
  canReview: boolean;
  canWithdraw: boolean;
  reading?: DocumentReading;
};

const isoOf = (time: Timestamp | undefined) => (time ? timestampDate(time).toISOString() : null);

/** A tax letter as screens show it, and what can be done with it. */
export function taxEvidenceDocumentView(document: TaxEvidenceDocument): TaxEvidenceDocumentView {
  const { status, matchesCurrentProfile, manualException, reading } = document;
  return {
    id: document.id,
    organizationId: document.organizationId,
    filename: document.filename,
    contentType: document.contentType,
    reviewReason: document.reviewReason,
    manualException,
    confirmedByVies: document.confirmedByVies,
    purpose: taxEvidencePurposeSlug(document.purpose),
    status: matchesCurrentProfile ? (statuses[status] ?? "unknown") : "outdated",
    uploadedAt: isoOf(document.completedAt ?? document.createdAt),
    stateVersion: String(document.stateVersion),
    canPreview: !manualException && [PENDING_REVIEW, APPROVED, CHANGES_REQUESTED].includes(status),
    canComplete: status === UPLOAD_PENDING,
    canReview: matchesCurrentProfile && status === PENDING_REVIEW,
    canWithdraw: matchesCurrentProfile && status === APPROVED,
    ...(reading && { reading }),
  };
}

/** Which letters a company may hand in, and the one that counts now. */
export type TaxEvidenceRequirement = {
  acceptedPurposes: TaxIdentifierType[];
  document: TaxEvidenceDocument | null;
};

export function taxEvidenceRequirement({
  acceptedPurposes,
  documents,
}: Pick<ListOrganizationTaxEvidenceResponse, "acceptedPurposes" | "documents">): TaxEvidenceRequirement | null {
  if (acceptedPurposes.length === 0) return null;
  const accepted = acceptedPurposes.map(taxEvidencePurposeSlug);
  const counts = (document: TaxEvidenceDocument) => {
    const { status, purpose } = taxEvidenceDocumentView(document);
    return status !== "outdated" && accepted.includes(purpose);
  };
  return { acceptedPurposes, document: documents.find(counts) ?? null };
}

/** What a new upload is taken for, unless the user says otherwise. */
export function selectedTaxEvidencePurpose({ acceptedPurposes, document }: TaxEvidenceRequirement): TaxIdentifierType {
  const held = document && taxEvidencePurposeSlug(document.purpose);
  return (
    acceptedPurposes.find((purpose) => taxEvidencePurposeSlug(purpose) === held) ??
    acceptedPurposes[0] ??
    TaxIdentifierType.TAX_NUMBER
  );
}

export const isTaxEvidenceScanPending = (requirement: TaxEvidenceRequirement | null): boolean =>
  Boolean(requirement?.document) &&
  taxEvidenceDocumentView(requirement?.document as TaxEvidenceDocument).status === "scan_pending";

export const isTaxEvidenceSubmitted = (status: TaxEvidenceViewStatus): boolean =>
  status === "scan_pending" || status === "pending_review" || status === "approved";
