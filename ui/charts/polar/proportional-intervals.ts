type IntervalOptions = { start?: number; end?: number; gap?: number; gapAfterLast?: boolean };

const refuse = (what: string): never => {
  throw new TypeError(`proportional intervals: ${what}`);
};

/** Divides a stretch by weights, with the same gap between all parts that have a weight. */
export function proportionalIntervals(weights: readonly number[], options: IntervalOptions = {}) {
  const { start = 0, end = 1, gap = 0, gapAfterLast = false } = options;
  if (!Number.isFinite(start)) refuse("start must be finite");
  if (!Number.isFinite(end)) refuse("end must be finite");
  if (!(gap >= 0 && Number.isFinite(gap))) refuse("gap must be nonnegative and finite");
  const span = end - start;
  if (!Number.isFinite(span)) refuse("extent span must be finite");
  weights.forEach((weight, index) => {
    if (!(weight >= 0 && Number.isFinite(weight))) refuse(`weight at index ${index} must be nonnegative and finite`);
  });

  const { parts, sum } = summable(weights);
  const positive = weights.filter((weight) => weight > 0).length;
  const gaps = positive === 0 ? 0 : gap * (positive - 1 + (gapAfterLast ? 1 : 0));
  if (!(gaps <= Math.abs(span))) refuse("gap leaves insufficient extent");
  const extent = Math.abs(span) - gaps;
  if (positive > 0 && extent <= 0) refuse("positive weights require drawable extent");

  const direction = Math.sign(span);
  let cursor = start;
  let left = positive;
  return parts.map((part) => {
    const fraction = sum > 0 ? part / sum : 0;
    if (part === 0) return { fraction, start: cursor, end: cursor };
    left--;
    const from = cursor;
    // The last part ends exactly, whatever rounding did on the way.
    const to = left === 0 ? end - direction * (gapAfterLast ? gap : 0) : from + direction * fraction * extent;
    cursor = left > 0 || gapAfterLast ? to + direction * gap : to;
    return { fraction, start: from, end: to };
  });
}

/** Weights whose sum is finite: very large ones are taken by their share of the largest. */
function summable(weights: readonly number[]) {
  const add = (parts: readonly number[]) => parts.reduce((total, part) => total + part, 0);
  const sum = add(weights);
  if (Number.isFinite(sum)) return { parts: weights, sum };
  const largest = Math.max(...weights);
  const parts = weights.map((weight) => weight / largest);
  return { parts, sum: add(parts) };
}
