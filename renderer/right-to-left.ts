import type { CompiledMessage } from "icu-minify/format";

const RIGHT_TO_LEFT_LETTER = /[\u0590-\u08ff]/;
/** Says of a text that begins with a name or a number that it runs from right to left all the same. */
const MARK = "\u200f";
/** Between these two a value keeps its own order. */
const [OPENING, CLOSING] = ["\u2068", "\u2069"];

/** A Latin word in front of them would lead the numbers behind the dot: "XL · 120 × 80 cm". */
const endLatin = (text: string) => text.replace(/(?<=[A-Za-z]) · /g, `${MARK} · `);

/** Readies a text from right to left for the names, numbers and addresses in it, which run the other way. */
export function withDirection(text: string, compiled: CompiledMessage): CompiledMessage {
  const first = text.search(RIGHT_TO_LEFT_LETTER);
  if (first === -1) return compiled;
  const marked = first === 0 ? [] : [MARK];
  return typeof compiled === "string"
    ? [...marked, endLatin(compiled)].join("")
    : ([...marked, ...isolateValues(compiled)] as CompiledMessage);
}

const isValue = (part: unknown) => Array.isArray(part) && part.length === 1;

/** Parts are words, the number of a plural, or lists: a value's name alone, with its kind and branches, or a tag with what it encloses. */
function isolateValues(parts: readonly unknown[]): unknown[] {
  return parts.flatMap((part, index) => {
    const [before, after] = [parts[index - 1], parts[index + 1]];
    // The sign of a reference belongs to it.
    if (typeof part === "string") return isValue(after) ? part.replace(/#$/, "") : part;
    if (!Array.isArray(part)) return [part];
    if (isValue(part)) {
      const sign = typeof before === "string" && before.endsWith("#") ? "#" : "";
      // "3/12" keeps its order as a whole.
      const isSecond = before === "/" && isValue(parts[index - 2]);
      const isFirst = after === "/" && isValue(parts[index + 2]);
      return [...(isSecond ? [] : [OPENING + sign]), part, ...(isFirst ? [] : [CLOSING])];
    }
    const [name, kind, branches] = part;
    if (typeof kind !== "number") return [[name, ...isolateValues(part.slice(1))]];
    if (typeof branches !== "object") return [part];
    const isolated = Object.entries(branches).map(([key, branch]) => {
      return [key, Array.isArray(branch) ? isolateValues(branch) : branch];
    });
    return [[name, kind, Object.fromEntries(isolated)]];
  });
}
