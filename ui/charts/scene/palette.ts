/** The named colors of charts: outcomes keep theirs on every report. */
export const CHART_PALETTE = {
  brand: "#294374",
  danger: "#ef4444",
  info: "#0ea5e9",
  navy: "#192338",
  neutral: "#9fa3ae",
  success: "#16a34a",
  warning: "#f59e0b",
} as const;

/** Colors of series and slices that bring none, by their place. */
export const CHART_SERIES_ORDER: readonly string[] = [
  CHART_PALETTE.navy,
  CHART_PALETTE.brand,
  CHART_PALETTE.info,
  CHART_PALETTE.success,
  CHART_PALETTE.warning,
  CHART_PALETTE.danger,
];

/** The color of the series or slice at a place; after the last color they begin again. */
export function seriesColor(index: number): string {
  return CHART_SERIES_ORDER[index % CHART_SERIES_ORDER.length] ?? CHART_PALETTE.navy;
}
