/**
 * The step between round numbers that cuts a stretch into about `count` pieces.
 * A step below one comes as -k and means 1/k, which stays exact.
 */
export function tickIncrement(start: number, stop: number, count: number): number {
  const step = (stop - start) / Math.max(0, count);
  const power = Math.floor(Math.log10(step));
  const rest = step / 10 ** power;
  const factor = rest >= Math.sqrt(50) ? 10 : rest >= Math.sqrt(10) ? 5 : rest >= Math.sqrt(2) ? 2 : 1;
  return power >= 0 ? factor * 10 ** power : -(10 ** -power) / factor;
}

/** The same step as an ordinary number. */
export function tickStep(start: number, stop: number, count: number): number {
  const increment = tickIncrement(Math.min(start, stop), Math.max(start, stop), count);
  return increment < 0 ? -1 / increment : increment;
}

/** About `count` round numbers between two ends, in their direction. */
export function roundTicks(start: number, stop: number, count: number): number[] {
  if (!(count > 0)) return [];
  if (start === stop) return [start];
  const low = Math.min(start, stop);
  const high = Math.max(start, stop);
  const increment = tickIncrement(low, high, count);
  if (!Number.isFinite(increment) || increment === 0) return [];
  const place = (value: number) => (increment < 0 ? value * -increment : value / increment);
  const first = Math.ceil(place(low));
  const ticks = Array.from({ length: Math.floor(place(high)) - first + 1 }, (_, index) =>
    increment < 0 ? (first + index) / -increment : (first + index) * increment,
  );
  return stop < start ? ticks.reverse() : ticks;
}
