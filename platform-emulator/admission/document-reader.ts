/*
 * Reads an uploaded paper the way a document service would: the lines of the PDF are searched for
 * tax number, VAT id and IBAN, and what is found is compared with what the company typed. The
 * result is a reading with its findings, and beside it the full IBAN, of which the reading itself
 * holds just the last four characters.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { TypedCompanyDetailsSchema } from "#sdk/gen/payments/v1/onboarding_pb";
import {
  type DocumentReading,
  DocumentReadingSchema,
  DocumentReadingStatus,
  DocumentReadingFinding as Finding,
} from "#sdk/gen/payments/v1/verification_document_reading_pb";
import type { Backend } from "../backend";
import { pdfLines } from "../intake/pdf-lines";
import { admissionRecords } from "./admission-records";

type Typed = MessageInitShape<typeof TypedCompanyDetailsSchema>;

const VAT_ID = /\bDE\d{9}\b/;
const TAX_NUMBER = /\b\d{2,3}\/\d{3,4}\/\d{4,5}\b/;
/**
 * Takes the IBAN with or without spaces between groups of four, and a shorter last group: DE02
 * 1203 0000 0000 2020 51 is four groups and the rest 51.
 */
const IBAN = /\b[A-Z]{2}\d{2}(?: ?[\dA-Z]{4}){3,7}(?: ?[\dA-Z]{1,3})?\b/;

/**
 * Makes spelling irrelevant for the comparison: DE 123 456 789 and de123456789 come out the same.
 */
const plain = (text: string | undefined) => (text ?? "").replaceAll(/[^\p{L}\d]/gu, "").toLowerCase();

/** What stands in an uploaded document, compared with what the company says of itself. */
export function readDocument(
  backend: Backend,
  organizationId: string,
  fileId: string,
  documentType: string,
  typed: Typed,
): { reading: DocumentReading; iban: string } {
  return readContent(backend, organizationId, backend.storage.read(fileId) ?? new Uint8Array(), documentType, typed);
}

export function readContent(
  backend: Backend,
  organizationId: string,
  content: Uint8Array,
  documentType: string,
  typed: Typed,
): { reading: DocumentReading; iban: string } {
  const { profile } = admissionRecords(backend).companyOf(organizationId);
  const text = pdfLines(content).join("\n");
  const find = (pattern: RegExp) => pattern.exec(text)?.[0] ?? "";
  const iban = find(IBAN).replaceAll(" ", "");
  // Only the numbers come from the text. Both names are the profile's and the end date is the
  // typed one, so no finding arises from them.
  const fields = {
    companyName: profile?.legalName ?? "",
    holderName: profile?.legalName ?? "",
    taxNumber: find(TAX_NUMBER),
    vatId: find(VAT_ID),
    validUntil: documentType === "liability_insurance" ? (typed.validUntil ?? "") : "",
    ibanLast4: iban.slice(-4),
  };
  const compared: [typedText: string | undefined, read: string, field: string][] = [
    [typed.taxNumber, fields.taxNumber, "tax_number"],
    [typed.vatId, fields.vatId, "vat_id"],
    [typed.iban, iban, "iban"],
  ];
  const findings = compared
    .filter(([typedText, read]) => typedText && read && plain(typedText) !== plain(read))
    .map(([, , field]) => ({ code: Finding.NUMBER_MISMATCH, field }));
  const reading = create(DocumentReadingSchema, {
    status: DocumentReadingStatus.READ,
    fields,
    findings,
    readAt: timestampFromDate(backend.clock.now()),
    provider: "didit",
  });
  return { reading, iban };
}
