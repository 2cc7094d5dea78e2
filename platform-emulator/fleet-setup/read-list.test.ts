import { expect, it } from "vitest";
import { readList } from "./read-list";

it.each(["utf8", "latin1"] as const)("reads a list with umlauts, written as %s", (encoding) => {
  const bytes = Buffer.from("Firma;Straße;Ort\r\nMüller & Söhne;Grüner Weg 3;Köln\r\n", encoding);
  expect(readList(bytes, false)).toMatchObject({
    kind: "customers",
    rows: [{ name: "Müller & Söhne", street: "Grüner Weg 3", city: "Köln", row: 2 }],
  });
});
