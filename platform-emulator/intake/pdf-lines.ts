import { inflateSync } from "node:zlib";
import { pointOf, toPlaceRecord } from "../maps/place";
import { geocode } from "../maps/place-search";

const STREAM = /stream\r?\n([\s\S]*?)\r?\nendstream/g;
const SHOWN_TEXT = /(?:<([\da-f]+)>|\(((?:\\.|[^\\)])*)\))\s*Tj/gi;

/** The lines of text in a PDF, as far as simple writers make them; nothing for scans. */
export function pdfLines(bytes: Uint8Array): string[] {
  const file = Buffer.from(bytes).toString("latin1");
  return [...file.matchAll(STREAM)].flatMap(([, content = ""]) =>
    [...unpack(content).matchAll(SHOWN_TEXT)].map(([, digits, plain = ""]) =>
      digits ? Buffer.from(digits, "hex").toString("latin1") : plain.replace(/\\(.)/g, "$1"),
    ),
  );
}

/** The addresses that a PDF names, from the pickup to the last delivery. */
export const pdfPlaces = (bytes: Uint8Array) =>
  pdfLines(bytes).flatMap((line) => {
    const place = /\d{5} \p{L}/u.test(line) ? geocode(line.replace(/^\d+\. /, "")) : undefined;
    return place?.street ? [{ address: toPlaceRecord(place, "de").formatted_address, ...pointOf(place) }] : [];
  });

function unpack(content: string): string {
  try {
    return inflateSync(Buffer.from(content, "latin1")).toString("latin1");
  } catch {
    return content;
  }
}
