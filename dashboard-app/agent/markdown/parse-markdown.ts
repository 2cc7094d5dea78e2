/**
 * Turns an answer into plain data in two stages. parseAgentMarkdown walks the lines with one
 * cursor and builds blocks whose strings still hold their inline marks. parseAgentInline then
 * splits one such string into plain text and spans, calling itself through spanOf for what lies
 * inside strong and emphasis. A line of no known form ends up in a paragraph, and characters of no
 * known form stay in a plain string.
 */
export type CellAlignment = "left" | "center" | "right" | undefined;

/** The pieces of an answer, in the small dialect that the agent writes. */
export type MarkdownBlock =
  | { kind: "code"; text: string }
  | { kind: "heading"; level: number; text: string }
  | { kind: "rule" }
  | { kind: "table"; head: string[]; align: CellAlignment[]; rows: string[][] }
  | { kind: "list"; ordered: boolean; start: number; items: string[] }
  | { kind: "quote"; lines: string[] }
  | { kind: "paragraph"; lines: string[] };

/**
 * Whatever follows the backticks on the line, such as a language name, is ignored.
 */
const FENCE = /^\s*```/;
/**
 * White space after the marks is required, so `#tag` stays text, while the title itself may be
 * missing.
 */
const HEADING = /^\s{0,3}(#{1,6})\s+(\S.*)?$/;
/** The marks that may end a heading, too. Looked for only where they begin: what strangers write can be long. */
const HEADING_END = /(?<!#)#+$/;
const RULE = /^\s*(?:-{3,}|\*{3,}|_{3,})\s*$/;
/**
 * With nine digits at most, the number converts to an exact integer.
 */
const ORDERED = /^\s*(\d{1,9})[.)]\s+(.*)$/;
const BULLET = /^\s*[-*•]\s+(.*)$/;
const QUOTE = /^\s*>\s?(.*)$/;
/**
 * A bare `---` fits this too, which is why isTableStart also asks for a pipe in both lines.
 */
const DELIMITERS = /^\s*\|?\s*:?-{2,}:?\s*(?:\|\s*:?-{2,}:?\s*)*\|?\s*$/;

/**
 * Drops one outer pipe at either end before splitting, so `| 1 | 2 |` and `1 | 2` both give `1`
 * and `2`.
 */
const cellsOf = (line: string): string[] =>
  line
    .trim()
    .replace(/^\||\|$/g, "")
    .split("|")
    .map((cell) => cell.trim());

const isTableStart = (line: string, next: string | undefined): boolean =>
  line.includes("|") && (next?.includes("|") ?? false) && DELIMITERS.test(next ?? "");

/**
 * Decides where a paragraph ends. It has to know the same forms as the branches of
 * parseAgentMarkdown; a form missing here would be swallowed by the paragraph above it.
 */
const startsBlock = (line: string, next: string | undefined): boolean =>
  [FENCE, HEADING, RULE, ORDERED, BULLET, QUOTE].some((form) => form.test(line)) || isTableStart(line, next);

/**
 * Both colons are looked for first, as `:-:` would otherwise pass for right. `:--` gives left, and
 * `--` gives undefined.
 */
function alignmentOf(cell: string): CellAlignment {
  if (cell.startsWith(":") && cell.endsWith(":")) return "center";
  if (cell.endsWith(":")) return "right";
  return cell.startsWith(":") ? "left" : undefined;
}

/**
 * Every branch has to move the cursor on, or the loop would not end. The list and quote branches
 * leave that to takeWhile, which is sure to take the first line because the branch has just tested
 * it with the same pattern.
 */
export function parseAgentMarkdown(text: string): MarkdownBlock[] {
  const lines = text.replace(/\r\n?/g, "\n").split("\n");
  const blocks: MarkdownBlock[] = [];
  let at = 0;

  /** The following lines for as long as each gives something. */
  function takeWhile(read: (line: string, next: string | undefined) => string | undefined): string[] {
    const taken: string[] = [];
    for (; at < lines.length; at += 1) {
      // An empty string counts as found, so blank lines in code and empty quote lines are kept.
      // The line that ends the run is left for the main loop.
      const found = read(lines[at] ?? "", lines[at + 1]);
      if (found === undefined) break;
      taken.push(found);
    }
    return taken;
  }

  while (at < lines.length) {
    const line = lines[at] ?? "";
    const [, marks = "", title = ""] = HEADING.exec(line) ?? [];
    if (!line.trim()) {
      at += 1;
    } else if (FENCE.test(line)) {
      at += 1;
      // Without a closing fence the code runs to the end of the text. The step past the fence then
      // puts the cursor beyond the last line, which just ends the loop.
      const code = takeWhile((inner) => (FENCE.test(inner) ? undefined : inner));
      at += 1;
      blocks.push({ kind: "code", text: code.join("\n") });
    } else if (marks) {
      at += 1;
      // For `## Title ##` the level is 2 and the title starts as `Title ##`; taking off the end
      // marks leaves `Title `, hence the second trim.
      blocks.push({ kind: "heading", level: marks.length, text: title.trimEnd().replace(HEADING_END, "").trimEnd() });
    } else if (RULE.test(line)) {
      at += 1;
      blocks.push({ kind: "rule" });
    } else if (isTableStart(line, lines[at + 1])) {
      const align = cellsOf(lines[at + 1] ?? "").map(alignmentOf);
      at += 2;
      // Rows keep the number of cells they were written with, so they can be shorter or longer
      // than the head. Whoever draws them has to go by the columns of the head.
      const rows = takeWhile((row) => (row.includes("|") ? row : undefined)).map(cellsOf);
      blocks.push({ kind: "table", head: cellsOf(line), align, rows });
    } else if (ORDERED.test(line)) {
      // Only the first number is read: `3.` followed by `5.` gives a list that starts at 3 and
      // counts on. A blank line ends a list, and the start value lets the next one carry on the
      // numbering.
      const start = Number(ORDERED.exec(line)?.[1]);
      blocks.push({ kind: "list", ordered: true, start, items: takeWhile((item) => ORDERED.exec(item)?.[2]) });
    } else if (BULLET.test(line)) {
      blocks.push({ kind: "list", ordered: false, start: 1, items: takeWhile((item) => BULLET.exec(item)?.[1]) });
    } else if (QUOTE.test(line)) {
      blocks.push({ kind: "quote", lines: takeWhile((quoted) => QUOTE.exec(quoted)?.[1]) });
    } else {
      at += 1;
      // The first line is already taken, so the cursor moves even if nothing follows. The line
      // after is passed along because a table shows itself only by its second line.
      const more = takeWhile((next, after) => (next.trim() && !startsBlock(next, after) ? next : undefined));
      blocks.push({ kind: "paragraph", lines: [line, ...more] });
    }
  }
  return blocks;
}

export type MarkdownSpan =
  | string
  | { kind: "code"; text: string }
  | { kind: "strong"; spans: MarkdownSpan[] }
  | { kind: "emphasis"; spans: MarkdownSpan[] }
  | { kind: "link"; text: string; href: string };

/**
 * The order of the forms matters: code comes first, so that marks inside it stay as written, and
 * double stars come before single ones. A star has to touch its text, which leaves `2 * 3 * 4`
 * alone, and an underscore next to a letter or digit does not open or close emphasis, which leaves
 * `snake_case_name` alone.
 */
const INLINE =
  /`[^`\n]+`|\*\*(?=\S)(?:[^*]|\*(?!\*))+?(?<=\S)\*\*|\[[^\]\n]+\]\([^()\s]+(?:\([^()\s]*\))?[^()\s]*\)|\*(?=[^\s*])[^*\n]*[^\s*]\*|\*[^\s*]\*|(?<![\p{L}\p{N}_])_(?=[^\s_])[^_\n]*?(?<=[^\s_])_(?![\p{L}\p{N}_])/gu;
/**
 * The address runs to the last round bracket, so one that holds a pair of brackets stays whole.
 */
const LINK = /^\[([^\]]+)\]\((.+)\)$/;

/** An answer may quote what strangers wrote: only addresses that can do no harm become links. */
const LINKED_SCHEMES = ["http:", "https:", "mailto:", "tel:"];

export function parseAgentInline(text: string): MarkdownSpan[] {
  const spans: MarkdownSpan[] = [];
  let end = 0;
  // matchAll works on a copy of the pattern, so the nested calls made by spanOf do not disturb
  // this loop's position.
  for (const match of text.matchAll(INLINE)) {
    if (match.index > end) spans.push(text.slice(end, match.index));
    spans.push(spanOf(match[0]));
    end = match.index + match[0].length;
  }
  if (end < text.length) spans.push(text.slice(end));
  return spans;
}

/**
 * Double stars are tested before the single mark, since both begin alike. What is inside is
 * shorter than the match, so the nesting comes to an end.
 */
function spanOf(match: string): MarkdownSpan {
  if (match.startsWith("`")) return { kind: "code", text: match.slice(1, -1) };
  if (match.startsWith("**")) return { kind: "strong", spans: parseAgentInline(match.slice(2, -2)) };
  if (!match.startsWith("[")) return { kind: "emphasis", spans: parseAgentInline(match.slice(1, -1)) };
  const [, label = "", href = ""] = LINK.exec(match) ?? [];
  // Without a base, a relative address such as `/c` does not parse and stays text. The test also
  // keeps `new URL` from throwing.
  const isSafe = URL.canParse(href) && LINKED_SCHEMES.includes(new URL(href).protocol);
  return isSafe ? { kind: "link", text: label, href } : match;
}
