/*
 * Checks three parts of setting up invoicing: the steps derived from open requirements, the
 * reading of stored legal forms, and the reminder settings built from their form.
 */
import { describe, expect, it } from "vitest";
import { legalFormRequiresRegister, parseIssuerLegalForm } from "#app/verification/legal-forms";
import {
  FleetInvoiceSetupRequirement as Requirement,
  FleetInvoiceTaxCheck as TaxCheck,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { fleetInvoiceSetupItems } from "./invoice-setup";
import { reminderFormOf, reminderSettingsOf } from "./reminder-form";

const { COMPANY, EMAIL, MANDATE, VERIFICATION } = Requirement;

// A repeated requirement gives one step. A passed tax check has no text of its own, so an open
// verification falls back to "taxMissing", and a mandate gives no step.
it.each([
  [[EMAIL, COMPANY], TaxCheck.PASSED, ["email", "company"]],
  [[VERIFICATION, VERIFICATION], TaxCheck.VAT_REJECTED, ["vatRejected"]],
  [[VERIFICATION], TaxCheck.PASSED, ["taxMissing"]],
  [[MANDATE], TaxCheck.PASSED, []],
])("turns requirements %j into steps", (requirements, taxCheck, keys) => {
  expect(fleetInvoiceSetupItems({ requirements, taxCheck }).map(({ key }) => key)).toEqual(keys);
});

describe("legal forms", () => {
  // Unknown forms are kept as free text under "other", while an ambiguous one asks for an exact
  // choice.
  it.each([
    [" GmbH ", { selection: "gmbh" }],
    ["sole_proprietorship", { selection: "einzelunternehmen" }],
    ["unincorporated_association", { selection: "other", otherText: "unincorporated_association" }],
    ["gmbh_und_co", { needsExactChoice: true }],
    ["", {}],
  ])("reads %j", (stored, parsed) => {
    expect(parseIssuerLegalForm(stored)).toEqual(parsed);
  });

  it.each([
    ["other", "", true],
    ["other", "freiberufler", false],
    ["gmbh", "", true],
    [undefined, "", false],
  ])("knows whether %j (%j) stands in a register", (selection, otherText, isRegistered) => {
    expect(legalFormRequiresRegister(selection, otherText)).toBe(isRegistered);
  });
});

it("keeps only the reminder texts that somebody wrote, of the stages that there are", () => {
  // Keys join language and stage. The English text is blank, and the third stage lies beyond the
  // two levels chosen below.
  const texts = {
    "de-1": { title: " Erinnerung ", body: "" },
    "en-2": { title: " ", body: "" },
    "de-3": { title: "Letzte Mahnung", body: "" },
  };
  const settings = reminderSettingsOf({ ...reminderFormOf(), levels: "2", texts });
  // The one remaining template has an empty body: a title alone is enough to keep it. The seven
  // days come from the form's defaults.
  expect(settings).toMatchObject({ levels: 2, intervalDays: 7, templates: [{ level: 1, title: "Erinnerung" }] });
});
