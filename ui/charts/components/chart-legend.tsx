import { seriesColor } from "../scene/palette";
import type { ChartSeries } from "./series";

/** Which color stands for what. */
export function LegendList({ items }: { items: readonly { name: string; color: string }[] }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a row of inline items, read as a list
    <div
      aria-label="Chart legend"
      role="list"
      className="mt-3 flex flex-wrap justify-center gap-x-4 gap-y-2 text-muted-foreground text-xs"
    >
      {items.map(({ name, color }) => (
        // biome-ignore lint/a11y/useSemanticElements: see above
        <span key={name} role="listitem" className="inline-flex items-center gap-1.5">
          <span aria-hidden="true" className="size-2.5 shrink-0 rounded-full" style={{ background: color }} />
          {name}
        </span>
      ))}
    </div>
  );
}

export function ChartLegend({ series }: { series: readonly ChartSeries[] }) {
  return <LegendList items={series.map(({ name, color }, index) => ({ name, color: color ?? seriesColor(index) }))} />;
}
