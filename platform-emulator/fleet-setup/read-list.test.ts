/*
 * Checks that lists are read correctly from bytes, once as text in two encodings and once as a
 * small spreadsheet built in memory.
 */
import { strToU8, zipSync } from "fflate";
import { expect, it } from "vitest";
import { readList, readSheetRows } from "./read-list";

// In latin1 the umlauts are bytes that aren't valid UTF-8, so the second run goes through the
// fallback decoder.
it.each(["utf8", "latin1"] as const)("reads a list with umlauts, written as %s", (encoding) => {
  const bytes = Buffer.from("Firma;Straße;Ort\r\nMüller & Söhne;Grüner Weg 3;Köln\r\n", encoding);
  expect(readList(bytes, false)).toMatchObject({
    kind: "customers",
    rows: [{ name: "Müller & Söhne", street: "Grüner Weg 3", city: "Köln", row: 2 }],
  });
});

it("reads days and times of a spreadsheet as they are shown there", () => {
  // Styles in their order: plain, a built-in day, a built-in time, one's own day and time, and an amount of days.
  const styles = `<styleSheet><numFmts count="2">
    <numFmt numFmtId="164" formatCode="[$-407]dd/mm/yyyy\\ hh:mm"/><numFmt numFmtId="165" formatCode="[Red]0.0&quot; days&quot;"/>
    </numFmts><cellStyleXfs count="1"><xf numFmtId="14" fontId="0"/></cellStyleXfs><cellXfs count="5">
    <xf numFmtId="0" fontId="0"/><xf numFmtId="14" fontId="0" applyNumberFormat="1"/><xf numFmtId="20" fontId="0"/>
    <xf numFmtId="164" fontId="0"/><xf numFmtId="165" fontId="0"/></cellXfs></styleSheet>`;
  // The day 46455 is 2027-03-09, and 0.354166… of a day is 510 minutes, thus 08:30. F1 has the
  // style of a day but holds a shared text, which must not be read as a date.
  const sheet = `<worksheet><sheetData><row r="1" spans="1:6"><c r="A1" t="s"><v>0</v></c><c r="B1" s="1"><v>46455</v></c>
    <c r="C1" s="2"><v>0.35416666666666669</v></c><c r="D1" s="3"><v>46455.354166666664</v></c>
    <c r="E1" s="4"><v>2.5</v></c><c r="F1" s="1" t="s"><v>0</v></c></row></sheetData></worksheet>`;
  const files = {
    "xl/styles.xml": styles,
    "xl/sharedStrings.xml": "<sst><si><t>Köln</t></si></sst>",
    "xl/worksheets/sheet1.xml": sheet,
  };
  const bytes = zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(text)])));
  // The amount of days stays 2.5, because the quoted word in its format doesn't count as a date
  // letter.
  expect(readSheetRows(bytes)).toEqual([["Köln", "2027-03-09", "08:30", "2027-03-09 08:30", "2.5", "Köln"]]);
});
