/*
 * Turns the platform's review of a fleet and its papers into plain records, and holds the rules
 * for reading them. A paper's state is worked out from its verdict, its scan and its last valid
 * day, in that order. From several papers of a kind, one is picked as current and perhaps a newer
 * one as its renewal. Status texts are kept as they arrive; the normalizing functions reduce them
 * to known values when a caller needs a closed set.
 */
import { platformNow } from "#app/runtime";
import { type VerificationDocumentReading, verificationReadingProps } from "#app/verification/identity";
import type {
  VerificationCaseEvent,
  FleetVerificationCase as WireCase,
  VerificationDocument as WireDocument,
} from "#sdk/gen/payments/v1/onboarding_pb";
import { isoTimeOf } from "./readiness-record";

const DAY_MS = 86_400_000;
const EXPIRING_DAYS = 30;
/**
 * 25 MiB, that is 25 × 1024 × 1024 bytes; a file of exactly this size still passes.
 */
const MAX_UPLOAD_BYTES = 26_214_400;

const REVIEW_REASONS = ["unreadable", "wrong_document", "expired", "name_mismatch", "incomplete", "other"] as const;
export type VerificationReviewReason = (typeof REVIEW_REASONS)[number];

const CASE_STATUSES = [
  "draft",
  "pending_checks",
  "pending_review",
  "changes_requested",
  "approved",
  "rejected",
] as const;
export type VerificationCaseStatus = (typeof CASE_STATUSES)[number];

const SCAN_STATUSES = ["pending", "clean", "infected", "error"] as const;
export type VerificationScanStatus = (typeof SCAN_STATUSES)[number];

/** Scans after which a file has to be replaced. */
export const FAILED_SCAN_STATUSES: ReadonlySet<string> = new Set<VerificationScanStatus>(["infected", "error"]);

/** A paper that a fleet has handed in. */
export type VerificationDocument = {
  id: string;
  /** For example "handelsregisterauszug" or "liability_insurance". */
  documentType: string;
  filename: string;
  contentType: string;
  sizeBytes: number;
  /**
   * The platform's own text, possibly one that SCAN_STATUSES lacks. Pass it through
   * normalizeVerificationScanStatus before treating it as a closed set.
   */
  scanStatus: string;
  reviewStatus: string;
  /** Nothing while its upload is unfinished. */
  completedAt: string | null;
  /**
   * Decides which paper is newest; one without a time sorts as the oldest.
   */
  createdAt: string | null;
  /** A calendar day. */
  validUntil: string | null;
  reviewReason: VerificationReviewReason | "";
  reviewNote: string;
  reading?: VerificationDocumentReading;
};

/** The platform's review of a fleet, with the papers for it. */
export type FleetVerificationCase = {
  platformAccessStarted: boolean;
  organizationId: string;
  organizationName: string;
  status: string;
  /**
   * Goes back with a VAT retry as the expected version, so it has to come from the case the user
   * is looking at.
   */
  version: number;
  normalizedVatId: string;
  duplicateVatFlag: boolean;
  documents: VerificationDocument[];
  submittedAt: string | null;
  reviewedAt: string | null;
  updatedAt: string | null;
  changeReviewSince: string | null;
  latestReviewReason: string | null;
  history: readonly VerificationCaseEvent[];
  /**
   * Null as long as the platform gives no status for the VAT check.
   */
  vatCheck: { status: string; code: string } | null;
};

/**
 * Compares exactly, so case and spaces matter, and returns the value in its narrow type or
 * undefined, which leaves the fallback to the caller.
 */
const oneOf = <Value extends string>(values: readonly Value[], value: string): Value | undefined =>
  values.find((known) => known === value);

export const normalizeVerificationCaseStatus = (status: string): VerificationCaseStatus =>
  oneOf(CASE_STATUSES, status) ?? "pending_checks";

/**
 * An unknown scan status counts as pending, so it passes for neither clean nor failed.
 */
export const normalizeVerificationScanStatus = (status: string): VerificationScanStatus =>
  oneOf(SCAN_STATUSES, status) ?? "pending";

/**
 * The size is a bigint on the wire and becomes a number. An empty last day becomes null, and a
 * review reason outside the known list becomes an empty text.
 */
export function toVerificationDocument(wire: WireDocument): VerificationDocument {
  return {
    id: wire.id,
    documentType: wire.documentType,
    filename: wire.filename,
    contentType: wire.contentType,
    sizeBytes: Number(wire.sizeBytes),
    scanStatus: wire.scanStatus,
    reviewStatus: wire.reviewStatus,
    completedAt: isoTimeOf(wire.completedAt),
    createdAt: isoTimeOf(wire.createdAt),
    validUntil: wire.validUntil || null,
    reviewReason: oneOf(REVIEW_REASONS, wire.reviewReason) ?? "",
    reviewNote: wire.reviewNote,
    ...verificationReadingProps(wire.reading),
  };
}

