/*
 * Checks when a kind of paper counts as handed in, and that the licence form refuses impossible
 * dates. The rows share one set of papers with deliberate gaps and differ in the category and the
 * conditions around it.
 */
import { expect, it } from "vitest";
import { isDocumentCategoryComplete, licenseAttestationSchema } from "./verification-documents";

const paper = { id: "p1", name: "scan.jpg", size: 1200, uploadedAt: "2026-02-01T08:00:00Z" };
/**
 * The licence back has an empty id and the trade licence lacks its second page, so both categories
 * stay incomplete.
 */
const compliance = {
  profilePhoto: paper,
  driverLicense: { front: paper, back: { ...paper, id: "" } },
  identityDocument: { type: "passport", front: paper, back: paper } as const,
  tradeLicense: { pages: [paper] },
};

it.each([
  { category: "profile_photo", complete: true },
  { category: "profile_photo", hasProfilePhoto: false, complete: false },
  { category: "driver_license", complete: false },
  { category: "identity_document", complete: true },
  { category: "identity_document", identityCheckPassed: false, complete: false },
  { category: "identity_document", uploadedAfter: new Date("2026-02-02"), complete: false },
  { category: "trade_license", complete: false },
  { category: "bank_details", complete: true },
  { category: "vehicle", complete: false },
])("$category is complete: $complete", ({ complete, ...check }) => {
  // A row's own values come last and so can override hasProfilePhoto.
  expect(isDocumentCategoryComplete({ compliance, hasProfilePhoto: true, ...check })).toBe(complete);
});

it("asks for a real expiry date", () => {
  // April has 30 days, so the text has the right form but names no day. The other fields are
  // valid, which leaves exactly one message.
  const licence = { licenseIssuingCountry: "DE", licenseClass: "B", licenseExpiry: "2031-04-31" };
  expect(
    licenseAttestationSchema()
      .safeParse(licence)
      .error?.issues.map((issue) => issue.message),
  ).toEqual(["Enter a valid expiry date."]);
});
