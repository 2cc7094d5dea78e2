import { distinctValues } from "../scene/value-text";
import { isPositionValue, isScaleFactory, type Scale, type ScaleFactory } from "./scale";

const HALF_DAY_MS = 43_200_000;

type MaterializeRequest = {
  values: readonly unknown[];
  includeZero?: boolean;
  nice?: boolean | number;
  niceCount?: number;
};

/** A fresh copy of a scale. One made by a factory takes its domain from the data. */
export function materializeScale(given: Scale | ScaleFactory, request: MaterializeRequest): Scale {
  const made: unknown = isScaleFactory(given) ? given() : given;
  if (!isScale(made)) {
    throw new TypeError("A scale factory must return a copyable scale with domain and range methods");
  }
  const scale = made.copy();
  if (isScaleFactory(given)) {
    const domain = inferScaleDomain(scale, request.values, request.includeZero);
    if (domain) scale.domain(domain);
  }
  niceScale(scale, request.nice, request.niceCount);
  return scale;
}

function isScale(value: unknown): value is Scale {
  const scale = value as Partial<Scale> | undefined;
  return (
    typeof value === "function" &&
    [scale?.copy, scale?.domain, scale?.range].every((member) => typeof member === "function")
  );
}

/** Moves the ends of a domain outwards to round values, when asked. */
export function niceScale(scale: Scale, nice: boolean | number | undefined, count = 5): void {
  if (nice === undefined || nice === false) return;
  if (!scale.nice) throw new TypeError("This scale does not support nicening");
  scale.nice(typeof nice === "number" ? nice : count);
}

/** The domain that holds all values, or nothing when the scale keeps its own. */
export function inferScaleDomain(scale: Scale, values: readonly unknown[], includeZero = false): unknown[] | undefined {
  const valid = values.filter(isPositionValue);
  if (valid.length === 0) return undefined;
  if (scale.bandwidth || !scale.ticks) return distinctValues(valid);
  return scale.domain().some((value) => value instanceof Date)
    ? temporalDomain(valid)
    : quantitativeDomain(scale, valid, includeZero);
}

function temporalDomain(values: readonly unknown[]): Date[] {
  if (!values.every((value) => value instanceof Date)) {
    throw new TypeError("A temporal scale factory requires Date channel values");
  }
  const [first, last] = extent(values.map((value) => value.getTime()));
  // One moment alone stands in the middle of a day.
  const room = first === last ? HALF_DAY_MS : 0;
  return [new Date(first - room), new Date(last + room)];
}

function quantitativeDomain(scale: Scale, values: readonly unknown[], includeZero: boolean): [number, number] {
  if (!values.every((value) => typeof value === "number")) {
    throw new TypeError("A quantitative scale factory requires numeric values");
  }
  if (includeZero && scale.base) throw new TypeError("An inferred log scale cannot include an implicit zero baseline");
  return widened(checkedExtent(scale, extent(includeZero ? [...values, 0] : values)));
}

/** The smallest and the largest of many numbers. */
export function extent(values: readonly number[]): [number, number] {
  return values.reduce<[number, number]>(
    ([low, high], value) => [Math.min(low, value), Math.max(high, value)],
    [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY],
  );
}

/** Refuses what a scale cannot hold: a logarithm knows no zero. */
export function checkedExtent(scale: Scale, [low, high]: [number, number]): [number, number] {
  if (!Number.isFinite(low) || !Number.isFinite(high)) throw new TypeError("An inferred domain must be finite");
  if (scale.base && low <= 0 && high >= 0) throw new TypeError("An inferred log scale cannot include or cross zero");
  return [low, high];
}

/** Gives a single value some room on both sides. */
export function widened([low, high]: [number, number]): [number, number] {
  if (low !== high) return [low, high];
  if (low === 0) return [0, 1];
  const room = Math.abs(low) * 0.05 || 1;
  return [low - room, high + room];
}
