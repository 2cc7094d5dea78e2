/*
 * Checks the texts of each language folder against the English ones. Catalogs and the screens file
 * are flattened into one map per language, with keys made of file name and dotted path, and the
 * tests compare these maps: same keys, sound arguments and plurals, translated wording, and a
 * trial run through the real translator. The last block pins the exact messages and their order
 * for small samples. Files are read while tests are being collected, so an unreadable one fails
 * before any test runs.
 */
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { createTranslator } from "use-intl/core";
import { describe, expect, it } from "vitest";
import englishOnPurpose from "./english-on-purpose.json";
import { readArguments, withSingleBraces } from "./read-message";
import { isUntranslated, textProblems } from "./text-problems";

const folder = import.meta.dirname;
const languages = readdirSync(folder, { withFileTypes: true }).flatMap((entry) =>
  entry.isDirectory() ? entry.name : [],
);
/**
 * The English folder sets the list of catalogs, with names relative to it such as
 * features/tenders.json. Every language is read by these names.
 */
const catalogNames = readdirSync(`${folder}/en`, { recursive: true, encoding: "utf8" })
  .filter((name) => name.endsWith(".json"))
  .sort();

/** What screens say beyond the catalogs lies beside the language folders. */
const SCREENS = "screens";
const pathOf = (language: string, name: string) =>
  name === SCREENS ? `${folder}/screens.${language}.json` : `${folder}/${language}/${name}`;

/** These exist in English and German only; the other languages show the English texts. */
const ENGLISH_ELSEWHERE = ["features/fleet-tariff-pricing.json", "features/tenders.json"];
/**
 * The exemption ends as soon as the language has a file of its own: from then on that file has to
 * be complete like the others.
 */
const showsEnglish = (language: string, name: string) =>
  !["en", "de"].includes(language) && ENGLISH_ELSEWHERE.includes(name) && !existsSync(pathOf(language, name));
/** Whether the language keeps the English wording of a text, or of the group in which it stands. */
const keepsEnglish = (language: string, key: string) =>
  (englishOnPurpose as Record<string, string[]>)[language]?.some(
    (kept) => key === kept || key.startsWith(`${kept}.`),
  ) ?? false;
/** A namespace is a tree, but for these. */
const SINGLE_TEXTS = ["dashboard", "emailNotConfirmed", "loginSuccess", "settings"];

/**
 * Arrays and null count as leaves here, so that readTexts meets them and refuses them instead of
 * walking into them. An object such as {a: {b: "x"}} gives the path a.b.
 */
function collectTexts(value: unknown, path = "", texts = new Map<string, unknown>()): Map<string, unknown> {
  if (typeof value !== "object" || value === null || Array.isArray(value)) return texts.set(path, value);
  for (const [key, child] of Object.entries(value)) collectTexts(child, path ? `${path}.${key}` : key, texts);
  return texts;
}

function readTexts(language: string): Map<string, string> {
  const all = new Map<string, string>();
  for (const name of [...catalogNames, SCREENS]) {
    if (showsEnglish(language, name)) continue;
    for (const [key, text] of collectTexts(JSON.parse(readFileSync(pathOf(language, name), "utf8")))) {
      if (typeof text !== "string") throw new Error(`${language}/${name}: ${key} is no text`);
      // The tests take this key apart again at the colon and space, so both sides have to change
      // together.
      all.set(`${name}: ${key}`, text);
    }
  }
  return all;
}

const english = readTexts("en");

