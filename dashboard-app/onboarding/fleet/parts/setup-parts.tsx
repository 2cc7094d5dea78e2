/*
 * Holds the presentational pieces from which a setup step is drawn: its question, the card that
 * holds the answer, and the single line that stands for a step not being answered now. They keep
 * no state and get texts, actions and content from the caller.
 */
import { Check } from "lucide-react";
import { type ReactNode, useId } from "react";
import { cn } from "#ui/foundation";

/** What opens a step: the question, as somebody would ask it. */
export function SetupMessage({ children }: { children: ReactNode }) {
  return <p className="text-balance font-semibold text-2xl leading-snug">{children}</p>;
}

type SetupSectionProps = { title: string; description?: ReactNode; action?: ReactNode; children: ReactNode };

/** The card in which a step is answered. */
export function SetupSection({ title, description, action, children }: SetupSectionProps) {
  // A generated id ties the section to its heading, so several cards on one page don't share an id
  // and each is announced by its own title.
  const titleId = useId();
  return (
    <section
      aria-labelledby={titleId}
      className="flex flex-col gap-5 rounded-2xl border border-trovela-creme bg-white p-6 shadow-xs"
    >
      <header className="flex flex-wrap items-start justify-between gap-x-4 gap-y-1">
        <h2 id={titleId} className="font-semibold text-lg">
          {title}
        </h2>
        {action}
        {description && <p className="w-full text-sm text-trovela-grey">{description}</p>}
      </header>
      {children}
    </section>
  );
}

/**
 * Leaving out open draws the step as finished, with a filled circle and a check mark. A step still
 * ahead has to pass open. The circle is hidden from screen readers, so it conveys nothing to them.
 */
type SetupSummaryRowProps = { title: string; summary?: ReactNode; open?: boolean; action?: ReactNode };

/** One line for a step that lies behind or ahead. */
export function SetupSummaryRow({ title, summary, open = false, action }: SetupSummaryRowProps) {
  return (
    <div className="flex min-h-11 items-center gap-3 rounded-xl bg-white px-4 py-2 text-sm">
      <span
        aria-hidden="true"
        className={cn(
          "flex size-5 shrink-0 items-center justify-center rounded-full",
          open ? "border-2 border-trovela-creme-dark" : "bg-trovela-navy text-white",
        )}
      >
        {!open && <Check className="size-3.5" />}
      </span>
      <span className="flex min-w-0 flex-1 flex-col gap-x-3 sm:flex-row">
        <span className="shrink-0 font-medium">{title}</span>
        <span className="truncate text-trovela-grey">{summary}</span>
      </span>
      {action}
    </div>
  );
}
