import compile from "icu-minify/compile";
import type { Plugin } from "vite";
import { COMPILED_MARK } from "./format-compiled-text";
import { withDirection } from "./right-to-left";

type Texts = { [key: string]: string | Texts };

/** Reads the placeholders and plural forms of all texts when the pages are built, so that no page has to. */
export function compileTexts(): Plugin {
  return {
    name: "compile-texts",
    // Before the texts become a module.
    enforce: "pre",
    // Then nobody has to look for what `compileText` has replaced.
    config: () => ({ define: { "import.meta.env.TEXTS_ARE_COMPILED": "true" } }),
    transform: {
      filter: { id: /\/locales\/.*\.json$/ },
      handler: (code) => JSON.stringify(compileAll(JSON.parse(code))),
    },
  };
}

function compileAll(texts: Texts): Texts {
  return Object.fromEntries(
    Object.entries(texts).map(([key, value]) => [
      key,
      typeof value === "string" ? compileText(value) : compileAll(value),
    ]),
  );
}

/** A text as `formatText` takes it. */
export function compileText(text: string): string {
  const compiled = withDirection(text, compile(text.replace(/\{\{\s*(\w+)\s*\}\}/g, "{$1}")));
  return typeof compiled === "string" ? compiled : COMPILED_MARK + JSON.stringify(compiled);
}
