import type { CompiledMessage } from "icu-minify/format";
import formatCompiled from "use-intl/format-message/format-only";

/** Begins a text with placeholders that was read when the pages were built. */
export const COMPILED_MARK = "\u0001";

const parsed = new Map<string, CompiledMessage>();

function parse(text: string): CompiledMessage {
  if (!text.startsWith(COMPILED_MARK)) return text;
  let compiled = parsed.get(text);
  if (compiled === undefined) {
    compiled = JSON.parse(text.slice(COMPILED_MARK.length)) as CompiledMessage;
    parsed.set(text, compiled);
  }
  return compiled;
}

/** Takes the place of the library's formatter, which would read every text in the page. */
export default function formatText(
  ...[key, text, values, options]: Parameters<typeof formatCompiled>
): ReturnType<typeof formatCompiled> {
  if (typeof text !== "string") throw new Error(`There is no text at ${key}`);
  return formatCompiled(key, parse(text), values, options);
}

formatText.raw = false;
