/*
 * Turns the plot's box, the angle options and a table of scale entries into the geometry that
 * polar marks draw with. `resolvePolarLayout` fixes center and radius first, because `polarScale`
 * needs the radius and the angles to set a scale's range. A scale gathers its values from the
 * marks that name it, so the marks must have read their data before this runs. What comes out are
 * plain `map` and `ticks` functions over a fresh copy of the configured scale.
 */
import { materializeScale } from "../scales/domain";
import { isPositionValue, type Scale, type ScaleFactory } from "../scales/scale";
import type { Box } from "../scene/scene";
import type { PolarInstance } from "./polar-mark";

type PolarChannel = "angle" | "radius";

export type PolarScale = {
  id: string;
  channel: PolarChannel;
  domain: readonly unknown[];
  map: (value: unknown) => number;
  ticks: (count?: number) => unknown[];
  bandwidth: number;
};

export type PolarScaleEntry = {
  scale: Scale | ScaleFactory;
  channel?: PolarChannel;
  /** Whether the last value is followed by the first. */
  wrap?: boolean;
  /** From the center outwards, in shares of the radius. */
  range?: readonly [number, number];
  nice?: boolean | number;
};

export type PolarLayout = {
  chart: Box;
  centerX: number;
  centerY: number;
  radius: number;
  startAngle: number;
  endAngle: number;
  direction?: "ltr" | "rtl" | "inherit";
  scales: Readonly<Record<string, PolarScale>>;
};

export type PolarFrameOptions = {
  startAngle?: number;
  endAngle?: number;
  inset?: number;
  radiusRatio?: number;
  scales?: Readonly<Record<string, PolarScaleEntry | null>>;
};

/** Finds center, radius and scales within the plot. */
export function resolvePolarLayout(
  chart: Box,
  options: PolarFrameOptions,
  marks: readonly PolarInstance[],
  direction: PolarLayout["direction"],
): PolarLayout {
  const { startAngle = 0, endAngle = startAngle + 2 * Math.PI, inset = 0, radiusRatio = 1 } = options;
  // The inset comes off before the ratio applies: a plot of 360 by 280 with inset 8 and ratio 0.88
  // gives (140 - 8) * 0.88 = 116.16. An inset beyond half the plot ends in radius 0, never a
  // negative one.
  const space = Math.min(chart.width, chart.height) / 2 - Math.max(0, inset);
  const frame = {
    chart,
    centerX: chart.x + chart.width / 2,
    centerY: chart.y + chart.height / 2,
    radius: Math.max(0, space) * Math.max(0, radiusRatio),
    startAngle,
    endAngle,
    direction,
  };
  // A null entry yields no scale at all, so a mark that still names it is refused by `checkScales`
  // later.
  const scales = Object.entries(options.scales ?? {}).flatMap(([name, entry]) =>
    entry ? [[name, polarScale(name, entry, frame, marks)] as const] : [],
  );
  return { ...frame, scales: Object.fromEntries(scales) };
}

function polarScale(
  id: string,
  entry: PolarScaleEntry,
  { startAngle, endAngle, radius }: Omit<PolarLayout, "scales">,
  marks: readonly PolarInstance[],
): PolarScale {
  const reserved = id === "angle" || id === "radius" ? id : undefined;
  const channel = reserved ?? entry.channel;
  if (!channel) throw new TypeError(`Named polar scale "${id}" requires channel: "angle" or channel: "radius"`);
  if (entry.channel && entry.channel !== channel) {
    throw new TypeError(`Polar scale "${id}" is reserved for ${channel} but declares channel: "${entry.channel}"`);
  }
  const users = marks.filter((mark) => (channel === "angle" ? mark.angleScale : mark.radiusScale) === id);
  // Only the two reserved ids need a user. A named scale without one passes, with no values to
  // infer a domain from.
  if (reserved && users.length === 0) {
    throw new TypeError(`Polar scale "${id}" cannot be configured when no mark materializes its channel`);
  }
  const values = users.flatMap((mark) => (channel === "angle" ? mark.angleValues : mark.radiusValues) ?? []);
  const includeZero = channel === "radius" && users.some((mark) => mark.includeZeroRadius);
  const scale = materializeScale(entry.scale, { values, includeZero, nice: entry.nice, niceCount: 5 });
  const domain = scale.domain().filter(isPositionValue);
  // The difference is taken without its sign, so a full turn in either direction counts, and the
  // tolerance absorbs rounding in computed angles.
  const isCircle = Math.abs(Math.abs(endAngle - startAngle) - 2 * Math.PI) < 1e-9;

  if (channel === "radius") {
    const [from, to] = entry.range ?? [0, 1];
    scale.range([from * radius, to * radius]);
  } else if ((entry.wrap ?? isCircle) && scale.bandwidth?.() === 0) {
    // The last point must not land on the first.
    const count = domain.length;
    // Four categories on a circle from 0 get a range that ends at 2π * 3/4, so unpadded points
    // fall at 0, π/2, π and 3π/2.
    scale.range([startAngle, count > 1 ? startAngle + ((endAngle - startAngle) * (count - 1)) / count : startAngle]);
  } else scale.range([startAngle, endAngle]);

  const bandwidth = scale.bandwidth?.() ?? 0;
  return {
    id,
    channel,
    domain,
    map(value) {
      const place = scale(value);
      // Half the bandwidth moves a value to the middle of its band. A value the scale cannot place
      // becomes NaN, so callers get a number in either case.
      return typeof place === "number" && Number.isFinite(place) ? place + bandwidth / 2 : Number.NaN;
    },
    ticks: (count) => (scale.ticks?.(count) ?? domain).filter(isPositionValue),
    bandwidth,
  };
}
