import { inflateSync } from "node:zlib";
import { pointOf, toPlaceRecord } from "../maps/place";
import { geocode } from "../maps/place-search";
import { dayIn, timeIn } from "./day-and-time";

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

/** A transport as a PDF names it: its addresses from the pickup to the last delivery, and when it begins. */
export function readPdfTransport(bytes: Uint8Array) {
  const lines = pdfLines(bytes).map((line) => ({ line, place: placeIn(line) }));
  const places = lines.flatMap(({ place }) => place ?? []);
  // What stands above the pickup is the day on which the paper was written.
  const fromPickup = lines.slice(lines.findIndex(({ place }) => place));
  const { line: begin = "" } = fromPickup.find(({ line }) => dayIn(line) && timeIn(line)) ?? {};
  return { places, pickupDate: dayIn(begin) ?? "", pickupTime: timeIn(begin) ?? "" };
}

function placeIn(line: string) {
  const place = /\d{5} \p{L}/u.test(line) ? geocode(line.replace(/^\d+\. /, "")) : undefined;
  return place?.street ? { address: toPlaceRecord(place, "de").formatted_address, ...pointOf(place) } : undefined;
}

function unpack(content: string): string {
  try {
    return inflateSync(Buffer.from(content, "latin1")).toString("latin1");
  } catch {
    return content;
  }
}
