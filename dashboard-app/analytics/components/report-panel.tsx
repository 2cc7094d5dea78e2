/*
 * Gives the parts of a report their common frame: a titled panel with room for actions beside the
 * title and a note below the content. While a report loads, a skeleton can take its place, which
 * tells screen readers its label and shows everyone else grey bars.
 */
import { type ReactNode, useId } from "react";
import { Skeleton } from "#ui/foundation";

type ReportPanelProps = { title: string; note?: ReactNode; actions?: ReactNode; children: ReactNode };

/** One question of a report and its answer. */
export function ReportPanel({ title, note, actions, children }: ReportPanelProps) {
  // Ties the section to its heading, which gives the section its name. A generated id stays unique
  // with several panels on one page.
  const id = useId();
  // `min-w-0` lets the panel become narrower than its content inside a grid or flex row. The text
  // size for tables applies to whatever table the children bring along.
  return (
    <section
      aria-labelledby={id}
      className="flex min-w-0 flex-col gap-3 rounded-xl border border-trovela-creme bg-white p-5 [&_table]:text-sm"
    >
      <header className="flex flex-wrap items-center justify-between gap-2">
        <h3 id={id} className="font-semibold text-base text-trovela-navy">
          {title}
        </h3>
        {actions}
      </header>
      {children}
      {note && <p className="text-trovela-grey text-xs">{note}</p>}
    </section>
  );
}

/** Grey bars in the places of figures and charts. */
export const ReportSkeleton = ({ label }: { label: string }) => (
  <div role="status" className="flex flex-col gap-4">
    <p className="sr-only">{label}</p>
    <div className="grid gap-4 sm:grid-cols-2 lg:grid-cols-4">
      {["first", "second", "third", "fourth"].map((card) => (
        <div key={card} className="flex h-28 flex-col gap-3 rounded-xl bg-white p-5">
          <Skeleton className="h-4 w-24" />
          <Skeleton className="h-7 w-32" />
        </div>
      ))}
    </div>
    <div className="flex h-80 flex-col gap-4 rounded-xl bg-white p-5">
      <Skeleton className="h-4 w-40" />
      <Skeleton className="flex-1" />
    </div>
  </div>
);
