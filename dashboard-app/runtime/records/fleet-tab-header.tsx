import type { ReactNode } from "react";

type FleetTabHeaderProps = {
  title: ReactNode;
  description?: ReactNode;
  actions?: ReactNode;
  /** No other heading names the page. */
  isPage?: boolean;
};

/**
 * The head of a section: what it is about, and what one can do there. From section to section the title and what follows stay
 * where they are: a line for the description is always kept free, and the distance below is the head's own.
 */
export function FleetTabHeader({ title, description, actions, isPage = false }: FleetTabHeaderProps) {
  const Title = isPage ? "h1" : "h2";
  return (
    <header className="mb-4 flex flex-col gap-4 sm:min-h-14 sm:flex-row sm:justify-between">
      <div className="min-w-0">
        <Title className="py-1 font-semibold text-2xl text-trovela-navy leading-8">{title}</Title>
        {description && <p className="-mt-1 text-sm text-trovela-grey">{description}</p>}
      </div>
      {actions && <div className="flex shrink-0 flex-wrap items-start gap-2 sm:justify-end">{actions}</div>}
    </header>
  );
}
