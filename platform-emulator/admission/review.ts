import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import type { VerificationDocument } from "#sdk/gen/payments/v1/onboarding_pb";
import { BillingProfileStatus } from "#sdk/gen/payments/v1/payments_common_pb";
import { PayoutDestinationStatus, ProofUploadStatus } from "#sdk/gen/payments/v1/payout_destination_pb";
import { TaxEvidenceStatus } from "#sdk/gen/payments/v1/tax_evidence_pb";
import { DocumentReadingStatus } from "#sdk/gen/payments/v1/verification_document_reading_pb";
import type { Backend } from "../backend";
import { notify } from "../notifications/notify";
import { ownersOf } from "../orders/orderers";
import { admissionRecords, hasPassed } from "./admission-records";
import { readDocument } from "./document-reader";
import { openIdentityChecks } from "./identity-checks";

const SCAN_MS = 3_000;
const READING_MS = 5_000;
/** The platform's people are quick here. */
const REVIEW_MS = 20_000;

/** Such a file does not pass the scan. */
const isInfected = (filename: string) => /virus/i.test(filename);
/** Nobody can read such a file, so the reviewers ask for a better one. */
const isUnreadable = (filename: string) => /blurred|unscharf/i.test(filename);

/** Whoever has handed in his details was promised to hear of it. */
const DECISIONS = {
  approved: {
    kind: "fleet_verification.approved",
    text: {
      de: ["Ihre Angaben sind geprüft", "Sie können jetzt Aufträge vom Marktplatz übernehmen."],
      en: ["Your details are approved", "You can take marketplace orders now."],
    },
  },
  declined: {
    kind: "fleet_verification.changes_requested",
    text: {
      de: ["Bitte korrigieren Sie Ihre Angaben", "Ein Dokument lässt sich nicht lesen."],
      en: ["Please correct your details", "A document cannot be read."],
    },
  },
} satisfies Record<string, Omit<Parameters<typeof notify>[2], "data">>;

/** Brings a company's papers and its review up to the time of the platform's clock. */
export function settleReview(backend: Backend, organizationId: string): void {
  const { store, clock } = backend;
  const records = admissionRecords(backend);
  const now = clock.now();
  const held = records.caseOf(organizationId);

  for (const document of held.documents) {
    if (document.scanStatus === "pending" && hasPassed(document.completedAt, SCAN_MS, now)) {
      document.scanStatus = isInfected(document.filename) ? "infected" : "clean";
    }
    if (
      document.reading?.status === DocumentReadingStatus.PENDING &&
      hasPassed(document.completedAt, READING_MS, now)
    ) {
      document.reading = readDocument(backend, organizationId, document.id, document.documentType, {
        validUntil: document.validUntil,
      }).reading;
    }
  }
  for (const evidence of store.taxEvidence.list(organizationId)) {
    if (evidence.status === TaxEvidenceStatus.SCAN_PENDING && hasPassed(evidence.completedAt, SCAN_MS, now)) {
      const { SCAN_FAILED, PENDING_REVIEW } = TaxEvidenceStatus;
      evidence.status = isInfected(evidence.filename) ? SCAN_FAILED : PENDING_REVIEW;
    }
  }
  for (const { proof } of store.payoutDestinations.list(organizationId)) {
    const scannedSince = proof && store.values.get(`bank-proof/${proof.id}`);
    if (proof?.status === ProofUploadStatus.SCAN_PENDING && now.getTime() - Number(scannedSince) >= SCAN_MS) {
      proof.status = isInfected(proof.filename) ? ProofUploadStatus.SCAN_FAILED : ProofUploadStatus.READY;
    }
  }

  // What an approved fleet hands in later is decided by itself.
  if (held.status === "approved") {
    decide(backend, organizationId, (sinceMs) => now.getTime() - sinceMs >= REVIEW_MS);
  }
  if (held.status !== "pending_review" || !hasPassed(held.submittedAt, REVIEW_MS, now)) return;
  const unread = held.documents.filter(({ filename, reviewStatus }) => !reviewStatus && isUnreadable(filename));
  if (unread.length > 0) decline(unread);
  // A fleet is approved once everybody has confirmed his identity.
  else if (openIdentityChecks(backend, organizationId) > 0) return;
  else approve(backend, organizationId);
  held.status = unread.length > 0 ? "changes_requested" : "approved";
  held.latestReviewReason = unread.length > 0 ? "Bitte laden Sie ein Dokument hoch, das sich lesen lässt." : "";
  held.reviewedAt = timestampFromDate(now);
  records.touch(held);
  const { kind, text } = unread.length > 0 ? DECISIONS.declined : DECISIONS.approved;
  for (const userId of ownersOf(backend, organizationId))
    notify(backend, userId, { kind, text, data: { organizationId } });
}

/** Lets the reviewers go on, also while nobody of the fleet looks. */
export function settleReviews(backend: Backend): void {
  for (const { organizationId, status } of backend.store.verificationCases.list()) {
    if (status === "pending_review") settleReview(backend, organizationId);
  }
}

function decline(documents: VerificationDocument[]): void {
  for (const document of documents) Object.assign(document, { reviewStatus: "rejected", reviewReason: "unreadable" });
}

/** Everything that a company has handed in holds from now on. */
export function approve(backend: Backend, organizationId: string): void {
  const taxCase = admissionRecords(backend).taxCaseOf(organizationId);
  if (taxCase.profile) taxCase.status = BillingProfileStatus.VERIFIED;
  decide(backend, organizationId, () => true);
}

/** Decides on the papers and the bank account that the reviewers have seen by now. */
function decide(backend: Backend, organizationId: string, isSeen: (sinceMs: number) => boolean): void {
  const { store, clock } = backend;
  const isPaperSeen = ({ completedAt }: Pick<VerificationDocument, "completedAt">) =>
    completedAt !== undefined && isSeen(timestampMs(completedAt));
  for (const document of admissionRecords(backend).caseOf(organizationId).documents) {
    if (document.scanStatus !== "clean" || document.reviewStatus || !isPaperSeen(document)) continue;
    if (isUnreadable(document.filename)) decline([document]);
    else document.reviewStatus = "accepted";
  }
  for (const evidence of store.taxEvidence.list(organizationId)) {
    const isOpen = evidence.status === TaxEvidenceStatus.PENDING_REVIEW;
    if (isOpen && isPaperSeen(evidence)) evidence.status = TaxEvidenceStatus.APPROVED;
  }
  const [latest] = newestDestinations(backend, organizationId);
  // Another account than the one that was approved waits for a proof.
  const isProven = latest?.proof?.status === ProofUploadStatus.READY;
  const provenMs = isProven ? Number(store.values.get(`bank-proof/${latest.proof?.id}`)) : Number.NaN;
  if (latest?.status === PayoutDestinationStatus.PENDING_REVIEW && isSeen(provenMs)) {
    latest.status = PayoutDestinationStatus.VERIFIED;
    latest.usableAfter = timestampFromDate(clock.now());
    latest.stateVersion += 1n;
  }
}

export const newestDestinations = ({ store }: Pick<Backend, "store">, organizationId: string) =>
  store.payoutDestinations.list(organizationId).sort((a, b) => b.revision - a.revision);
