/*
 * Supplies the building blocks for the body of a detail drawer, from titled sections to facts,
 * hints and figures. They keep no state and render from their props alone, so the caller decides
 * on order and nesting.
 */
import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";

/**
 * A section draws the dividing line above itself; `first` leaves it out for the one at the top.
 */
type DetailSectionProps = { title: ReactNode; first?: boolean; children: ReactNode };

/** One subject in the body of a detail drawer. */
export function DetailSection({ title, first = false, children }: DetailSectionProps) {
  return (
    <section className={cn("flex flex-col gap-3.5 px-6 py-5", !first && "border-trovela-creme border-t")}>
      <h3 className="font-semibold text-caps text-trovela-grey uppercase">{title}</h3>
      {children}
    </section>
  );
}

/**
 * A `node` that is set wins over `value`. The label also serves as the React key, so it must be
 * unique within a list.
 */
export type DetailEntry = { label: string; value?: string | number | null | undefined; node?: ReactNode };

/** Facts with their labels. What is not known is left out. */
export function DetailFieldList({ entries }: { entries: DetailEntry[] }) {
  // Zero counts as known: a value of 0 stays, while undefined, null and an empty text drop out
  // unless the entry has a `node`.
  const known = entries.filter(({ value, node }) => node || (value !== undefined && value !== null && value !== ""));
  if (known.length === 0) return null;
  return (
    <dl className="grid grid-cols-1 gap-x-4 gap-y-3.5 sm:grid-cols-2">
      {known.map(({ label, value, node }) => (
        <div key={label} className="flex min-w-0 flex-col gap-1">
          <dt className="text-trovela-grey text-xs">{label}</dt>
          <dd className="flex items-center gap-2 wrap-anywhere font-medium text-sm text-trovela-navy">
            {node || value}
          </dd>
        </div>
      ))}
    </dl>
  );
}

/**
 * Without an icon the children land in a paragraph, so they must be inline content; beside an icon
 * they stand in a `div`, which takes blocks too.
 */
export function DetailHint({ icon: Icon, children }: { icon?: LucideIcon; children: ReactNode }) {
  if (!Icon) return <p className="text-sm text-trovela-grey">{children}</p>;
  return (
    <div className="flex gap-2.5 rounded-lg bg-trovela-creme/40 px-3 py-2.5 text-sm text-trovela-grey">
      <Icon aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
      <div className="min-w-0">{children}</div>
    </div>
  );
}

/** The color of a vehicle, beside its name. */
export function DetailColorSwatch({ hex }: { hex: string }) {
  // Hidden from assistive technology, so the color has to be named in text nearby. The hex value
  // is known only at run time, hence the inline style.
  return (
    <span
      aria-hidden="true"
      className="size-3 shrink-0 rounded-full border border-black/10"
      style={{ backgroundColor: hex }}
    />
  );
}

export function DetailStatTiles({ tiles }: { tiles: { label: string; value: ReactNode }[] }) {
  // The columns are fixed at three, so a fourth tile starts a new row. The reversed column shows
  // the figure above its label while `dt` still precedes `dd` in the markup.
  return (
    <dl className="grid grid-cols-3 gap-2">
      {tiles.map(({ label, value }) => (
        <div key={label} className="flex flex-col-reverse rounded-lg bg-trovela-creme/40 px-2 py-3 text-center">
          <dt className="text-[11px] text-trovela-grey leading-4">{label}</dt>
          <dd className="font-semibold text-lg text-trovela-navy tabular-nums">{value}</dd>
        </div>
      ))}
    </dl>
  );
}
