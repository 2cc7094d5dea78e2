/**
 * Where a list goes on whose entry at `place` has left it. Others may have come, gone or moved in the same moment: it is there where
 * the fewest of those before it come after, and the other way round.
 */
export function nextPlace<Entry>(earlier: readonly Entry[], place: number, now: readonly Entry[]): number {
  const before = new Set(earlier.slice(0, place));
  const after = new Set(earlier.slice(place));
  let strays = 0;
  const straysAt = [0, ...now.map((entry) => (strays += Number(after.has(entry)) - Number(before.has(entry))))];
  const fewest = Math.min(...straysAt);
  // New entries leave several such places. One of them may stand for the entry that has left.
  return straysAt
    .flatMap((count, index) => (count === fewest ? index : []))
    .reduce((best, index) => (Math.abs(index - place) < Math.abs(best - place) ? index : best));
}
