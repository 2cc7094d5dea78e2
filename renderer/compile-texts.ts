import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import compile from "icu-minify/compile";
import type { Plugin } from "vite";
import {
  type Catalog,
  LOCALE_NAMESPACES_BY_SURFACE,
  type Locale,
  mergeLocaleNamespaces,
  SUPPORTED_LOCALES,
} from "../sdk/locale";
import { FIRST_TEXTS } from "./first-texts";
import { COMPILED_MARK } from "./format-compiled-text";
import { withDirection } from "./right-to-left";

const FILES = join(import.meta.dirname, "../locales");

/**
 * Merges the texts of every language when the pages are built, and reads their placeholders and plural forms, so that no
 * page has to. Those of the first screens are a file of their own.
 */
export function compileTexts(): Plugin {
  return {
    name: "compile-texts",
    enforce: "pre",
    // Then nobody has to look for what `compileText` has replaced.
    config: () => ({ define: { "import.meta.env.TEXTS_ARE_COMPILED": "true" } }),
    resolveId: { filter: { id: /^texts\// }, handler: (id) => `\0${id}` },
    load: {
      filter: { id: [/^\0texts\//, /\/runtime\/locale\/text-parts\.ts$/] },
      handler(id) {
        const [, locale, isFirst] = /^\0texts\/(.+?)(-first)?$/.exec(id) ?? [];
        if (!locale) return TEXT_PARTS;
        const all = readTexts(locale as Locale);
        const texts = compileAll(isFirst ? pick(all, FIRST_TEXTS) : all);
        // The browser reads texts faster as JSON than as code.
        return `export default JSON.parse(${JSON.stringify(JSON.stringify(texts))})`;
      },
    },
  };
}

const loaderOf = (part: "" | "-first") => {
  const files = SUPPORTED_LOCALES.map((locale) => `"${locale}": () => import("texts/${locale}${part}")`);
  return `async (locale) => (await ({ ${files.join(", ")} })[locale]()).default`;
};

/** Takes the place of the module that reads the texts file by file. */
const TEXT_PARTS = `
  export const FIRST_TEXTS = ${JSON.stringify(FIRST_TEXTS)};
  export const loadFirstTexts = ${loaderOf("-first")};
  export const loadAllTexts = ${loaderOf("")};
`;

function readTexts(locale: Locale): Catalog {
  const read = (name: string): Catalog => JSON.parse(readFileSync(join(FILES, `${name}.json`), "utf8"));
  const files = LOCALE_NAMESPACES_BY_SURFACE.dashboard.map((name) => {
    // A language may take a file from the English texts as it is.
    return read(existsSync(join(FILES, locale, `${name}.json`)) ? `${locale}/${name}` : `en/${name}`);
  });
  // What a language lacks beyond the catalogs shows in English.
  return mergeLocaleNamespaces("dashboard", [...files, read("screens.en"), read(`screens.${locale}`)]);
}

/** The texts at some paths, where they were. */
function pick(texts: Catalog, paths: readonly string[]): Catalog {
  const keys = new Set(paths.map((path) => path.split(".")[0] ?? ""));
  return Object.fromEntries(
    [...keys].map((key) => {
      const value = texts[key];
      if (value === undefined) throw new Error(`There are no texts at ${key}`);
      const deeper = paths.filter((path) => path.startsWith(`${key}.`)).map((path) => path.slice(key.length + 1));
      const isWhole = typeof value === "string" || paths.includes(key);
      return [key, isWhole ? value : pick(value, deeper)];
    }),
  );
}

function compileAll(texts: Catalog): Catalog {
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
