/*
 * Translates a reading message into plain strings that screens and forms can use, then derives
 * from it the text key of a finding and the values a form may take over. The enum tables act as
 * filters: a number without an entry yields no reading or no finding. A form first asks for the
 * prefill of its document kind and then passes it through the check for empty fields, so that
 * typed text wins.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  type DocumentReading,
  DocumentReadingFinding as Finding,
  VerificationDocumentKind as Kind,
  DocumentReadingStatus as Status,
} from "#sdk/gen/payments/v1/verification_document_reading_pb";

/**
 * Each name is used both as a property of the message's fields and as a key of the result, so it
 * has to exist on the message under the same spelling.
 */
const FIELDS = [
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
 * These are compared with the field name of a finding as it arrives, hence the snake case.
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

/**
 * A status without an entry here, such as that of an empty message, makes the whole reading null.
 */
const STATUSES = {
  [Status.PENDING]: "pending",
  [Status.READ]: "read",
  [Status.UNREADABLE]: "unreadable",
  [Status.FAILED]: "failed",
} as const;

const CODES = {
  [Finding.NAME_MISMATCH]: "name_mismatch",
  [Finding.EXPIRED]: "expired",
  [Finding.EXPIRING_SOON]: "expiring_soon",
  [Finding.NUMBER_MISMATCH]: "number_mismatch",
  [Finding.DATE_MISMATCH]: "date_mismatch",
  [Finding.UNREADABLE]: "unreadable",
  [Finding.WRONG_DOCUMENT]: "wrong_document",
  [Finding.SUSPECTED_MANIPULATION]: "suspected_manipulation",
} as const;

type ValueOf<Values> = Values[keyof Values];
type FindingCode = ValueOf<typeof CODES>;
type FindingField = (typeof FINDING_FIELDS)[number];

/**
 * A null field means that the finding named no field from the list; the finding itself still
 * counts.
 */
export type DocumentReadingFinding = { code: FindingCode; field: FindingField | null };

/** What the platform read from a document, and what it objects to. */
export type VerificationDocumentReading = {
  status: ValueOf<typeof STATUSES>;
  /** Only what was found. */
  fields: Partial<Record<(typeof FIELDS)[number], string>>;
  findings: DocumentReadingFinding[];
  /** An ISO time. */
  readAt: string | null;
  /**
   * Set only when the message names one of these two; any other text leaves the property out.
   */
  provider?: "didit" | "openai";
  providerRequestId?: string;
  manipulationDetail?: string;
};

/** Null when the document was not read. */
export function toVerificationDocumentReading(
  message: DocumentReading | undefined,
): VerificationDocumentReading | null {
  // The cast only satisfies the index type. An unknown or missing status gives undefined at
  // runtime, which the next line turns into null.
  const status = STATUSES[message?.status as keyof typeof STATUSES];
  if (!message || !status) return null;
  // Values are trimmed before the filter, so " 12/345 " is kept as "12/345" and " " disappears. A
  // message without fields gives undefined for every name and ends as an empty record.
  const found = FIELDS.map((name) => [name, message.fields?.[name].trim()] as const).filter(([, value]) => value);
  const { provider, providerRequestId, manipulationDetail } = message;
  return {
    status,
    fields: Object.fromEntries(found),
    findings: message.findings.flatMap((finding) => {
      // An unknown code returns an empty array below, which flatMap removes from the list.
      const code = CODES[finding.code as keyof typeof CODES];
      return code ? { code, field: FINDING_FIELDS.find((field) => field === finding.field) ?? null } : [];
    }),
    readAt: message.readAt ? timestampDate(message.readAt).toISOString() : null,
    ...((provider === "didit" || provider === "openai") && { provider }),
    ...(providerRequestId && { providerRequestId }),
    ...(manipulationDetail && { manipulationDetail }),
  };
}

/** For records that carry a reading only when there is one. */
export function verificationReadingProps(message: DocumentReading | undefined) {
  const reading = toVerificationDocumentReading(message);
  return reading ? { reading } : {};
}

export const isDocumentReadingPending = ({ status }: VerificationDocumentReading): boolean => status === "pending";

/**
 * Only these fields have a number_mismatch text of their own.
 */
const NUMBER_FIELDS = ["register_number", "tax_number", "vat_id", "iban"] as const;

/** The text of a finding, below `documentReading.findings`. */
export function documentReadingFindingKey({ code, field }: DocumentReadingFinding) {
  // This is the one name mismatch with its own text; for other fields the plain code is the key.
  if (code === "name_mismatch" && field === "account_holder_name") return "name_mismatch_account_holder_name";
  // For example, number_mismatch on "iban" gives "number_mismatch_iban", while on "legal_name" it
  // stays "number_mismatch".
  const numberField = NUMBER_FIELDS.find((name) => name === field);
  return code === "number_mismatch" && numberField ? (`number_mismatch_${numberField}` as const) : code;
}

export type DocumentPrefill = Partial<
  Record<
    | "validUntil"
    | "legalName"
    | "registerCourt"
    | "registerNumber"
    | "taxNumber"
    | "vatId"
    | "accountHolderName"
    | "iban",
    string | undefined
  >
>;

/** What a form may take over from a document. */
export function documentReadingPrefill(
  kind: Kind,
  { status, fields }: VerificationDocumentReading,
  iban = "",
): DocumentPrefill {
  // A pending, failed or unreadable document suggests nothing, even if some fields are present.
  if (status !== "read") return {};
  const { validUntil, companyName, registerCourt, registerNumber, taxNumber, vatId, holderName } = fields;
  switch (kind) {
    case Kind.LIABILITY_INSURANCE:
    case Kind.TRANSPORT_LICENCE:
      return { validUntil };
    case Kind.HANDELSREGISTERAUSZUG:
      return { legalName: companyName, registerCourt, registerNumber };
    case Kind.TAX_LETTER:
      return { taxNumber, vatId };
    case Kind.BANK_PROOF:
      // The IBAN comes from the caller, since the reading holds only its last four characters.
      // Blank text becomes undefined and so suggests nothing.
      return { accountHolderName: holderName, iban: iban.trim() || undefined };
    default:
      return {};
  }
}

/** Of what was read, only that for which somebody has not typed anything. */
export function fillEmptyFields<Field extends string>(
  current: Record<Field, string>,
  suggested: Partial<Record<NoInfer<Field>, string | undefined>>,
): Partial<Record<Field, string>> {
  const fields = Object.keys(current) as Field[];
  // Blank counts as empty on both sides: a current " " may be filled, and a suggested " " is not
  // taken.
  const taken = fields.filter((field) => !current[field].trim() && suggested[field]?.trim());
  return Object.fromEntries(taken.map((field) => [field, suggested[field]])) as Partial<Record<Field, string>>;
}
