/*
 * Runs the business schema and the required phone field on raw form texts, and checks both the
 * normalized values and the exact messages that come out.
 */
import { expect, it } from "vitest";
import { registrationFieldMessages as messages } from "#sdk/forms";
import { BUSINESS_ORGANIZATION_SCHEMA, requiredPhoneField } from "./index";

const business = { name: "Bergmann", street: "Ring 1", postalCode: "50667", city: "Köln", country: "de" };

// A blank optional field comes out as undefined, not as an empty text. The number without a
// country code is read as German.
it.each([
  [
    { phone: " ", vat: "" },
    { phone: undefined, vat: undefined },
  ],
  [
    { phone: "030 9876543", vat: "de29481736" },
    { phone: "+49309876543", vat: "DE29481736" },
  ],
])("takes a business with %j", (contact, taken) => {
  expect(BUSINESS_ORGANIZATION_SCHEMA().parse({ ...business, ...contact })).toEqual({
    ...business,
    country: "DE",
    ...taken,
  });
});

// Spaces inside a VAT number are refused here; checkCompany strips them before it calls the
// schema.
it.each([
  [{ phone: "12" }, messages.phoneInvalid],
  [{ vat: "DE 29481736" }, messages.vatInvalid],
  [{ vat: "D".repeat(21) }, messages.vatInvalid],
  [{ name: "x".repeat(121) }, messages.organizationNameTooLong],
  [{ name: " " }, "Name?"],
])("refuses a business with %j", (change, says) => {
  const result = BUSINESS_ORGANIZATION_SCHEMA({ organizationNameRequired: "Name?" }).safeParse({
    ...business,
    ...change,
  });
  // Comparing the whole list also proves that one mistake yields one message.
  expect(result.error?.issues.map(({ message }) => message)).toEqual([says]);
});

// The second text has 12 + 20 + 4 = 36 characters, one more than allowed; trimming doesn't touch
// inner spaces.
it.each([
  ["", messages.phoneRequired],
  [`+49309876543${" ".repeat(20)}9999`, messages.phoneInvalid],
])("needs a phone number, not %j", (text, says) => {
  expect(requiredPhoneField(messages).safeParse(text).error?.issues[0]?.message).toBe(says);
});
