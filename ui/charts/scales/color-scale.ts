/*
 * Decides which color a value gets, from a configured scale, a resolver or a plain palette, in
 * that order of precedence. A configured scale is copied first and, when a factory made it, fitted
 * to the options or the data. What kind of scale it is gets read from the methods it has, and that
 * also decides how a domain is inferred. The results share one shape, with a `map` that falls back
 * to `currentColor`.
 */
import type { ChartTheme, ColorOptions } from "../scene/definition";
import { distinctValues, valueKey } from "../scene/value-text";
import { checkedExtent, extent, niceScale, widened } from "./domain";
import { type ColorKind, type ColorScale, isColorValue, isScaleFactory, type Scale } from "./scale";

/** Which color stands for which value. */
export function resolveColorScale(
  values: readonly unknown[],
  options: ColorOptions | undefined,
  theme: ChartTheme,
): ColorScale {
  if (options?.scale) return configuredColors(options.scale, values, options, theme);
  const { domain, range, resolver } = options ?? {};
  if (resolver) return resolver.resolve(values, { domain, range, theme });
  return paletteColors(domain ?? values, range?.length ? range.map(String) : theme.palette);
}

function configuredColors(
  given: NonNullable<ColorOptions["scale"]>,
  values: readonly unknown[],
  options: ColorOptions,
  theme: ChartTheme,
): ColorScale {
  const fromFactory = isScaleFactory(given);
  const made = fromFactory ? given() : given;
  if (typeof made !== "function" || typeof made.copy !== "function") {
    throw new TypeError("A color scale must be callable and copyable");
  }
  if (fromFactory && (typeof made.domain !== "function" || typeof made.range !== "function")) {
    throw new TypeError("A color scale factory must return a scale with domain and range methods");
  }
  // Range, domain and nicening below change the scale in place, so they must work on a copy and
  // not on the caller's object.
  const scale = made.copy();
  const kind = colorKind(scale);
  if (fromFactory) {
    // The range goes in before the domain is inferred, because the number of colors sets the
    // number of stops.
    if (options.range?.length) scale.range(options.range);
    const domain = options.domain ?? inferColorDomain(scale, values);
    if (options.domain || domain.length > 0) scale.domain(domain);
    const colors = scale.range();
    if (colors.length === 0 || !colors.every((color) => typeof color === "string")) {
      throw new TypeError("A color-scale factory requires a string range");
    }
  }
  if (options.nice !== undefined && options.nice !== false && !scale.nice) {
    throw new TypeError("This color scale does not support nicening");
  }
  niceScale(scale, options.nice);

  const range = (scale.range?.() ?? options.range ?? theme.palette).map(String);
  return {
    type: "configured",
    kind,
    domain: scale.domain?.() ?? options.domain ?? [],
    range,
    // Null and undefined take the first color without asking the scale. A value the scale answers
    // with undefined becomes `currentColor`.
    map: (value) => String((value === null || value === undefined ? range[0] : scale(value)) ?? "currentColor"),
  };
}

function colorKind(scale: Scale): ColorKind {
  // The order matters, as these methods overlap: a scale with both `quantiles` and `invertExtent`
  // would otherwise pass for a threshold scale.
  if (scale.quantiles) return scale.invertExtent ? "quantile" : "continuous";
  if (scale.thresholds) return "quantize";
  if (scale.invertExtent) return "threshold";
  return scale.ticks ? "continuous" : "categorical";
}

/** The domain that the data give a color scale. */
function inferColorDomain(scale: Scale, values: readonly unknown[]): unknown[] {
  const valid = values.filter(isColorValue);
  // Quantiles depend on how the values are spread, so all of them are kept, duplicates included,
  // and not just the two ends.
  if (scale.quantiles) return numbers(valid);
  if (scale.invertExtent && !scale.thresholds) {
    throw new TypeError("Threshold color-scale factory requires an explicit domain");
  }
  if (!scale.ticks && !scale.thresholds) return distinctValues(valid);

  const sample = numbers(valid);
  if (sample.length === 0) return [];
  const [low, high] = widened(checkedExtent(scale, extent(sample)));
  if (scale.thresholds) return [low, high];
  // A scale of several colors keeps as many stops.
  const stops = Math.max(2, scale.domain().length, scale.range().length);
  // Data from 0 to 10 with three colors give the stops 0, 5 and 10, one for each color.
  return Array.from({ length: stops }, (_, index) => low + ((high - low) * index) / (stops - 1));
}

function numbers(values: (string | number)[]): number[] {
  if (!values.every((value) => typeof value === "number")) {
    throw new TypeError("A quantitative color-scale factory requires numeric values");
  }
  return values;
}

/** One color after the other, from the beginning again after the last. */
function paletteColors(values: readonly unknown[], range: readonly string[]): ColorScale {
  const domain = distinctValues(values.filter(isColorValue));
  const places = new Map(domain.map((value, index) => [valueKey(value), index]));
  const placeOf = (value: unknown) => {
    const key = valueKey(value);
    // A value not seen before gets the next free place and keeps it, so its color depends on the
    // order of the calls. With two known values, the first new one takes place 2.
    const place = places.get(key) ?? places.size;
    places.set(key, place);
    return place;
  };
  return {
    type: "ordinal",
    kind: "categorical",
    domain,
    range,
    // The remainder starts the palette over: place 3 of three colors is color 0 again. An empty
    // palette finds nothing and gives `currentColor`.
    map: (value) => range[value === null || value === undefined ? 0 : placeOf(value) % range.length] ?? "currentColor",
  };
}