describe.each(languages)("the texts in %s", (language) => {
  const texts = readTexts(language);

  it("are those that English has", () => {
    // Both lists are sorted because the order of keys within a file may differ between languages.
    const wanted = [...english.keys()].filter((key) => !showsEnglish(language, key.split(": ")[0] ?? ""));
    expect([...texts.keys()].sort()).toEqual(wanted.sort());
  });

  it("are well formed", () => {
    // A text kept in English on purpose is skipped only while it equals the English one. Once it
    // differs, it is checked like any other.
    const own = [...texts].filter(([key, text]) => text !== english.get(key) || !keepsEnglish(language, key));
    const problems = own.flatMap(([key, text]) =>
      textProblems(language, text, english.get(key) ?? "").map((problem) => `${key} ${problem}`),
    );
    expect(problems).toEqual([]);
  });

  it("are translated", () => {
    const isLeft = ([key, text]: [string, string]) =>
      isUntranslated(text, english.get(key) ?? "") && !keepsEnglish(language, key);
    const left = language === "en" ? [] : [...texts].filter(isLeft);
    expect(left).toEqual([]);
  });

  it("can be shown with any number", () => {
    // Running numbers serve as keys because the translator takes a dot in a key for nesting.
    const messages = Object.fromEntries([...texts.values()].map((text, index) => [index, withSingleBraces(text)]));
    // Without this the translator would report an error and show the key instead, which holds no
    // braces and would pass the check below.
    const onError = (error: Error) => {
      throw error;
    };
    const t = createTranslator({ locale: language, messages, onError });
    const unreadable = Object.entries(messages).flatMap(([key, message]) => {
      const found = [...readArguments(message)];
      // The numbers reach the different plural forms. In Arabic 0, 1 and 2 have a form each, 5
      // takes few, 11 many and 100 other; 21 takes one in Russian.
      const counts = found.some(([, { kind }]) => kind === "plural") ? [0, 1, 2, 5, 11, 21, 100] : [5];
      return counts
        .map((count) => {
          const values = found.map(([name, { kind, branches }]) => {
            if (kind === "tag") return [name, (chunks: string) => chunks];
            // The count also picks the branch of a select: with three branches, 5 takes the one at
            // index 2.
            return [name, kind === "select" ? branches[count % branches.length] : kind === "value" ? "Jana" : count];
          });
          return t.markup(key, Object.fromEntries(values));
        })
        .filter((shown) => /[{}]/.test(shown));
    });
    expect(unreadable).toEqual([]);
  });
});

it("holds single texts only where screens expect one", () => {
  const single = [...english.keys()].map((key) => key.split(": ")[1] ?? "").filter((path) => !path.includes("."));
  expect(single.sort()).toEqual(SINGLE_TEXTS);
});

it("words nothing for screens that the catalogs hold", () => {
  const paths = [...english.keys()].map((key) => key.split(": "));
  // The file name is dropped here, so a path counts as held whichever catalog it stands in.
  const ofCatalogs = new Set(paths.flatMap(([name, path]) => (name === SCREENS ? [] : path)));
  expect(paths.filter(([name, path]) => name === SCREENS && ofCatalogs.has(path))).toEqual([]);
});

describe("a text", () => {
  it.each([
    ["de", "Hallo {name}", "Hello {name}", []],
    ["de", "Hallo {nam}", "Hello {name}", ["{nam} is not in the English text", "lacks {name}"]],
    ["de", "Hallo {name", "Hello {name}", ["EXPECT_ARGUMENT_CLOSING_BRACE"]],
    ["de", "'{name}'", "“{name}”", ["an apostrophe right before one of { } < > # hides it"]],
    ["pl", "{n, plural, one {#} other {#}}", "{n}", ["{n} lacks the branch few", "{n} lacks the branch many"]],
    [
      "de",
      "{n, plural, one {#} few {#} other {#}}",
      "{n, plural, =0 {none} one {#} other {#}}",
      ["{n} has the branch few, which de has no use for", "{n} treats =0 unlike the English text"],
    ],
    ["sr-Latn", "Зaustavljanje", "Stop", ["holds З"]],
    ["de", "„Ja”", "“Yes”", ["holds ”"]],
    ["de", "3\u00a0t", "3 t", ["holds a space that does not break"]],
  ])("in %s: %s", (locale, text, model, problems) => {
    expect(textProblems(locale, text, model)).toEqual(problems);
  });
});
