import { isColorValue } from "../scales/scale";
import type { DatumKey } from "../scene/datum-keys";
import type { StateDefinition, Transition } from "../scene/states";
import { valueKey, valueText } from "../scene/value-text";

type DatumPlace<Datum> = { index: number; data: readonly Datum[] };

/** Where a mark finds a value: a field of the datum, or a function of it. */
export type Channel<Datum> = (keyof Datum & string) | ((datum: Datum, place: DatumPlace<Datum>) => unknown);
/** The same for the end of a bar or area, which may also be one number for all. */
export type EndChannel<Datum> = Channel<Datum> | number;
/** A look, fixed or by datum. */
export type Look<Datum, Value> = Value | ((datum: Datum, place: DatumPlace<Datum>) => Value | undefined);

/** What bars, areas and lines have in common. */
export type CartesianOptions<Datum> = {
  id?: string;
  key?: DatumKey<Datum>;
  states?: readonly StateDefinition[];
  motion?: Transition;
  renderer?: unknown;
  xScale?: string;
  yScale?: string;
  /** Tells the series apart. */
  z?: Channel<Datum>;
  color?: Channel<Datum>;
  fill?: Look<Datum, string>;
  fillOpacity?: number;
  stroke?: Look<Datum, string>;
  strokeWidth?: number;
  strokeOpacity?: number;
  strokeDasharray?: Look<Datum, string>;
};

/** The values of a channel, one for each datum. */
export function readChannel<Datum>(
  data: readonly Datum[],
  channel: EndChannel<Datum> | undefined,
  fallback: (datum: Datum, index: number) => unknown = () => null,
): unknown[] {
  return data.map((datum, index) => {
    if (channel === undefined) return fallback(datum, index);
    if (typeof channel === "number") return channel;
    if (typeof channel === "function") return channel(datum, { index, data });
    return typeof datum === "object" && datum !== null ? datum[channel] : undefined;
  });
}

/** The numbers of a channel; what is no number is left out. A datum that is a number is its own value. */
export function readNumbers<Datum>(
  data: readonly Datum[],
  channel: EndChannel<Datum> | undefined,
): (number | undefined)[] {
  return readChannel(data, channel, (datum) => datum).map((value) => (isFiniteNumber(value) ? value : undefined));
}

export function isFiniteNumber(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value);
}

export function resolveLook<Datum, Value>(
  look: Look<Datum, Value> | undefined,
  data: readonly Datum[],
  index: number,
): Value | undefined {
  if (typeof look !== "function") return look;
  return (look as (datum: Datum, place: DatumPlace<Datum>) => Value | undefined)(data[index] as Datum, { index, data });
}

export type SeriesChannels = {
  /** The series by `z` alone. */
  z: readonly unknown[];
  /** The series by `z`, or else by color. */
  series: readonly unknown[];
  colors: readonly unknown[];
  /** The color values that count for the color scale. */
  colorValues: readonly (string | number)[];
  fromColor: boolean;
};

/** Which series and color each datum has. One stands in for the other where only one is told. */
export function readSeries<Datum>(
  data: readonly Datum[],
  options: Pick<CartesianOptions<Datum>, "z" | "color">,
): SeriesChannels {
  const z = readChannel(data, options.z);
  const colors = options.color === undefined ? z : readChannel(data, options.color);
  const fromColor = options.z === undefined && options.color !== undefined;
  return { z, series: fromColor ? colors : z, colors, colorValues: colors.filter(isColorValue), fromColor };
}

/** The places of the data, series by series in first-seen order. */
export function groupBySeries(series: readonly unknown[]): { series: unknown; indexes: number[] }[] {
  const groups = new Map<string, { series: unknown; indexes: number[] }>();
  series.forEach((value, index) => {
    const key = valueKey(value);
    const group = groups.get(key) ?? { series: value, indexes: [] };
    group.indexes.push(index);
    groups.set(key, group);
  });
  return [...groups.values()];
}

/** How a series names itself; a mark without series is its own. */
export function seriesLabel(series: unknown, markId: string): string {
  return series === null || series === undefined ? markId : valueText(series);
}
