const RIGHT_TO_LEFT_LETTER = /[\u0590-\u08ff]/;

type Parts = readonly (string | number | false | null | undefined)[];

/** Among Arabic parts each keeps its own order. */
function joinParts(parts: Parts, sign: string, arabicSign: string): string {
  const known = parts.filter(Boolean);
  const line = known.join(sign);
  return RIGHT_TO_LEFT_LETTER.test(line)
    ? `\u200f${known.map((part) => `\u2068${part}\u2069`).join(arabicSign)}`
    : line;
}

/** Facts in one line, "Pallet · 780 kg", without those that are missing. */
export const joinFacts = (facts: Parts): string => joinParts(facts, " · ", " · ");

/** Words in one line, "today, 13:30–14:00", with the comma of their language. Addresses and people's names keep theirs. */
export const joinWords = (words: Parts): string => joinParts(words, ", ", "، ");
