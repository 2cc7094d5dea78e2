/*
 * Maps numbers from a domain to a range in a straight line, and back. Domain, range and clamping
 * live in the closure of `linearScale`; setters replace them and return the same scale, so calls
 * can be chained. Both directions go through `between`, with the two pairs swapped for `invert`.
 * Ticks and nicening take their steps from the shared tick helpers.
 */
import { roundTicks, tickIncrement, tickStep } from "./ticks";

type Pair = readonly [number, number];

export interface LinearScale {
  (value: unknown): number | undefined;
  domain(): [number, number];
  domain(values: readonly unknown[]): LinearScale;
  range(): [number, number];
  range(values: readonly unknown[]): LinearScale;
  invert(position: number): number;
  clamp(): boolean;
  clamp(on: boolean): LinearScale;
  ticks(count?: number): number[];
  tickFormat(count?: number): (value: unknown) => string;
  nice(count?: number): LinearScale;
  copy(): LinearScale;
}

/** A scale for value axes. Made of nothing, of a range, or of a domain and a range. */
export function linearScale(...ends: [] | [range: Pair] | [domain: Pair, range: Pair]): LinearScale {
  const [first, second] = ends;
  // A single argument is the range, and the domain then stays 0 to 1.
  let domain = second ? pair(first) : ([0, 1] as Pair);
  let range = pair(second ?? first ?? [0, 1]);
  let clamped = false;

  const scale = ((value: unknown) => {
    // `Number` turns null and an empty string into 0, so without this line missing data would be
    // drawn at zero.
    if (value === null || value === undefined || value === "") return undefined;
    const number = Number(value);
    return Number.isFinite(number) ? between(number, domain, range, clamped) : undefined;
  }) as LinearScale;

  return Object.assign(scale, {
    domain: ((values?: readonly unknown[]) => {
      if (!values) return [...domain];
      domain = pair(values);
      return scale;
    }) as LinearScale["domain"],
    range: ((values?: readonly unknown[]) => {
      if (!values) return [...range];
      range = pair(values);
      return scale;
    }) as LinearScale["range"],
    invert: (position: number) => between(position, range, domain, clamped),
    clamp: ((on?: boolean) => {
      if (on === undefined) return clamped;
      clamped = on;
      return scale;
    }) as LinearScale["clamp"],
    ticks: (count = 10) => roundTicks(...domain, count),
    tickFormat: (count = 10) => {
      const step = tickStep(...domain, count);
      // A step of 0.05 has a logarithm of about -1.3, rounded down to -2, which gives two
      // decimals. Steps of 1 and above print the value as it is.
      const decimals = step > 0 && step < 1 ? Math.min(20, Math.max(0, -Math.floor(Math.log10(step)))) : 0;
      return (value: unknown) => (decimals > 0 ? Number(value).toFixed(decimals) : String(value));
    },
    nice: (count = 10) => {
      domain = niceDomain(domain, count);
      return scale;
    },
    copy: () => linearScale(domain, range).clamp(clamped),
  });
}

function pair(values: readonly unknown[] | undefined): Pair {
  const [start, end] = (values ?? []).map(Number);
  if (start === undefined || end === undefined || !Number.isFinite(start) || !Number.isFinite(end)) {
    throw new TypeError("A linear scale needs two finite numbers");
  }
  return [start, end];
}

/** The place in `to` of a value in `from`. A `from` without length lies in the middle. */
function between(value: number, from: Pair, to: Pair, clamped: boolean): number {
  const share = from[0] === from[1] ? 0.5 : (value - from[0]) / (from[1] - from[0]);
  const kept = clamped ? Math.min(1, Math.max(0, share)) : share;
  // Weighing both ends, instead of adding a share of the difference to the first, hits `to[1]`
  // exactly at share 1.
  return to[0] * (1 - kept) + to[1] * kept;
}

/** Both ends moved outwards to round numbers. Wider ends can ask for a wider step, so it is tried again. */
function niceDomain(domain: Pair, count: number): Pair {
  const swapped = domain[1] < domain[0];
  let [low, high] = swapped ? [domain[1], domain[0]] : domain;
  let last: number | undefined;
  for (let pass = 0; pass < 10; pass++) {
    const increment = tickIncrement(low, high, count);
    // The same step twice means the ends already lie on its multiples, so another pass would
    // change nothing.
    if (increment === last) return swapped ? [high, low] : [low, high];
    if (increment > 0) {
      // With a step of 10, the ends 3 and 97 become 0 and 100.
      low = Math.floor(low / increment) * increment;
      high = Math.ceil(high / increment) * increment;
    } else if (increment < 0) {
      // A negative increment stands for one divided by a step below 1: -10 means 0.1. Multiplying
      // by it flips the sign, so `ceil` moves the low end down: 0.13 becomes -1.3, then -1, then
      // 0.1.
      low = Math.ceil(low * increment) / increment;
      high = Math.floor(high * increment) / increment;
    } else return domain;
    last = increment;
  }
  // If ten passes settle on no step, the domain stays as it was given, not half widened.
  return domain;
}
