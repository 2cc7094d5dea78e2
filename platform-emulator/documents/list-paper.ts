import { PDFDocument, StandardFonts } from "pdf-lib";

const LINES_ON_PAGE = 42;

/** The built-in fonts know only the characters of western Europe. */
const printable = (text: string) => text.normalize("NFC").replace(/[^\u0020-\u00ff…€–•]/g, "?");

/** A paper with a heading and rows of text in columns. */
export async function writeListPaper(title: string, rows: readonly (readonly string[])[]): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  for (let start = 0; start === 0 || start < rows.length; start += LINES_ON_PAGE) {
    const page = pdf.addPage([595, 842]);
    page.drawText(printable(title), { x: 56, y: 780, size: 16, font });
    rows.slice(start, start + LINES_ON_PAGE).forEach((cells, index) => {
      const width = 490 / Math.max(1, cells.length);
      cells.forEach((cell, column) => {
        page.drawText(printable(cell), { x: 56 + column * width, y: 750 - index * 16, size: 10, font });
      });
    });
  }
  return pdf.save();
}
