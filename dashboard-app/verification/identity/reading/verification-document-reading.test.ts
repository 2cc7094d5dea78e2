/*
 * Pins down how a reading message becomes a dashboard reading, which values a form may take from
 * it, and how polling for a slow reading ends. The messages are built from the generated schema,
 * and polling gets a wait that resolves at once, so the test does not depend on real time.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  DocumentReadingSchema,
  DocumentReadingFinding as Finding,
  VerificationDocumentKind as Kind,
  DocumentReadingStatus as Status,
} from "#sdk/gen/payments/v1/verification_document_reading_pb";
import { pollVerificationDocumentReading } from "./read-verification-document-fields";
import {
  documentReadingFindingKey,
  documentReadingPrefill,
  fillEmptyFields,
  toVerificationDocumentReading,
} from "./verification-document-reading";

const readingOf = (fields: object, findings: { code: Finding; field: string }[] = []) =>
  toVerificationDocumentReading(create(DocumentReadingSchema, { status: Status.READ, fields, findings }));

it("keeps what was found, and findings that it knows", () => {
  const reading = readingOf({ taxNumber: " 12/345 ", vatId: " " }, [
    { code: Finding.NUMBER_MISMATCH, field: "iban" },
    { code: Finding.NUMBER_MISMATCH, field: "size" },
    { code: Finding.NAME_MISMATCH, field: "account_holder_name" },
    { code: 99 as Finding, field: "iban" },
  ]);
  expect(reading).toMatchObject({ status: "read", fields: { taxNumber: "12/345" }, readAt: null });
  expect(reading?.fields).not.toHaveProperty("vatId");
  // Four findings go in and three keys come out: code 99 is unknown and dropped, while the unknown
  // field "size" only loses its field and falls back to the general key.
  expect(reading?.findings.map(documentReadingFindingKey)).toEqual([
    "number_mismatch_iban",
    "number_mismatch",
    "name_mismatch_account_holder_name",
  ]);
  expect(toVerificationDocumentReading(create(DocumentReadingSchema, {}))).toBeNull();
});

it("fills in only what nobody has typed", () => {
  const letter = readingOf({ taxNumber: "12/345", vatId: "DE1" });
  if (!letter) throw new Error("The letter was read");
  const suggested = documentReadingPrefill(Kind.TAX_LETTER, letter);
  // The typed "9" stays, and the blank vatId counts as empty, so only "DE1" is taken.
  expect(fillEmptyFields({ taxNumber: "9", vatId: " " }, suggested)).toEqual({ vatId: "DE1" });
  // Both values are undefined here, which toEqual treats like missing keys.
  expect(documentReadingPrefill(Kind.BANK_PROOF, letter, "  ")).toEqual({});
  expect(documentReadingPrefill(Kind.TAX_LETTER, { ...letter, status: "unreadable" })).toEqual({});
});

it("asks by its id for a reading that takes a moment, and gives up in the end", async () => {
  const asked: (string | undefined)[] = [];
  const answerAfter = (count: number) => async (id?: string) => {
    asked.push(id);
    // The push comes first, so the length includes this call: with a count of 2, the third call is
    // the first to answer READ.
    const status = asked.length > count ? Status.READ : Status.PENDING;
    return { reading: create(DocumentReadingSchema, { status, readingId: "r1" }) };
  };
  const options = { signal: new AbortController().signal, wait: async () => {} };
  expect(await pollVerificationDocumentReading(answerAfter(2), options)).toBeDefined();
  expect(asked).toEqual([undefined, "r1", "r1"]);
  // Both runs record into the same array, so it is emptied before the second count.
  asked.length = 0;
  expect(await pollVerificationDocumentReading(answerAfter(99), options)).toBeUndefined();
  expect(asked).toHaveLength(16);
});
