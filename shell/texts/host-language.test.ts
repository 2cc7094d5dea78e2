/*
 * Checks which language a list of tags leads to, and how templates are filled.
 */
import { expect, it } from "vitest";
import { fillTemplate, pickHostLanguage } from "./host-language";

it.each([
  { tags: ["", "fr-FR", "de-DE"], language: "en" },
  { tags: ["de_AT"], language: "de" },
  { tags: ["x-private", "de"], language: "de" },
  { tags: [" DE "], language: "de" },
  { tags: [], language: "en" },
])("speaks $language to $tags", ({ tags, language }) => {
  expect(pickHostLanguage(tags)).toBe(language);
});

it("leaves placeholders without a value in place", () => {
  // Every object inherits `toString`, so this placeholder stays only because `fillTemplate` looks
  // at own properties.
  expect(fillTemplate("{appName}: {unknown} {toString}", { appName: "Trovela" })).toBe("Trovela: {unknown} {toString}");
});
