import { type ReactNode, useId } from "react";
import { Button, Skeleton } from "#ui/foundation";

type ReportPanelProps = { title: string; note?: ReactNode; actions?: ReactNode; children: ReactNode };

/** One question of a report and its answer. */
export function ReportPanel({ title, note, actions, children }: ReportPanelProps) {
  const id = useId();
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
      {note && <p className="text-trovela-grey text-xs">{note}</p>}
      {children}
    </section>
  );
}

type ReportFailureProps = { message: string; retryLabel: string; onRetry: () => unknown };

/** Stands in the place of a report that could not be loaded. */
export const ReportFailure = ({ message, retryLabel, onRetry }: ReportFailureProps) => (
  <div role="alert" className="flex flex-wrap items-center gap-4 rounded-xl bg-white px-6 py-4 text-sm">
    <p className="min-w-0 flex-1">{message}</p>
    <Button variant="outline" size="chat" onClick={() => onRetry()}>
      {retryLabel}
    </Button>
  </div>
);

/** Grey blocks in the places of figures and charts. */
export const ReportSkeleton = ({ label }: { label: string }) => (
  <div role="status" className="flex flex-col gap-4">
    <p className="sr-only">{label}</p>
    <div className="grid gap-4 sm:grid-cols-2 lg:grid-cols-4">
      {["first", "second", "third", "fourth"].map((card) => (
        <Skeleton key={card} className="h-28 rounded-xl bg-white" />
      ))}
    </div>
    <Skeleton className="h-80 rounded-xl bg-white" />
  </div>
);
