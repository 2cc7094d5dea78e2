/*
 * Covers access to invoicing, the way a customer's details travel to a business partner and back,
 * and the texts that errors turn into. Everything runs on plain objects and generated messages,
 * without a server.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { describe, expect, it } from "vitest";
import { CrmAccountSchema } from "#sdk/gen/crm/v1/crm_pb";
import { fleetInvoicingAccess, withFleetInvoicingProfile } from "./fleet-invoicing-access";
import { customerFromCrmAccount, customerToBillingMetadata } from "./invoice-customer";
import { type InvoiceTranslator, mapFleetInvoiceError } from "./invoice-error";

describe("access", () => {
  // By default an owner of a fleet whose plan has invoicing. The case is spread last, so it
  // replaces single fields of that organization.
  const status = (organization: object) => ({
    activeOrganizationId: "f1",
    missingOrgTypes: [],
    organizations: [{ id: "f1", type: "fleet", role: "owner, fleet_dispatcher", ...organization }],
    organizationEntitlements: [{ module: "invoicing", enabled: true }],
  });
  const enabled = { fleetProfile: { invoicing: "enabled" } };

  // The metadata comes once as JSON text and once as an object. The business has the switch on and
  // still gets nothing, because the type is checked before anything else.
  it.each([
    ["an owner", { metadata: JSON.stringify(enabled) }, { included: true, enabled: true, canManage: true }],
    ["a dispatcher", { role: "fleet_dispatcher" }, { included: true, enabled: false, canManage: false }],
    ["a business", { type: "business", metadata: enabled }, { included: false, enabled: false, canManage: false }],
  ])("of %s", (_who, organization, access) => {
    expect(fleetInvoicingAccess(status(organization))).toEqual(access);
  });

  it("keeps what else stands in the metadata, also what this version cannot read", () => {
    // The size "huge" survives because the raw profile is kept underneath, while version 2 gives
    // way to the 1 that is written.
    const stored = JSON.stringify({ phone: "1", fleetProfile: { version: 2, size: "huge", usageMode: "both" } });
    expect(withFleetInvoicingProfile(stored, true, "now")).toEqual({
      phone: "1",
      fleetProfile: { version: 1, size: "huge", usageMode: "both", invoicing: "enabled", updatedAt: "now" },
    });
    // "[]" is valid JSON, so it is the check for a plain object that refuses it.
    expect(() => withFleetInvoicingProfile("[]", true, "now")).toThrow("Unreadable organization metadata");
  });
});

it("keeps a customer's details with the business partner and reads them back", () => {
  const account = create(CrmAccountSchema, { id: "a1", displayName: "Holzwerk" });
  const customer = customerFromCrmAccount(account);
  expect(customer).toMatchObject({ crmAccountId: "a1", legalName: "Holzwerk", address: { countryCode: "DE" } });
  const billingMetadata = customerToBillingMetadata(customer);
  expect(billingMetadata).toMatchObject({ country_code: "DE", invoice_format: "zugferd", vat_id: "" });
  // The name came from displayName at first. It was then written as legal_name, so the second
  // reading finds it there and yields the same customer.
  expect(customerFromCrmAccount({ ...account, billingMetadata })).toEqual(customer);
});

const t = ((key: string) => key) as unknown as InvoiceTranslator;

// The first two errors carry no code of their own, so their text alone has to lead to the reason.
// The aborted one has a reason without an entry and falls back to its code, and Internal has
// neither. A plain error with an unlisted message is shown as it is.
it.each([
  [new ConnectError("[failed_precondition] ISSUER: issuer bank details are required"), "errors.issuerBank"],
  [new ConnectError("customer: the address is incomplete"), "errors.customerDetails"],
  [new ConnectError("[aborted] STALE: something new", Code.Aborted), "errors.conflict"],
  [new ConnectError("something new", Code.Internal), "error"],
  [new Error("Invalid quantity"), "invalidQuantity"],
  [new Error("The saved invoice was not returned."), "The saved invoice was not returned."],
  ["no error at all", "error"],
])("explains %s", (error, text) => {
  expect(mapFleetInvoiceError(error, t)).toBe(text);
});
