/*
 * Places categories along a range, either as bands with a width or as points without one. Both
 * kinds share `categories`, which holds the settings in one immutable state and recomputes all
 * positions through `place` after a change. Reading a position is then a lookup by `valueKey`. The
 * factories differ in their starting inner padding and in what `padding` changes.
 */
import { distinctValues, valueKey } from "../scene/value-text";

type Pair = readonly [number, number];

export interface PointScale {
  (value: unknown): number | undefined;
  domain(): unknown[];
  domain(values: readonly unknown[]): this;
  range(): [number, number];
  range(values: readonly unknown[]): this;
  rangeRound(values: readonly unknown[]): this;
  round(): boolean;
  round(on: boolean): this;
  padding(): number;
  padding(share: number): this;
  align(): number;
  align(share: number): this;
  bandwidth(): number;
  step(): number;
  copy(): this;
}

export interface BandScale extends PointScale {
  paddingInner(): number;
  paddingInner(share: number): this;
  paddingOuter(): number;
  paddingOuter(share: number): this;
}

type BandState = {
  domain: readonly unknown[];
  range: Pair;
  round: boolean;
  /**
   * Share of a step left empty between neighbors. At 1 the bands have no width, which is what
   * makes a point scale.
   */
  inner: number;
  outer: number;
  align: number;
};
type ScaleArguments = [] | [range: readonly unknown[]] | [domain: readonly unknown[], range: readonly unknown[]];

/** A scale that gives each category a band, for the bars of a chart. */
export function bandScale(...ends: ScaleArguments): BandScale {
  return bandScaleOf(startState(ends, 0));
}

/** A scale that gives each category a point, for the corners of a line. */
export function pointScale(...ends: ScaleArguments): PointScale {
  return pointScaleOf(startState(ends, 1));
}

function startState([first, second]: ScaleArguments, inner: number): BandState {
  // A single argument is the range, so the domain stays empty until it is set.
  const domain = second ? distinctValues(first ?? []) : [];
  return { domain, range: pair(second ?? first ?? [0, 1]), round: false, inner, outer: 0, align: 0.5 };
}

function bandScaleOf(start: BandState): BandScale {
  const { scale, setter, state, bandwidth } = categories<BandScale>(start);
  return Object.assign(scale, {
    padding: setter(
      () => state().inner,
      (share: number) => ({ outer: finite(share), inner: Math.min(1, finite(share)) }),
    ),
    paddingInner: setter(
      () => state().inner,
      (share: number) => ({ inner: Math.min(1, finite(share)) }),
    ),
    paddingOuter: setter(
      () => state().outer,
      (share: number) => ({ outer: finite(share) }),
    ),
    bandwidth,
    copy: () => bandScaleOf(state()),
  }) as BandScale;
}

/**
 * Here `padding` touches only the outer share. Changing the inner one would give the points a
 * width while `bandwidth` still says 0.
 */
function pointScaleOf(start: BandState): PointScale {
  const { scale, setter, state } = categories<PointScale>(start);
  return Object.assign(scale, {
    padding: setter(
      () => state().outer,
      (share: number) => ({ outer: finite(share) }),
    ),
    bandwidth: () => 0,
    copy: () => pointScaleOf(state()),
  }) as PointScale;
}

/** What bands and points have in common. */
function categories<Kind extends PointScale>(start: BandState) {
  let state = start;
  let placed = place(state);

  // A value outside the domain gives undefined; the domain does not grow by asking.
  const scale = ((value: unknown) => placed.starts.get(valueKey(value))) as Kind;
  const setter =
    <Value>(get: () => unknown, change: (value: Value) => Partial<BandState>) =>
    (value?: Value) => {
      // A call without an argument reads, and so does one with an explicit undefined, which
      // therefore cannot reset a setting.
      if (value === undefined) return get();
      state = { ...state, ...change(value) };
      placed = place(state);
      return scale;
    };

  Object.assign(scale, {
    domain: setter(
      () => [...state.domain],
      (values: readonly unknown[]) => ({ domain: distinctValues(values) }),
    ),
    range: setter(
      () => [...state.range],
      (values: readonly unknown[]) => ({ range: pair(values) }),
    ),
    rangeRound: setter(
      () => [...state.range],
      (values: readonly unknown[]) => ({ range: pair(values), round: true }),
    ),
    round: setter(
      () => state.round,
      (on: boolean) => ({ round: on }),
    ),
    align: setter(
      () => state.align,
      (share: number) => ({ align: Math.min(1, Math.max(0, finite(share))) }),
    ),
    step: () => placed.step,
  });
  // State and bandwidth are handed out as functions, because a setter replaces the variables
  // behind them.
  return { scale, setter, state: () => state, bandwidth: () => placed.bandwidth };
}

/** Where the bands begin, and how wide they are. */
function place({ domain, range, round, inner, outer, align }: BandState) {
  const reversed = range[1] < range[0];
  const [low, high] = reversed ? [range[1], range[0]] : range;
  const count = domain.length;
  // Three bands on 0 to 120 with inner 0.2 and outer 0.1 give a step of 120 / 3 = 40, a width of
  // 32 and starts at 4, 44 and 84. The lower limit of 1 avoids a division by zero for a single
  // point, which then lands in the middle with the default `align`.
  const exactStep = (high - low) / Math.max(1, count - inner + 2 * outer);
  const step = round ? Math.floor(exactStep) : exactStep;
  // Rounding the step down leaves spare room, which `align` shares out. Three bands on 0 to 100
  // without padding get step 33, and half of the 1 left over rounds to a start at 1.
  const exactStart = low + (high - low - step * (count - inner)) * align;
  const start = round ? Math.round(exactStart) : exactStart;
  const exactWidth = step * (1 - inner);
  const starts = domain.map((_, index) => start + step * index);
  // On a reversed range the first category takes the highest place. A start remains the lower edge
  // of its band, so adding the bandwidth works in both directions.
  if (reversed) starts.reverse();
  return {
    step,
    bandwidth: round ? Math.round(exactWidth) : exactWidth,
    starts: new Map(domain.map((value, index) => [valueKey(value), starts[index]])),
  };
}

/**
 * Turns NaN and infinite shares into 0, so that they cannot spread into the positions.
 */
function finite(value: number): number {
  return Number.isFinite(value) ? value : 0;
}

function pair(values: readonly unknown[]): Pair {
  const [start, end] = values.map(Number);
  if (start === undefined || end === undefined || !Number.isFinite(start) || !Number.isFinite(end)) {
    throw new TypeError("The range of a band scale needs two finite numbers");
  }
  return [start, end];
}
