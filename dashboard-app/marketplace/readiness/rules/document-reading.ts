/*
 * Turns the wire message of a document reading into plain values with string codes. Tables map
 * enum numbers to codes, lists name the accepted texts, and the exported types are derived from
 * both, so a new entry widens type and conversion together. toVerificationDocumentReading does the
 * conversion and yields null without a known status; verificationReadingProps wraps its result for
 * spreading.
 */
import {
  DocumentReadingFinding as Finding,
  DocumentReadingStatus as Status,
  type DocumentReading as WireReading,
} from "#sdk/gen/payments/v1/verification_document_reading_pb";
import { isoTimeOf } from "./readiness-record";

/**
 * UNSPECIFIED has no entry, which is what makes such a reading come out as null.
 */
const STATUSES = {
  [Status.PENDING]: "pending",
  [Status.READ]: "read",
  [Status.UNREADABLE]: "unreadable",
  [Status.FAILED]: "failed",
} as const;

const FINDINGS = {
  [Finding.NAME_MISMATCH]: "name_mismatch",
  [Finding.EXPIRED]: "expired",
  [Finding.EXPIRING_SOON]: "expiring_soon",
  [Finding.NUMBER_MISMATCH]: "number_mismatch",
  [Finding.DATE_MISMATCH]: "date_mismatch",
  [Finding.UNREADABLE]: "unreadable",
  [Finding.WRONG_DOCUMENT]: "wrong_document",
  [Finding.SUSPECTED_MANIPULATION]: "suspected_manipulation",
} as const;

const READ_FIELDS = [
  "holderName",
  "companyName",
  "registerCourt",
  "registerNumber",
  "validUntil",
  "insurer",
  "licenceNumber",
  "businessActivity",
  "licencePlate",
  "taxNumber",
  "vatId",
  "ibanLast4",
] as const;

/**
 * Compared with the field text of a finding, hence snake_case; READ_FIELDS holds property names of
 * the wire message instead.
 */
const FINDING_FIELDS = [
  "legal_name",
  "account_holder_name",
  "register_number",
  "tax_number",
  "vat_id",
  "iban",
  "valid_until",
] as const;

const PROVIDERS = ["didit", "openai"] as const;

export type DocumentReadingFindingCode = (typeof FINDINGS)[keyof typeof FINDINGS];
export type DocumentReadingFindingField = (typeof FINDING_FIELDS)[number];
export type DocumentReadingFinding = { code: DocumentReadingFindingCode; field: DocumentReadingFindingField | null };

/** What the platform read from a document, and what it found to object to. */
export type VerificationDocumentReading = {
  status: (typeof STATUSES)[keyof typeof STATUSES];
  /** Only what could be read. */
  fields: Partial<Record<(typeof READ_FIELDS)[number], string>>;
  /**
   * A known code with an unlisted field stays in the list with field null.
   */
  findings: DocumentReadingFinding[];
  readAt: string | null;
  provider?: (typeof PROVIDERS)[number];
  providerRequestId?: string;
  manipulationDetail?: string;
};

/** The reading as screens hold it; nothing for a document that was not given to the reader. */
export function toVerificationDocumentReading(wire: WireReading | undefined): VerificationDocumentReading | null {
  // The cast admits a miss, since the wire may carry a number the table lacks. An absent message
  // is looked up as UNSPECIFIED and misses too.
  const status = (STATUSES as Partial<Record<Status, VerificationDocumentReading["status"]>>)[
    wire?.status ?? Status.UNSPECIFIED
  ];
  if (!wire || !status) return null;
  // Absent fields become empty texts, and the filter below drops those, so a value of two blanks
  // leaves no key behind.
  const texts = READ_FIELDS.map((name) => [name, wire.fields?.[name].trim() ?? ""] as const);
  const provider = PROVIDERS.find((name) => name === wire.provider);
  return {
    status,
    fields: Object.fromEntries(texts.filter(([, text]) => text)),
    findings: wire.findings.flatMap((issue) => {
      // A finding whose code is not in the table is dropped whole.
      const code = (FINDINGS as Partial<Record<Finding, DocumentReadingFindingCode>>)[issue.code];
      return code ? { code, field: FINDING_FIELDS.find((name) => name === issue.field) ?? null } : [];
    }),
    readAt: isoTimeOf(wire.readAt),
    ...(provider && { provider }),
    ...(wire.providerRequestId && { providerRequestId: wire.providerRequestId }),
    ...(wire.manipulationDetail && { manipulationDetail: wire.manipulationDetail }),
  };
}

/** To be spread into records that carry a reading only when there is one. */
export function verificationReadingProps(wire: WireReading | undefined): { reading?: VerificationDocumentReading } {
  // Gives an empty object, not a null reading, so a spread adds no key.
  const reading = toVerificationDocumentReading(wire);
  return reading ? { reading } : {};
}

export const isDocumentReadingPending = (reading: VerificationDocumentReading | null | undefined): boolean =>
  reading?.status === "pending";
