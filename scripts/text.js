import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { inProject } from "./project.js";

/** @typedef {{ [name: string]: string | Texts }} Texts */

const PATH = /** @param {string} language */ (language) => inProject("locales", `screens.${language}.json`);
const LANGUAGES = readdirSync(inProject("locales")).flatMap((name) => /^screens\.(.+)\.json$/.exec(name)?.[1] ?? []);

/**
 * Writes texts of the screens in every language, or in none: `{ "agentIntake.create": { "en": "Create order", "de": … } }`. A text
 * that stands there already gives way to the new one.
 * @param {Record<string, Record<string, string>>} entries
 */
function writeTexts(entries) {
  for (const [key, texts] of Object.entries(entries)) {
    const missing = LANGUAGES.filter((language) => !texts[language]?.trim());
    const unknown = Object.keys(texts).filter((language) => !LANGUAGES.includes(language));
    if (missing.length > 0) throw new Error(`${key} lacks ${missing.join(", ")}.`);
    if (unknown.length > 0) throw new Error(`${key}: there are no texts in ${unknown.join(", ")}.`);
  }
  const catalogs = LANGUAGES.map((language) => {
    /** @type {Texts} */
    const catalog = JSON.parse(readFileSync(PATH(language), "utf8"));
    for (const [key, texts] of Object.entries(entries)) put(catalog, key, texts[language] ?? "");
    return { language, catalog };
  });
  for (const { language, catalog } of catalogs) {
    writeFileSync(PATH(language), `${JSON.stringify(catalog, null, 2)}\n`);
  }
}

/**
 * @param {Texts} catalog
 * @param {string} key
 * @param {string} text
 */
function put(catalog, key, text) {
  const groups = key.split(".");
  const name = groups.pop() ?? "";
  let group = catalog;
  for (const part of groups) {
    const inner = group[part] ?? {};
    if (typeof inner === "string") throw new Error(`${key}: "${part}" is a text, not a group.`);
    group[part] = inner;
    group = inner;
  }
  if (typeof group[name] === "object") throw new Error(`${key} is a group of texts.`);
  group[name] = text;
}

try {
  writeTexts(JSON.parse(readFileSync(process.stdin.fd, "utf8")));
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
