const RIGHT_TO_LEFT_LETTER = /[\u0590-\u08ff]/;

/** Facts in one line, "Pallet · 780 kg", without those that are missing. Among Arabic ones each keeps its own order. */
export function joinFacts(facts: readonly (string | number | false | null | undefined)[]): string {
  const known = facts.filter(Boolean);
  const line = known.join(" · ");
  return RIGHT_TO_LEFT_LETTER.test(line) ? `\u200f${known.map((fact) => `\u2068${fact}\u2069`).join(" · ")}` : line;
}
