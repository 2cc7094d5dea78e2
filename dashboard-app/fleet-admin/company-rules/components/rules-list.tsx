/*
 * Provides the layout for lists of rules: a titled section, its rows and a box for when there is
 * nothing to list. A section draws the lines between its direct children, while the rows bring the
 * line colour, so rows belong directly inside it. The row with a label and a value builds on the
 * plain row and inherits its clickable and static forms. Nothing here holds state.
 */
import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";

/**
 * `action` sits at the end of the title line, whose minimum height keeps titles level with and
 * without one.
 */
type RulesSectionProps = { title: string; action?: ReactNode; children: ReactNode };

/** Rules of one kind under their name. */
export function RulesSection({ title, action, children }: RulesSectionProps) {
  return (
    <section className="flex flex-col gap-2">
      <div className="flex min-h-9 items-center justify-between gap-4">
        <h3 className="font-semibold text-base">{title}</h3>
        {action}
      </div>
      <div className="overflow-hidden rounded-xl border border-trovela-creme bg-white [&>*+*]:border-t">{children}</div>
    </section>
  );
}

/**
 * `disabled` has an effect only together with `onClick`, since a row without it is no button.
 */
type RulesListRowProps = { onClick?: (() => void) | undefined; disabled?: boolean; children: ReactNode };

/** One rule; with `onClick` the whole row opens it. */
export function RulesListRow({ onClick, disabled, children }: RulesListRowProps) {
  const look = "flex min-h-14 w-full items-center gap-4 border-trovela-creme px-4 py-2.5 text-start text-sm";
  // A span rather than a div, because the same content also goes into a button, which may hold
  // only phrasing content.
  const content = <span className="min-w-0 flex-1">{children}</span>;
  // Without a handler the row is a plain div, so it takes no focus and shows no arrow.
  if (!onClick) return <div className={look}>{content}</div>;
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onClick}
      className={cn(
        look,
        "transition-colors enabled:hover:bg-trovela-surface disabled:opacity-60",
        "focus-visible:outline-2 focus-visible:outline-trovela-navy focus-visible:-outline-offset-2",
      )}
    >
      {content}
      <ChevronRight aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
    </button>
  );
}

/**
 * Takes over `onClick` and `disabled` from the plain row and passes them on unchanged.
 */
type RulesValueRowProps = Omit<RulesListRowProps, "children"> & { label: ReactNode; value: ReactNode };

/** A rule as a name and what it says, line by line. */
export function RulesValueRow({ label, value, ...row }: RulesValueRowProps) {
  // Line breaks inside a text value are kept (`whitespace-pre-line`). On narrow screens the value
  // goes below the label.
  return (
    <RulesListRow {...row}>
      <span className="grid min-w-0 flex-1 gap-x-4 sm:grid-cols-[12rem_1fr]">
        <span className="font-medium">{label}</span>
        <span className="whitespace-pre-line text-trovela-grey">{value}</span>
      </span>
    </RulesListRow>
  );
}

type RulesEmptyStateProps = { title: string; description: string; action?: ReactNode };

export function RulesEmptyState({ title, description, action }: RulesEmptyStateProps) {
  return (
    <div className="flex flex-col items-center gap-1 rounded-xl border border-trovela-grey-muted border-dashed px-6 py-12 text-center text-sm">
      <p className="font-semibold text-base">{title}</p>
      <p className="max-w-md text-trovela-grey">{description}</p>
      {action && <div className="mt-4">{action}</div>}
    </div>
  );
}
