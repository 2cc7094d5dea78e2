import { platformNow } from "#app/runtime";
import {
  type BankProof,
  type PayoutDestination,
  PayoutDestinationStatus,
  ProofUploadStatus,
} from "#sdk/gen/payments/v1/payout_destination_pb";
import type { DocumentReading } from "#sdk/gen/payments/v1/verification_document_reading_pb";

const proofStatuses = {
  [ProofUploadStatus.UNSPECIFIED]: "missing",
  [ProofUploadStatus.UPLOAD_PENDING]: "upload_pending",
  [ProofUploadStatus.SCAN_PENDING]: "scan_pending",
  [ProofUploadStatus.SCAN_FAILED]: "scan_failed",
  [ProofUploadStatus.READY]: "ready",
} as const;
export type BankProofStatus = (typeof proofStatuses)[ProofUploadStatus];

export const bankProofStatus = (proof: BankProof | undefined): BankProofStatus =>
  (proof && proofStatuses[proof.status]) ?? "missing";

export const anyBankProofScanPending = (destinations: readonly PayoutDestination[]): boolean =>
  destinations.some(({ proof }) => bankProofStatus(proof) === "scan_pending");

export type PayoutDestinationViewStatus =
  "draft" | "pending_review" | "waiting" | "verified" | "rejected" | "superseded" | "review_required";

export type PayoutDestinationView = {
  id: string;
  organizationId: string;
  revision: number;
  accountHolderName: string;
  maskedIban: string;
  status: PayoutDestinationViewStatus;
  /** In milliseconds since 1970. */
  usableAfter: number | null;
  reviewNote: string;
  /** What is to be put right; empty unless the account was rejected. */
  correctionNote: string;
  proofExceptionReason: string;
  stateVersion: bigint;
  proof: {
    id: string;
    filename: string;
    contentType: string;
    status: BankProofStatus;
    reading?: DocumentReading;
  } | null;
  proofStatus: BankProofStatus;
  needsProof: boolean;
};

/** A bank account as screens show it. It changes with time alone: a verified account is first waited for. */
export function payoutDestinationStatusView(
  destination: PayoutDestination,
  now = platformNow(),
): PayoutDestinationView {
  const { id, organizationId, revision, accountHolderName, reviewNote, proofExceptionReason, stateVersion } =
    destination;
  const { proof } = destination;
  const usableAfter = destination.usableAfter ? Number(destination.usableAfter.seconds) * 1000 : null;
  const status = viewStatus(destination.status, usableAfter, now);
  const proofStatus = bankProofStatus(proof);
  return {
    id,
    organizationId,
    revision,
    accountHolderName,
    reviewNote,
    proofExceptionReason,
    stateVersion,
    maskedIban: `${destination.bankCountry} •••• ${destination.ibanLast4}`,
    usableAfter,
    status,
    correctionNote: status === "rejected" ? reviewNote : "",
    proof: proof
      ? {
          id: proof.id,
          filename: proof.filename,
          contentType: proof.contentType,
          status: proofStatus,
          ...(proof.reading && { reading: proof.reading }),
        }
      : null,
    proofStatus,
    needsProof:
      status === "pending_review" && !proofExceptionReason && proofStatus !== "ready" && proofStatus !== "scan_pending",
  };
}

function viewStatus(
  status: PayoutDestinationStatus,
  usableAfter: number | null,
  now: number,
): PayoutDestinationViewStatus {
  switch (status) {
    case PayoutDestinationStatus.DRAFT:
      return "draft";
    case PayoutDestinationStatus.PENDING_REVIEW:
      return "pending_review";
    case PayoutDestinationStatus.VERIFIED:
      if (usableAfter === null) return "review_required";
      return usableAfter > now ? "waiting" : "verified";
    case PayoutDestinationStatus.REJECTED:
      return "rejected";
    case PayoutDestinationStatus.SUPERSEDED:
      return "superseded";
    default:
      return "review_required";
  }
}
