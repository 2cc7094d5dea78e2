import type { ReactNode } from "react";

type StatCardProps = { label: ReactNode; value: ReactNode; comparison?: ReactNode };

/** One key figure of a report. In a grid, the figures of a row stand at one height, also when a label takes two lines. */
export function StatCard({ label, value, comparison }: StatCardProps) {
  return (
    <article className="row-span-3 grid grid-rows-subgrid gap-y-0 rounded-lg border border-trovela-creme bg-card p-5 text-card-foreground">
      <h3 className="text-muted-foreground text-sm">{label}</h3>
      <p className="mt-2 font-semibold text-2xl tabular-nums">{value}</p>
      {comparison && <p className="mt-1 text-muted-foreground text-xs">{comparison}</p>}
    </article>
  );
}
