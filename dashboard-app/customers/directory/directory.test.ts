/*
 * Checks the form rules and the record builders without rendering anything. Records go through
 * crmFormValuesFromRecord and back through a builder or a comparison, which shows what survives
 * the trip.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  CrmAccountSchema,
  CrmAddressSchema,
  CrmPlaceKind,
  CrmPlaceSchema,
  CrmRelationshipType,
} from "#sdk/gen/crm/v1/crm_pb";
import {
  crmFormValuesFromRecord,
  emptyCrmFormValues,
  isCrmCoordinate,
  normalizeOrderEmailSender,
  parseCrmAccountType,
  parseCrmCoordinate,
  textToStringMap,
} from "./rules/crm-form-utils";
import { buildCrmAccount, buildCrmPlace, crmAddressChanged } from "./rules/crm-record-values";

it.each([
  [" Dispo@Kranz.Example ", "dispo@kranz.example"],
  ["kranz.example", "@kranz.example"],
  ["@kranz.example", "@kranz.example"],
  ["kranz", undefined],
  ["di spo@kranz.example", undefined],
  ["a@b@kranz.example", undefined],
  [" ", undefined],
])("takes %j as the sender %j", (typed, sender) => {
  expect(normalizeOrderEmailSender(typed)).toBe(sender);
});

it("reads what somebody typed", () => {
  // The first line splits at "=", so its colon stays in the value until the last line overwrites
  // a. "lost" has no separator and "=empty" no key, so both are dropped.
  expect(textToStringMap("a=b:c\n x : y=z\nvat: DE1\nlost\n=empty\na = d")).toEqual({
    a: "d",
    "x : y": "z",
    vat: "DE1",
  });
  expect(["50,94", " 6.95 ", ""].map(parseCrmCoordinate)).toEqual([50.94, 6.95, 0]);
  expect(isCrmCoordinate("50° N")).toBe(false);
  // 9 is not among the choices and "x" is not a number, so both fall back to 1.
  expect(["3", "9", "x"].map(parseCrmAccountType)).toEqual([3, 1, 1]);
});

it("keeps what a form does not show", () => {
  // Parsed again, the line break would cut this value to "Hof 1". It survives because its text was
  // not edited.
  const account = create(CrmAccountSchema, {
    id: "a",
    etag: "4",
    roles: [CrmRelationshipType.SUBCONTRACTOR],
    billingMetadata: { address_line1: "Hof 1\nTor 2" },
  });
  const accountValues = { ...crmFormValuesFromRecord({ section: "accounts", value: account }), displayName: " Kranz " };
  expect(buildCrmAccount("o", accountValues, account)).toMatchObject({
    ...account,
    ...{ organizationId: "o", type: 1 },
    displayName: "Kranz",
    orderEmailSenders: { senders: [] },
  });

  // HOME is no choice of the form and would turn into CUSTOM if the unchanged kind were parsed.
  const place = create(CrmPlaceSchema, { id: "p", kind: CrmPlaceKind.HOME, isDefaultPickup: true });
  const values = crmFormValuesFromRecord({ section: "places", value: place });
  expect(values.country).toBe("DE");
  expect(buildCrmPlace("o", values, place)).toMatchObject({ id: "p", kind: CrmPlaceKind.HOME, isDefaultPickup: true });
});

it("sees whether an address was changed", () => {
  const value = create(CrmAddressSchema, { city: "Köln", latitude: 50.94, longitude: 6.95 });
  const values = crmFormValuesFromRecord({ section: "addresses", value });
  // A stored address replaces the default country even when its own is empty.
  expect(values.country).toBe("");
  // Outer spaces, a decimal comma and a trailing zero are no change.
  expect(crmAddressChanged(value, { ...values, city: "Köln ", latitude: "50,940" })).toBe(false);
  expect(crmAddressChanged(value, { ...values, latitude: "50.95" })).toBe(true);
  expect(crmAddressChanged(value, emptyCrmFormValues())).toBe(true);
});
