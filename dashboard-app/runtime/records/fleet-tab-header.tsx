import type { ReactNode } from "react";
import { cn } from "#ui/foundation";

type FleetTabHeaderProps = { title: ReactNode; description?: ReactNode; actions?: ReactNode; className?: string };

/** The head of a section: what it is about, and what one can do there. */
export function FleetTabHeader({ title, description, actions, className }: FleetTabHeaderProps) {
  return (
    <header className={cn("flex flex-col gap-4 sm:flex-row sm:items-center sm:justify-between", className)}>
      <div className="min-w-0">
        <h2 className="font-semibold text-2xl text-trovela-navy leading-8">{title}</h2>
        {description && <p className="mt-1 text-sm text-trovela-grey">{description}</p>}
      </div>
      {actions && <div className="flex shrink-0 flex-wrap items-center gap-2 sm:justify-end">{actions}</div>}
    </header>
  );
}
