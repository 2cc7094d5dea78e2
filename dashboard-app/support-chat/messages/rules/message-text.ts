import { LinkifyIt } from "linkify-it";
import { webAddress } from "./ai-call-to-action";

export type TextPiece = string | { href: string; label: string };

// Only whole addresses: a missing space after a full stop must not make a link.
const linkify = new LinkifyIt({ fuzzyLink: false, fuzzyEmail: false, fuzzyIP: false });

/** A text with its web addresses as links. */
export function splitLinks(text: string): TextPiece[] {
  const pieces: TextPiece[] = [];
  let end = 0;
  for (const { index, lastIndex, url, text: written } of linkify.match(text) ?? []) {
    const href = webAddress(url);
    if (!href) continue;
    pieces.push(text.slice(end, index), { href, label: written.replace(/^https?:\/\/(?:www\.)?|\/$/g, "") });
    end = lastIndex;
  }
  return joinTexts([...pieces, text.slice(end)]);
}

/** Takes out the address to which the button below the text leads anyway. */
export function withoutAddress(pieces: readonly TextPiece[], address: string): TextPiece[] {
  if (!URL.canParse(address)) return [...pieces];
  const placeOf = (href: string) => new URL(href).origin + new URL(href).pathname;
  const place = placeOf(address);
  const kept: TextPiece[] = [];
  for (const piece of pieces) {
    const before = kept.at(-1);
    if (typeof piece === "string" || placeOf(piece.href) !== place) kept.push(piece);
    else if (typeof before === "string") kept[kept.length - 1] = before.replace(/[\s:]+$/, "");
  }
  return joinTexts(kept);
}

function joinTexts(pieces: readonly TextPiece[]): TextPiece[] {
  const joined: TextPiece[] = [];
  for (const piece of pieces) {
    const before = joined.at(-1);
    if (piece === "") continue;
    if (typeof piece === "string" && typeof before === "string") joined[joined.length - 1] = before + piece;
    else joined.push(piece);
  }
  return joined;
}

/**
 * The line with which mail programs begin what they quote. The lookahead keeps to the first "schrieb": trying each one would take
 * for ever in a line that is full of them.
 */
const QUOTE_BEGINS =
  /^(?:>|On .+ wrote:|Am (?=(.+? schrieb ))\1.*:|-{2,} ?(?:Original Message|Ursprüngliche Nachricht)|_{8,}|(?:From|Von): .+@)/m;

/** An e-mail's own text and what it quotes. */
export function splitEmailQuote(text: string): { body: string; quoted: string } {
  const start = text.search(QUOTE_BEGINS);
  const body = start > 0 ? text.slice(0, start).trim() : "";
  return body ? { body, quoted: text.slice(start).trim() } : { body: text, quoted: "" };
}
