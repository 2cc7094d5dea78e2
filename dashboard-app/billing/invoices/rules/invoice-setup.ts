/*
 * Turns the open requirements of a fleet into steps to show, each with a text key and the area
 * where it is settled. The tax check matters only for the verification requirement, where it says
 * what exactly is wrong.
 */
import {
  type FleetInvoiceSetup,
  FleetInvoiceSetupRequirement as Requirement,
  FleetInvoiceTaxCheck as TaxCheck,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";

export type SetupFix = "company" | "tax" | "bank";

const TAX_CHECK_KEYS = {
  [TaxCheck.MISSING]: "taxMissing",
  [TaxCheck.PENDING]: "vatPending",
  [TaxCheck.VAT_REJECTED]: "vatRejected",
  [TaxCheck.UNCHECKED]: "vatUnchecked",
  [TaxCheck.EXEMPTION_REASON_MISSING]: "exemptionReasonMissing",
  [TaxCheck.BLOCKED]: "taxBlocked",
  [TaxCheck.TAX_NUMBER_INVALID]: "taxNumberInvalid",
} as const;

export type SetupKey = (typeof TAX_CHECK_KEYS)[keyof typeof TAX_CHECK_KEYS] | "company" | "email" | "bank" | "settings";
export type SetupItem = { key: SetupKey; fix: SetupFix };

/**
 * Returns null for a requirement that gives the user no step.
 */
function setupItem(requirement: Requirement, taxCheck: TaxCheck): SetupItem | null {
  switch (requirement) {
    case Requirement.COMPANY:
      return { key: "company", fix: "company" };
    case Requirement.EMAIL:
      return { key: "email", fix: "company" };
    case Requirement.TAX:
      return { key: "taxMissing", fix: "tax" };
    case Requirement.BANK:
      return { key: "bank", fix: "bank" };
    case Requirement.VERIFICATION:
      // The cast allows a lookup with a check that has no entry, such as PASSED; the result is
      // then undefined and "taxMissing" steps in.
      return { key: TAX_CHECK_KEYS[taxCheck as keyof typeof TAX_CHECK_KEYS] ?? "taxMissing", fix: "tax" };
    case Requirement.MANDATE:
      return null;
    default:
      // A requirement not listed above still shows up as a general step instead of vanishing.
      return { key: "settings", fix: "bank" };
  }
}

/** What a fleet has to do before its first invoice, each thing once. */
export function fleetInvoiceSetupItems({
  requirements,
  taxCheck,
}: Pick<FleetInvoiceSetup, "requirements" | "taxCheck">): SetupItem[] {
  // The empty array makes flatMap drop a null.
  const items = requirements.flatMap((requirement) => setupItem(requirement, taxCheck) ?? []);
  // Compares keys, not requirements: TAX, and VERIFICATION with a missing tax check, both give
  // "taxMissing", and the first one stays in its place.
  return items.filter(({ key }, index) => items.findIndex((item) => item.key === key) === index);
}

/** Details that are there already, but wrong, are changed rather than added. */
export const isCorrection = (key: SetupKey): boolean =>
  ["vatRejected", "vatUnchecked", "vatPending", "taxNumberInvalid", "settings"].includes(key);
