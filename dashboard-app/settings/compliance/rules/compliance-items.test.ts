/*
 * Checks the rules that lead from readiness items to drawers and document rows, as plain functions
 * without rendering.
 */
import { expect, it } from "vitest";
import type { ReadinessItem, VerificationDocument } from "#app/verification/readiness";
import { carrierDocumentRows, complianceAction, nextComplianceDrawer } from "./compliance-items";

/**
 * The cast leaves out the other fields of an item, which is enough because these rules read only
 * code and status.
 */
const item = (code: ReadinessItem["code"], status: ReadinessItem["status"]) => ({ code, status }) as ReadinessItem;

it.each([
  ["BUSINESS_VERIFICATION", "missing", false, "ownerOnly"],
  ["BUSINESS_VERIFICATION", "missing", true, "companyCheck"],
  ["BUSINESS_REGISTRATION_DOCUMENT", "pending", false, "verificationReview"],
  ["BUSINESS_REGISTRATION_DOCUMENT", "missing", false, "registrationDocument"],
  ["BANK_PAYOUT_ACCOUNT", "unavailable", true, undefined],
  ["MANUAL_REVIEW", "pending", true, undefined],
] as const)("%s that is %s, for an owner %s", (code, status, isOwner, expected) => {
  const action = complianceAction(item(code, status), isOwner);
  // Folds the result into one word: the drawer's kind if something opens, otherwise the action's
  // own kind, or undefined for null.
  expect(action?.kind === "focus" ? action.drawer.kind : action?.kind).toBe(expected);
});

it("goes on with the next open thing", () => {
  const items = [
    item("BUSINESS_DETAILS", "missing"),
    item("VAT_VALIDATION", "complete"),
    item("TAX_PROFILE", "missing"),
  ];
  expect(nextComplianceDrawer(items, "BUSINESS_DETAILS", true)).toEqual({ kind: "taxProfile" });
  // The slice keeps the item just settled, which is skipped although still missing, and a complete
  // one, so nothing follows.
  expect(nextComplianceDrawer(items.slice(0, 2), "BUSINESS_DETAILS", true)).toBeNull();
});

const licence = {
  documentType: "transport_licence",
  completedAt: "2026-01-01T00:00:00Z",
  createdAt: "2026-01-01T00:00:00Z",
  scanStatus: "clean",
  reviewStatus: "",
} as VerificationDocument;

// Insurance and vehicle registration make two rows. A licence on file or heavy vehicles add the
// third.
it.each([
  [false, [], 2],
  [false, [licence], 3],
  [true, [], 3],
])("with heavy vehicles %s and papers %j there are %i rows", (heavyVehicles, documents, count) => {
  expect(carrierDocumentRows(heavyVehicles, documents)).toHaveLength(count);
});
