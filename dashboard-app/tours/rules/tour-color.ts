/** Told apart on a map and in lists, and from the colours of states. */
const COLORS = [
  "#2563EB",
  "#DB2777",
  "#0D9488",
  "#EA580C",
  "#7C3AED",
  "#65A30D",
  "#0891B2",
  "#B45309",
  "#4F46E5",
  "#BE123C",
  "#15803D",
  "#A21CAF",
] as const;

/** The colour of a tour on maps and in lists. It stays the same for its whole life. */
export function tourColor(tourId: string): string {
  let hash = 0;
  for (const letter of tourId) hash = (hash * 31 + letter.charCodeAt(0)) % 1_000_003;
  return COLORS[hash % COLORS.length] ?? COLORS[0];
}
