/*
 * Checks what `organizationChanges` would send after an edit. Each case builds the form from the
 * stored record and overrides a few fields, so the expected object holds the effect of that edit
 * alone.
 */
import { expect, it } from "vitest";
import {
  ORGANIZATION_FIELDS,
  type OrganizationForm,
  organizationChanges,
  organizationForm,
} from "./organization-changes";

const address = { street: "Emdener Straße 9", city: "Köln", postalCode: "50735", country: "DE" };
const billingAddress = { street: "Postfach 3", postalCode: "50670", city: "Köln", country: "DE" };
const { business, fleet } = ORGANIZATION_FIELDS;

/**
 * Title, field set, stored metadata, edits, expected result. Metadata are expected whole, not as a
 * difference. In "the town", "Bonn " is trimmed, `placeId` goes because the address changed, and
 * the stored `addressLine` is built anew.
 */
const cases: [string, typeof fleet, object, Partial<OrganizationForm>, object][] = [
  ["nothing but spaces", business, { phone: "+49221" }, { name: " Bergmann ", phone: " +49221 " }, {}],
  ["the last detail", fleet, { phone: "+49221" }, { phone: "" }, { metadata: null }],
  [
    "another name and short name",
    business,
    {},
    { name: "Küchen", slug: "kuechen" },
    { name: "Küchen", slug: "kuechen" },
  ],
  ["a fleet's short name", fleet, {}, { slug: "other" }, {}],
  ["no logo", fleet, {}, { logo: " " }, { logo: null }],
  ["a fleet's billing address", fleet, { billingAddress }, { billingAddress: undefined }, {}],
  [
    "a business's billing address",
    business,
    { vat: "DE1", billingAddress },
    { billingAddress: undefined },
    { metadata: { vat: "DE1" } },
  ],
  [
    "the colour",
    fleet,
    { fleetProfile: { version: 1 } },
    { brandColor: "#1D4ED8" },
    { metadata: { fleetProfile: { version: 1 }, brandColor: "#1d4ed8" } },
  ],
  ["no colour", fleet, { brandColor: "#1d4ed8", vat: "DE1" }, { brandColor: "#1d4" }, { metadata: { vat: "DE1" } }],
  [
    "the town",
    business,
    { address: { ...address, placeId: "p" }, addressLine: "old" },
    { city: "Bonn " },
    { metadata: { address: { ...address, city: "Bonn" }, addressLine: "Emdener Straße 9, 50735 Bonn, Deutschland" } },
  ],
  ["nothing, with a known place", business, { address: { ...address, placeId: "p" } }, {}, {}],
];

it.each(cases)("sends %s", (_, fields, metadata, change, expected) => {
  // Metadata are stored as JSON text here, so each case also runs the parsing.
  const current = {
    name: "Bergmann",
    slug: "bergmann",
    logo: "https://x.example/l.png",
    metadata: JSON.stringify(metadata),
  };
  // `toEqual` ignores keys that are undefined but not those that are null, so a cleared logo or
  // emptied metadata must really arrive as null.
  expect(organizationChanges({ ...organizationForm(current), ...change }, current, fields)).toEqual(expected);
});
