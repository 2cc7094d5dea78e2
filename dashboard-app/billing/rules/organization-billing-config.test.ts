/*
 * Checks that stored billing settings, once normalized, offer only ways to pay that are switched
 * on, with the default among them. Each table row pairs a stored message with the modes expected
 * from it.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { OrganizationBillingConfigSchema } from "#sdk/gen/payments/v1/invoicing_pb";
import { normalizeOrganizationBillingConfig } from "./organization-billing-config";

it.each([
  [{ allowedBillingModes: ["wallet", "monthly_invoice"], defaultBillingMode: "wallet" }, ["pay_per_order"]],
  [{ invoiceEnabled: true, defaultBillingMode: "monthly_invoice" }, ["monthly_invoice", "pay_per_order"]],
  [
    { walletEnabled: true, allowedBillingModes: ["wallet", "barter", "wallet"], defaultBillingMode: "barter" },
    ["wallet"],
  ],
])("of %j it offers %j, the usual one first", (stored, modes) => {
  const { defaultBillingMode, allowedBillingModes } = normalizeOrganizationBillingConfig(
    create(OrganizationBillingConfigSchema, stored),
  );
  // The Set puts the default in front and drops its second occurrence, so the order of the others
  // is checked too.
  expect([...new Set([defaultBillingMode, ...allowedBillingModes])]).toEqual(modes);
  expect(allowedBillingModes).toContain(defaultBillingMode);
});

it("gives two weeks to pay where nothing is agreed", () => {
  const terms = (statementPaymentTermsDays: number) =>
    normalizeOrganizationBillingConfig(create(OrganizationBillingConfigSchema, { statementPaymentTermsDays }))
      .statementPaymentTermsDays;
  // Zero and a negative number both count as nothing agreed.
  expect([terms(30), terms(0), terms(-1)]).toEqual([30, 14, 14]);
});
