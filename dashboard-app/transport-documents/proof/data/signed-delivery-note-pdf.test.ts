import { decodePDFRawStream, PDFArray, PDFDocument, PDFRawStream } from "pdf-lib";
import { expect, it } from "vitest";
import { buildSignedDeliveryNotePdf } from "./signed-delivery-note-pdf";

/** Four points wide and three high. */
const PICTURE = "iVBORw0KGgoAAAANSUhEUgAAAAQAAAADCAIAAAA7ljmRAAAADklEQVR4nGP4jwQYcHIAu4cj3ZP55DwAAAAASUVORK5CYII=";

/**
 * The blob has no type, so the builder has to learn from the note that this is a PNG.
 */
const download = async () => new Blob([Uint8Array.from(atob(PICTURE), (letter) => letter.charCodeAt(0))]);

/**
 * Returns the decoded drawing operators of each page as one string, in page order.
 */
async function contentsOf(file: Blob): Promise<string[]> {
  const document = await PDFDocument.load(await file.arrayBuffer());
  return document.getPages().map((page) => {
    const contents = page.node.Contents();
    return (contents instanceof PDFArray ? contents.asArray() : [])
      .map((entry) => document.context.lookup(entry))
      .map((stream) => (stream instanceof PDFRawStream ? decodePDFRawStream(stream).decode() : []))
      .map((bytes) => new TextDecoder("latin1").decode(Uint8Array.from(bytes)))
      .join("\n");
  });
}

/**
 * The parameter after the semicolon must not keep the type from being recognised.
 */
const note = { downloadUrl: "https://files/1", contentType: "image/png; charset=binary" };
const hexOf = (text: string) => [...text].map((letter) => letter.charCodeAt(0).toString(16).toUpperCase()).join("");

it("puts each signed page on a page of its own, as large as it goes", async () => {
  const [first, ...others] = await contentsOf(await buildSignedDeliveryNotePdf([note, note, note], "", download));
  expect(others).toHaveLength(2);
  // The width limits a 4 × 3 picture: 547.28 / 4 = 136.82, so it is 410.46 high and starts at 24 +
  // (793.89 - 410.46) / 2 = 215.715.
  expect(first).toMatch(/1 0 0 1 24 215\.7\d* cm/);
  expect(first).toMatch(/547\.28 0 0 410\.4\d* 0 0 cm/);
});

it("says below where the pages come from, in characters that every reader knows", async () => {
  const [page = ""] = await contentsOf(await buildSignedDeliveryNotePdf([note], " Köln → 12 ", download));
  // The arrow is outside Windows-1252 and turns into a question mark, while ö stays; the outer
  // spaces are trimmed.
  expect(page).toContain(`<${hexOf("Köln ? 12")}>`);
  const [long = ""] = await contentsOf(await buildSignedDeliveryNotePdf([note], "Lindenallee ".repeat(40), download));
  // An ellipsis, right after a letter.
  expect(long).toMatch(/(?!20)..85>/);
  await expect(buildSignedDeliveryNotePdf([], "", download)).rejects.toThrow("No signed delivery note artifacts");
});
