/*
 * Pins the rules for tax forms and turnover notices with plain values, without rendering or
 * requests. Each table row names only what differs from a valid base object, so the row shows what
 * causes its result.
 */
import { expect, it } from "vitest";
import { smallBusinessTurnoverNotice } from "./small-business-notice";
import type { SmallBusinessTurnover } from "./tax-profile";
import { EMPTY_TAX_PROFILE_FORM, resolveInitialTaxIdentifiers, validateTaxProfileForm } from "./tax-profile-form";

it.each([
  [{}, ["identifier_choice_required"]],
  [{ hasVatId: true, vatId: "  " }, ["vat_id_required"]],
  [{ hasVatId: true, vatId: "123456789" }, ["vat_id_format"]],
  [{ hasVatId: true, vatId: "de 123 456 789", hasTaxNumber: true }, ["tax_number_required"]],
  [{ hasTaxNumber: true, taxNumber: "12/345/67890", taxTreatment: "exempt" }, ["exemption_reason_required"]],
  [{ hasTaxNumber: true, taxNumber: "12/345/67890", taxTreatment: "small_business" }, []],
] as const)("checks %j", (form, issues) => {
  // `toEqual` compares the whole list, so an additional issue or another order fails as well.
  expect(validateTaxProfileForm({ ...EMPTY_TAX_PROFILE_FORM, ...form })).toEqual(issues);
});

it("begins with what the organization has said elsewhere", () => {
  // The numbers lie in different places: the nested `tax.vatId` has to win over the `vat` beside
  // it, while the tax number exists only under its German name.
  const metadata = JSON.stringify({ tax: { vatId: "DE1" }, steuernummer: "12/3", vat: "DE2" });
  const begin = (given: { metadata: unknown; fallbackVatId?: string }) => {
    const { taxNumber, vatId } = resolveInitialTaxIdentifiers({ profile: null, ...given });
    return [taxNumber, vatId];
  };
  expect(begin({ metadata })).toEqual(["12/3", "DE1"]);
  // A VAT ID handed in directly beats both and loses its spaces.
  expect(begin({ metadata, fallbackVatId: " DE3 " })).toEqual(["12/3", "DE3"]);
  // Broken JSON gives an empty start instead of an error.
  expect(begin({ metadata: "{" })).toEqual(["", ""]);
});

/**
 * Last year's 2,600,000 is over its limit of 2,500,000, while this year's 900,000 is far below
 * 10,000,000. The base case is therefore exceeded because of last year.
 */
const turnover: SmallBusinessTurnover = {
  status: "exceeded",
  year: 2026,
  previousYearNetCents: 2_600_000,
  currentYearNetCents: 900_000,
  previousYearLimitCents: 2_500_000,
  currentYearLimitCents: 10_000_000,
  businessStartedOn: "",
  unresolvedDocumentCount: 0,
  documentReviewRequired: false,
};

// The second row sits exactly on last year's limit, which moves the notice to this year.
it.each([
  [{}, { status: "exceeded", year: 2025, netCents: 2_600_000, canSwitchToStandard: true }],
  [{ previousYearNetCents: 2_500_000 }, { year: 2026, netCents: 900_000, limitCents: 10_000_000 }],
  [{ status: "approaching_limit" }, { netCents: 900_000, limitCents: 2_500_000, canSwitchToStandard: false }],
  [{ documentReviewRequired: true }, { status: "document_review", canSwitchToStandard: false }],
  [{ status: "details_required" }, { needsBusinessStartDate: true, tone: "warning" }],
] as const)("tells a small business of %j", (fields, notice) => {
  // `toMatchObject` checks only the fields that a row names.
  expect(smallBusinessTurnoverNotice({ ...turnover, ...fields }, true)).toMatchObject(notice);
});

it("leaves a small business in peace that stays below its limits", () => {
  expect(smallBusinessTurnoverNotice({ ...turnover, status: "within_limits" }, true)).toBeNull();
  expect(smallBusinessTurnoverNotice(null, true)).toBeNull();
});
