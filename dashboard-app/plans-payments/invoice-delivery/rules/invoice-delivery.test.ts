/*
 * Checks the Leitweg-ID parser and the form rules built on it. The tables pair an input with the
 * one problem expected, and the form cases start from the same empty stored preferences with a few
 * fields changed.
 */
import { expect, it } from "vitest";
import { EInvoiceFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import { deliveredFormat, eInvoiceFormFromPreferences, validateLeitwegId } from "./e-invoice-form";
import { parseLeitwegId } from "./leitweg-id";

const VALID = "04011000-1234512345-06";

// Each bad id passes the checks that come before the one it names. The padded case has 47
// characters, one over the limit, and is reported for its length although it also has too many
// parts.
it.each([
  [" 04011000-1234512345-06 ", undefined],
  ["991-abc-26", "checksum"],
  ["", "required"],
  ["04-1", "length"],
  [`${"1-2-3-4".padEnd(47, "5")}`, "length"],
  ["04-1-2-3", "structure"],
  ["0401-12345-06", "coarse_address"],
  ["17011000-12345-06", "coarse_address"],
  ["04011000-12_45-06", "fine_address"],
  ["04011000-12345-6", "check_digits"],
  ["04011000-1234512345-07", "checksum"],
])("checks %j", (text, reason) => {
  expect(parseLeitwegId(text)).toMatchObject({ isValid: !reason, normalized: text.trim().toUpperCase() });
  expect(parseLeitwegId(text).reason).toBe(reason);
});

const { AUTOMATIC, ZUGFERD, XRECHNUNG } = EInvoiceFormat;
const stored = { formatPreference: ZUGFERD, leitwegId: "", buyerReference: "" };

it("knows public buyers by their Leitweg-ID", () => {
  // Lower case input shows that the id is normalized before it is judged.
  const form = eInvoiceFormFromPreferences({ ...stored, leitwegId: VALID.toLowerCase() });
  expect(form).toMatchObject({ publicSector: true, formatPreference: XRECHNUNG });
  expect(deliveredFormat(form)).toBe("xrechnung_xml");
});

it.each([
  [{ publicSector: true }, { error: "leitweg_required" }],
  [{ publicSector: true, leitwegId: "04-1" }, { error: "leitweg_invalid" }],
  [{ formatPreference: XRECHNUNG, buyerReference: "  " }, { error: "buyer_reference_required" }],
  [
    { formatPreference: AUTOMATIC, buyerReference: "  " },
    { values: { formatPreference: AUTOMATIC, buyerReference: "" } },
  ],
  [{ publicSector: true, leitwegId: VALID }, { values: { formatPreference: XRECHNUNG, leitwegId: VALID } }],
])("validates %j", (change, result) => {
  // The changes are laid over a finished form, so they can combine fields in ways that loading
  // would not produce.
  expect(validateLeitwegId({ ...eInvoiceFormFromPreferences(stored), ...change })).toMatchObject(result);
});
