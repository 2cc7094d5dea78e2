/** Those of the theme, as values: maps know no names of colours. */
const COLORS = ["#0f766e", "#a21caf", "#4338ca", "#9a3412", "#4d7c0f", "#be123c", "#0369a1", "#6b4f2a"] as const;

/** The colour of a tour on maps and in lists. It stays the same for its whole life. */
export function tourColor(tourId: string): string {
  let hash = 0;
  for (const letter of tourId) hash = (hash * 31 + letter.charCodeAt(0)) % 1_000_003;
  return COLORS[hash % COLORS.length] ?? COLORS[0];
}
