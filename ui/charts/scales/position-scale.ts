/*
 * Turns a scale and the values along one axis into pixels, ticks and an optional window. The order
 * of calls matters: materializeScale settles the domain, resolveViewport then swaps in the
 * window's domain, and only after that is the range set and checked. The same scale object is
 * changed on the way, and the returned functions go on reading it.
 */
import type { ScaleEntryOptions } from "../scene/definition";
import { valueText } from "../scene/value-text";
import { materializeScale } from "./domain";
import type { AxisTick, PositionScale, Scale, ScaleFactory } from "./scale";
import { resolveViewport, sameDomain } from "./viewport";

export type PositionScaleRequest = {
  id: string;
  channel: "x" | "y";
  values: readonly unknown[];
  range: readonly [number, number];
  options: ScaleEntryOptions;
  tickCount: number;
  includeZero: boolean;
};

/** A scale with its place in the plot: from values to pixels and back, with its ticks. */
export function resolvePositionScale(given: Scale | ScaleFactory, request: PositionScaleRequest): PositionScale {
  const { id, channel, values, options, tickCount, includeZero } = request;
  const scale = materializeScale(given, { values, includeZero, nice: options.nice, niceCount: tickCount });
  // Read before resolveViewport, which gives the scale the window's domain instead.
  const contentDomain = scale.domain();
  const viewport = resolveViewport(scale, id, options.viewport, contentDomain);

  // The first category of a vertical axis stands at the top.
  const upright = scale.bandwidth && channel === "y" ? [...request.range].sort((a, b) => a - b) : [...request.range];
  // For a vertical range of [300, 20], bands get [20, 300], and reverse turns that back to [300,
  // 20].
  const range = options.reverse ? upright.reverse() : upright;
  scale.range(range);
  if (viewport && !(sameDomain(scale.domain(), viewport.domain) && sameDomain(scale.range(), range))) {
    throw new TypeError(`Chart viewport "${id}" requires independent configurable domain and range capabilities`);
  }

  const bandwidth = scale.bandwidth?.() ?? 0;
  const map = (value: unknown) => {
    // A band scale answers with the start of the band, so two bands on [20, 300] put the first at
    // 20 + 140 / 2 = 90.
    const pixel = scale(value);
    return typeof pixel === "number" ? pixel + bandwidth / 2 : Number.NaN;
  };
  return {
    id,
    type: scale.bandwidth ? "band" : "configured",
    domain: scale.domain(),
    map,
    ...(scale.invert && { invert: (pixel: number) => scale.invert?.(pixel - bandwidth / 2) }),
    ticks: axisTicks(scale, options, tickCount, map),
    bandwidth,
    ...(viewport && { viewport: { contentDomain, ...viewport, map: (value) => map(value) + viewport.translate } }),
  };
}

function axisTicks(scale: Scale, { axis }: ScaleEntryOptions, count: number, map: PositionScale["map"]): AxisTick[] {
  // An axis or ticks set to false count as no options here, so the positions are still worked out.
  const options = axis ? axis.ticks || undefined : undefined;
  const format = options?.format ?? scale.tickFormat?.(count) ?? valueText;
  const values = options?.values ?? scale.ticks?.(count) ?? scale.domain();
  return values.map((value) => ({ value, position: map(value), label: format(value) }));
}
