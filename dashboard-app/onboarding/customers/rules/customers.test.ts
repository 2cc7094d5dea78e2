/*
 * Pins down how a customer's record is built and read: the slug, the billing address and the
 * metadata. The functions run without a form or a server, and one sample address serves the latter
 * two.
 */
import { expect, it } from "vitest";
import { parseBillingAddress } from "./billing-address";
import { newOrganization } from "./new-organization";
import { buildOrganizationSlug } from "./organization-slug";

// The fixed ending "x1" replaces the random one, which could not be compared. The third name has
// no Latin letter or digit, so only type and ending remain.
it.each([
  ["Müller & Söhne GmbH", "business-mueller-soehne-gmbh-x1"],
  ["Čapek", "business-capek-x1"],
  ["株式会社", "business-x1"],
])("names %s in addresses", (name, slug) => {
  expect(buildOrganizationSlug({ type: "business", name }, "x1")).toBe(slug);
});

const address = { street: "Ring 1", postalCode: "50667", city: "Köln", country: "DE" };

// Spaces and a lower-case country are tidied, while a blank city makes the whole address count as
// missing.
it.each([
  [{ billingAddress: { ...address, street: " Ring 1 ", country: "de" } }, address],
  [{ billingAddress: { ...address, city: " " } }, undefined],
  [{ billingAddress: [address] }, undefined],
  [{}, undefined],
])("reads the billing address of %j", (record, read) => {
  expect(parseBillingAddress(record)).toEqual(read);
});

it("founds an organization with what was given, and nothing besides", () => {
  const given = { type: "business", name: "Bergmann", address } as const;
  const addressLine = "Ring 1, 50667 Köln, Deutschland";
  expect(newOrganization(given).metadata).toEqual({ address, addressLine });
  expect(newOrganization({ ...given, placeId: "p1", vat: "DE1", billingAddress: address }).metadata).toEqual({
    address: { ...address, placeId: "p1" },
    addressLine,
    vat: "DE1",
    billingAddress: address,
  });
});
