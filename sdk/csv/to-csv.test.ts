/*
 * Checks the exact text for one row, with the byte order mark in front and CRLF behind. The text
 * "-5" gets an apostrophe, but the number -5 stays a number.
 */
import { expect, it } from "vitest";
import { toCsv } from "./to-csv";

it.each([
  [["=1+2", 3, null], ";", "'=1+2;3;"],
  [["-5", -5, "@home", "\tx"], ";", "'-5;-5;'@home;'\tx"],
  [["a;b", 'say "hi"', "two\nlines"], ";", '"a;b";"say ""hi""";"two\nlines"'],
  [["a;b", "a,b"], ",", 'a;b,"a,b"'],
  [["Halle 3;=1+2", "a,-b\n@c"], ",", `Halle 3;'=1+2,"a,'-b\n'@c"`],
  [['Halle 3,"=1+2'], ";", `"Halle 3,""'=1+2"`],
  [['=HYPERLINK("x")'], ";", `"'=HYPERLINK(""x"")"`],
])("writes %j with %j", (cells, separator, line) => {
  expect(toCsv([cells], separator)).toBe(`\uFEFF${line}\r\n`);
});
