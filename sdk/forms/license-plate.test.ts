/*
 * Pins down how typed licence plates are cleaned, read as German or foreign, and accepted or
 * refused with a reason. The table sends each input through validateLicensePlate, while the two
 * tests after it call the parser and the display function directly.
 */
import { expect, it } from "vitest";
import { displayLicensePlate, type LicensePlateOptions, parseGermanPlate, validateLicensePlate } from "./license-plate";

type Case = [input: string, options: string | LicensePlateOptions | undefined, display: string, reason?: string];

// Five digits do not fit the German shape, so "B-AB 12345" passes as foreign unless the region is
// DE. "B-AB 0123" does fit it but starts with a zero, so it is refused even for the EU.
it.each<Case>([
  ["b ab 123", undefined, "B-AB 123"],
  ["BAB123", "de-AT", "B-AB 123"],
  ["BA1", undefined, "B-A 1"],
  ["M XY 45 E", undefined, "M-XY 45E"],
  ["m-xy-45-h", undefined, "M-XY 45H"],
  ["B–AB 123", { region: "DE" }, "B-AB 123"],
  ["Ä-AB 1", undefined, "Ä-AB 1"],
  ["B-ÄB 1", undefined, "B-ÄB 1", "format"],
  ["B-AB 0123", { region: "EU" }, "B-AB 0123", "format"],
  ["B-AB 12X", undefined, "B-AB 12X", "format"],
  ["B-AB 12345", undefined, "B-AB 12345"],
  ["B-AB 12345", { region: "DE" }, "B-AB 12345", "format"],
  ["12-ABC-3", "en", "12-ABC-3"],
  ["12-ABC-3", "de", "12-ABC-3", "format"],
  ["ab-123-cd-", { country: "fr" }, "AB-123-CD"],
  ["B AB 123", { country: "AT", region: "DE" }, "B AB 123"],
  ["AB-123-CD", { country: "FRA" }, "AB-123-CD", "format"],
  ["A1", { country: "NL" }, "A1", "format"],
  ["12345678901234567", undefined, "12345678901234567", "too_long"],
  [" -! ", { country: "FR" }, "", "required"],
])("%s with %j is shown as %s (%s)", (input, options, display, reason) => {
  expect(validateLicensePlate(input, options)).toEqual({
    isValid: reason === undefined,
    normalized: display,
    display,
    ...(reason && { reason }),
  });
});

it("reads the parts of a plate without separators", () => {
  // With no separator the last two letters are tried first as the middle group: MÜAB splits into
  // MÜ and AB.
  expect(parseGermanPlate("müab12e")).toEqual({ district: "MÜ", letters: "AB", digits: "12", suffix: "E" });
  expect(parseGermanPlate("123")).toBeNull();
});

it("shortens endless input before it reads it", () => {
  expect(displayLicensePlate("X".repeat(100))).toHaveLength(64);
});
