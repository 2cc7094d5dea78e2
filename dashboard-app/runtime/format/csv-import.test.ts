/*
 * Covers both steps of an import: decoding a file within its byte limit, and splitting the text
 * into a header and data rows.
 */
import { describe, expect, it } from "vitest";
import { parseCsv, readCsvFile } from "./csv-import";

describe("reading an uploaded list", () => {
  // In the second case a lone "\r" ends the header, a quoted line break stays in its cell, and ";"
  // separates nothing. In the third, tabs in the header make the comma in the address plain text.
  it.each([
    [
      "\uFEFFplate,driver\r\nK-TR 12, Jana \r\n",
      [
        ["plate", "driver"],
        ["K-TR 12", "Jana"],
      ],
    ],
    ['a,b\r"x\r\ny","1 ""2"""\n,,\n\n3;4', [["a", "b"], ["x\r\ny", '1 "2"'], ["3;4"]]],
    [
      "\uFEFFaddress\tnote\r\nHafenstr. 1, Köln\t\r\n",
      [
        ["address", "note"],
        ["Hafenstr. 1, Köln", ""],
      ],
    ],
    ["only,header", [["only", "header"]]],
  ])("%j", (text, [header, ...rows]) => {
    expect(parseCsv(text, 3)).toEqual({ header, rows });
  });

  // A blank line follows each data row, so 500 rows pass only if blank lines aren't counted.
  const rows = (count: number) => `name\n${"x\n\n".repeat(count)}`;
  it("counts data rows up to the limit", () => expect(parseCsv(rows(500), 500).rows).toHaveLength(500));

  it.each([
    [rows(501), { code: "too-many-rows", limit: 500, message: "CSV cannot contain more than 500 data rows" }],
    ['a,"b', { code: "malformed", message: "Malformed CSV: unterminated quoted field" }],
    [" \n,,\n", { code: "empty", message: "Empty CSV" }],
  ])("refuses %#", (text, error) => {
    expect(() => parseCsv(text, 500)).toThrow(expect.objectContaining(error));
  });

  it("looks at the size first", async () => {
    const file = new Blob(["a,b"]);
    await expect(readCsvFile(file, 3)).resolves.toBe("a,b");
    // Little-endian UTF-16 with its mark; a zero high byte is enough because these letters lie
    // below 256.
    const utf16 = [0xff, 0xfe, ...[..."Käufer"].flatMap((letter) => [letter.charCodeAt(0), 0])];
    await expect(readCsvFile(new Blob([new Uint8Array(utf16)]), 99)).resolves.toBe("Käufer");
    await expect(readCsvFile(file, 2)).rejects.toThrow("CSV file must be 2 bytes or smaller");
    // One byte over 2 × 1,048,576.
    await expect(readCsvFile(new Blob(["x".repeat(2_097_153)]), 2_097_152)).rejects.toThrow("2 MiB or smaller");
  });
});
