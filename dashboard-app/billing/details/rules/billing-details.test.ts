/*
 * Checks the rules for billing details without a form or network: how they are read from metadata,
 * filled from an address and written back, and how a refused invoice request becomes a text key.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { ORDERS_ERROR_DOMAIN } from "#sdk/errors";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import {
  initialBillingDetails,
  invoiceRecipient,
  missingBillingDetails,
  readBillingDetails,
  withBillingDetails,
} from "./billing-details";
import { invoiceRefusalKey } from "./invoice-refusal";

const details = { name: "Bergmann Küchen", street: "Ring 1", postalCode: "50667", city: "Köln", country: "DE" };

// Broken JSON, a list in place of an object, and fields that hold no usable text all count as
// nothing stored. A record that lacks only its name is kept and takes "GmbH".
it.each([
  ["{", null],
  [{ billingDetails: [] }, null],
  [{ billingDetails: { name: " ", city: 5 } }, null],
  [JSON.stringify({ billingDetails: { ...details, name: "" } }), { ...details, name: "GmbH" }],
])("reads %j", (metadata, expected) => {
  expect(readBillingDetails(metadata, "GmbH")).toEqual(expected);
});

it("begins with the organization's address and keeps its other data", () => {
  const { name, ...address } = details;
  const metadata = { address, vat: "DE1" };
  expect(initialBillingDetails(metadata, name)).toEqual(details);
  // A full address is enough for a recipient though no details are stored. With only a VAT number,
  // the name and the default country are there, but street, postal code and city are missing,
  // hence null.
  expect([metadata, { vat: "DE1" }].map((data) => invoiceRecipient(data, name))).toEqual([details, null]);
  expect(missingBillingDetails({ ...details, city: " ", country: "" })).toEqual(["city", "country"]);
  // The space after "Köln" is trimmed on writing, so the result equals the plain details.
  const saved = withBillingDetails(metadata, { ...details, city: "Köln " });
  expect(saved).toEqual({ ...metadata, billingDetails: details });
  expect(withBillingDetails(saved, null)).toEqual(metadata);
});

it.each([
  ["ORDER_NOT_COMPLETED", Code.FailedPrecondition, "order_not_completed"],
  ["ALREADY_ISSUED", Code.FailedPrecondition, "already_issued"],
  ["SOMETHING_NEW", Code.FailedPrecondition, "unknown"],
  ["", Code.PermissionDenied, "forbidden"],
  ["", Code.Unavailable, "unknown"],
])("%s with code %s is refused as %s", (reason, code, key) => {
  // Without a reason no error detail is attached, so the last two rows reach the fallback that
  // goes by the status code.
  const info = { desc: ErrorInfoSchema, value: { reason, domain: ORDERS_ERROR_DOMAIN } };
  expect(invoiceRefusalKey(new ConnectError("refused", code, undefined, reason ? [info] : []))).toBe(key);
});
