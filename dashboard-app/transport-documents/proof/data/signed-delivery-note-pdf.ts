/*
 * Turns signed delivery notes into one PDF with a portrait page for each note, in the order given.
 * The files are downloaded side by side and brought to PNG or JPEG, the two formats that can be
 * embedded, before the document is begun. One failed download or unreadable picture therefore
 * fails the whole export. The footer is cleaned and shortened once, and its presence decides how
 * much height the pictures get.
 */
import { PDFDocument, type PDFFont, rgb, StandardFonts } from "pdf-lib";
import { downloadPresignedFile } from "#app/runtime";

/**
 * A4 in PDF points, with the origin at the bottom left.
 */
const PAGE_WIDTH = 595.28;
const PAGE_HEIGHT = 841.89;
const MARGIN = 24;
const CONTENT_WIDTH = PAGE_WIDTH - 2 * MARGIN;
const CONTENT_HEIGHT = PAGE_HEIGHT - 2 * MARGIN;
const FOOTER_RESERVE = 28;
const FOOTER_SIZE = 8;
const FOOTER_COLOR = rgb(104 / 255, 117 / 255, 140 / 255);
const JPEG_QUALITY = 0.92;

/** Characters that the standard fonts of PDF know: those of Windows-1252. */
const FOREIGN_CHARACTERS = /[^ -~\u00A0-\u00FF€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/gu;

export type SignedDeliveryNote = { downloadUrl: string; contentType: string };

/** The signed pages of a stop, one to a page, with a small line that says where they come from. */
export async function buildSignedDeliveryNotePdf(
  notes: readonly SignedDeliveryNote[],
  footerText: string,
  download: (url: string) => Promise<Blob> = downloadPresignedFile,
): Promise<Blob> {
  if (notes.length === 0) throw new Error("No signed delivery note artifacts to export");
  const pictures = await Promise.all(notes.map(async (note) => readPicture(note, await download(note.downloadUrl))));
  const document = await PDFDocument.create();
  const font = await document.embedFont(StandardFonts.Helvetica);
  // Foreign characters must go before measuring, because the font throws on text it cannot encode.
  // An empty footer stays empty and reserves no space.
  const footer = fitFooter(footerText.trim().replace(FOREIGN_CHARACTERS, "?"), font);
  const reserve = footer ? FOOTER_RESERVE : 0;
  const availableHeight = CONTENT_HEIGHT - reserve;

  for (const { bytes, isPng } of pictures) {
    const image = await (isPng ? document.embedPng(bytes) : document.embedJpg(bytes));
    const page = document.addPage([PAGE_WIDTH, PAGE_HEIGHT]);
    // The tighter side decides, and small pictures are enlarged too. With a footer, 1000 × 2000
    // gives min(0.547, 765.89 / 2000 = 0.383), so the picture is about 383 × 766 and starts at y =
    // 52, clear of the footer at 24.
    const scale = Math.min(CONTENT_WIDTH / image.width, availableHeight / image.height);
    const [width, height] = [image.width * scale, image.height * scale];
    page.drawImage(image, {
      width,
      height,
      x: MARGIN + (CONTENT_WIDTH - width) / 2,
      y: MARGIN + reserve + (availableHeight - height) / 2,
    });
    if (!footer) continue;
    const x = (PAGE_WIDTH - font.widthOfTextAtSize(footer, FOOTER_SIZE)) / 2;
    page.drawText(footer, { x, y: MARGIN, size: FOOTER_SIZE, font, color: FOOTER_COLOR });
  }
  const bytes = await document.save();
  return new Blob([bytes as Uint8Array<ArrayBuffer>], { type: "application/pdf" });
}

async function readPicture({ contentType }: SignedDeliveryNote, file: Blob) {
  // Parameters are cut off, so "image/png; charset=binary" gives "image/png". Only an empty type
  // falls back to that of the downloaded blob.
  const type = contentType.toLowerCase().split(";")[0]?.trim() || file.type.toLowerCase();
  const isPng = type === "image/png";
  const isKnown = isPng || type === "image/jpeg" || type === "image/jpg";
  // PNG and JPEG bytes go in unchanged; other types must be decodable by the browser, or the
  // export rejects.
  const picture = isKnown ? file : await encodeJpeg(file);
  return { isPng, bytes: await picture.arrayBuffer() };
}

async function encodeJpeg(file: Blob): Promise<Blob> {
  const image = await createImageBitmap(file);
  try {
    // Here document is the page's DOM, not the PDF that bears the same name in the builder.
    const canvas = Object.assign(document.createElement("canvas"), { width: image.width, height: image.height });
    const context = canvas.getContext("2d");
    if (!context) throw new Error("Canvas 2D context is unavailable");
    // JPEG has no transparency, so see-through areas need a ground to lie on.
    context.fillStyle = "white";
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.drawImage(image, 0, 0);
    const encoded = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/jpeg", JPEG_QUALITY));
    if (!encoded) throw new Error("Canvas JPEG encoding failed");
    return encoded;
  } finally {
    // Releases the decoded pixels even when encoding fails.
    image.close();
  }
}

/** A line that is too long ends early. */
function fitFooter(text: string, font: PDFFont): string {
  const fits = (line: string) => font.widthOfTextAtSize(line, FOOTER_SIZE) <= CONTENT_WIDTH;
  if (fits(text)) return text;
  // Tries the longest beginning first and drops one character at a time. Trimming puts the
  // ellipsis right after a letter.
  for (let length = text.length - 1; length > 0; length -= 1) {
    const line = `${text.slice(0, length).trimEnd()}…`;
    if (fits(line)) return line;
  }
  return "…";
}