export function toFleetVerificationCase(wire: WireCase): FleetVerificationCase {
  const vat = wire.vatValidationResult;
  return {
    platformAccessStarted: wire.platformAccessStarted,
    organizationId: wire.organizationId,
    organizationName: wire.organizationName,
    status: wire.status,
    version: Number(wire.version),
    normalizedVatId: wire.normalizedVatId,
    duplicateVatFlag: wire.duplicateVatFlag,
    documents: wire.documents.map(toVerificationDocument),
    submittedAt: isoTimeOf(wire.submittedAt),
    reviewedAt: isoTimeOf(wire.reviewedAt),
    updatedAt: isoTimeOf(wire.updatedAt),
    changeReviewSince: isoTimeOf(wire.changeReviewSince),
    latestReviewReason: wire.latestReviewReason || null,
    history: wire.history,
    vatCheck: vat?.status ? { status: vat.status, code: vat.code } : null,
  };
}

export type VerificationDocumentState = "declined" | "scanning" | "expired" | "expiring" | "valid" | "uploaded";

/** Whole days left until the end of a calendar day in UTC; 0 on the day itself. NaN for what is no date. */
export const daysUntilValidUntil = (validUntil: string, now = platformNow()): number =>
  Math.floor((Date.parse(`${validUntil}T00:00:00Z`) + DAY_MS - now) / DAY_MS);

/**
 * The order of the checks is the rule. A rejected paper is declined even while its scan is pending
 * or its day has passed, and an accepted one stays scanning until its scan is clean.
 */
export function verificationDocumentStatus(
  { reviewStatus, scanStatus, validUntil }: VerificationDocument,
  now = platformNow(),
): VerificationDocumentState {
  if (reviewStatus === "rejected") return "declined";
  // Covers each status other than clean, infected and error included; FAILED_SCAN_STATUSES tells
  // those two apart.
  if (scanStatus !== "clean") return "scanning";
  const isAccepted = reviewStatus === "accepted";
  // Comparisons with NaN are false, so a paper without a day, or with one that is no date, skips
  // both checks below and ends as valid or uploaded.
  const days = validUntil ? daysUntilValidUntil(validUntil, now) : Number.NaN;
  // Holds for papers not yet accepted too. On 10 June at 15:00, a last day of 9 June ended 0.625
  // days ago, which rounds down to -1.
  if (days < 0) return "expired";
  // Day 30 still counts as expiring, day 31 no longer. A paper awaiting its verdict stays uploaded
  // however near its day is.
  if (isAccepted && days <= EXPIRING_DAYS) return "expiring";
  return isAccepted ? "valid" : "uploaded";
}

/** The paper that counts, and a newer one that is to replace it. */
export function pickCurrentVerificationDocument(
  documents: readonly VerificationDocument[],
  documentTypes: string | readonly string[],
): { current: VerificationDocument | null; renewal: VerificationDocument | null } {
  const types = typeof documentTypes === "string" ? [documentTypes] : documentTypes;
  const createdAt = (document: VerificationDocument) => document.createdAt ?? "";
  // Unfinished uploads never count. The filter also makes a new array, so the sort does not
  // disturb the caller's documents.
  const uploaded = documents
    .filter(({ documentType, completedAt }) => completedAt && types.includes(documentType))
    .sort((a, b) => (createdAt(a) < createdAt(b) ? 1 : createdAt(a) > createdAt(b) ? -1 : 0));
  const [newest = null] = uploaded;
  // The list runs from newest to oldest, so this finds the newest accepted paper.
  const accepted = uploaded.find(({ reviewStatus }) => reviewStatus === "accepted");
  const hasRenewal = accepted && newest && newest !== accepted && newest.reviewStatus !== "accepted";
  // Accepted in May and handed in again in June, the May paper stays current and the June one is
  // the renewal. With none accepted, the newest is current and there is no renewal; with no
  // finished paper, both are null.
  return { current: accepted ?? newest, renewal: hasRenewal ? newest : null };
}

/** Papers for which the fleet names the last day on which they are valid. */
export const isValidityDatedDocumentKind = (documentType: string): boolean =>
  documentType === "liability_insurance" || documentType === "transport_licence";

export const VERIFICATION_FILE_TYPES: readonly string[] = ["application/pdf", "image/jpeg", "image/png"];

/** What is wrong with a file that somebody chose, if anything. */
export function checkVerificationFile({ type, size }: Pick<File, "type" | "size">): "type" | "size" | null {
  // Spaces and capitals are forgiven, so " IMAGE/PNG " passes. The type is checked first, so a
  // file wrong in both ways is reported for its type.
  if (!VERIFICATION_FILE_TYPES.includes(type.trim().toLowerCase())) return "type";
  // An empty file is refused with the same answer as one that is too large.
  return size > 0 && size <= MAX_UPLOAD_BYTES ? null : "size";
}
