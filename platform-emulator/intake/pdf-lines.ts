import { inflateSync } from "node:zlib";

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

function unpack(content: string): string {
  try {
    return inflateSync(Buffer.from(content, "latin1")).toString("latin1");
  } catch {
    return content;
  }
}
