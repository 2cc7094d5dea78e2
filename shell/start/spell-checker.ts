/** Those of the user's languages that the spell checker knows, by their full tag or else by the language alone. */
export function pickSpellCheckerLanguages(preferred: readonly string[], available: readonly string[]): string[] {
  const picked = preferred.flatMap((tag) => {
    const [language = ""] = tag.split("-");
    return available.find((name) => name === tag) ?? available.find((name) => name.split("-")[0] === language) ?? [];
  });
  return [...new Set(picked)];
}
