/** What the engine needs of a scale, ours or another's. Optional members are detected by their presence. */
export interface Scale {
  (value: unknown): unknown;
  copy(): Scale;
  domain(): unknown[];
  domain(values: readonly unknown[]): unknown;
  range(): unknown[];
  range(values: readonly unknown[]): unknown;
  /** Discrete scales only. */
  bandwidth?(): number;
  /** Continuous scales only. */
  ticks?(count?: number): unknown[];
  tickFormat?(count?: number): (value: unknown) => string;
  nice?(count?: number): unknown;
  invert?(pixel: number): unknown;
  clamp?(): boolean;
  /** Logarithmic scales only. */
  base?(): number;
  quantiles?(): unknown[];
  thresholds?(): unknown[];
  invertExtent?(value: unknown): unknown[];
}

/** Makes a fresh scale whose domain the data decide. */
export type ScaleFactory = () => Scale;

export type AxisTick = { value: unknown; position: number; label: string };

export type PositionScale = {
  id: string;
  type: "band" | "configured" | "none";
  domain: readonly unknown[];
  /** The pixel of a value, the middle for bands; NaN for a value without a place. */
  map: (value: unknown) => number;
  invert?: (pixel: number) => unknown;
  ticks: readonly AxisTick[];
  bandwidth: number;
  viewport?: {
    contentDomain: readonly unknown[];
    domain: readonly unknown[];
    translate: number;
    map: (value: unknown) => number;
  };
};

export type ColorKind = "categorical" | "continuous" | "quantile" | "quantize" | "threshold";

export type ColorScale = {
  type: string;
  kind: ColorKind;
  domain: readonly unknown[];
  range: readonly string[];
  map: (value: unknown) => string;
};

export function isScaleFactory(scale: Scale | ScaleFactory): scale is ScaleFactory {
  return typeof scale === "function" && !("copy" in scale);
}

/** Whether a value can have a place on an axis. */
export function isPositionValue(value: unknown): value is string | number | Date {
  if (value instanceof Date) return Number.isFinite(value.getTime());
  return typeof value === "string" || (typeof value === "number" && Number.isFinite(value));
}

/** Whether a value can have a color. */
export function isColorValue(value: unknown): value is string | number {
  return typeof value === "string" || typeof value === "number";
}
