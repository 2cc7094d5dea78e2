import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";

type EmptyStateProps = {
  icon: LucideIcon;
  title: ReactNode;
  description?: ReactNode;
  /** The way out, such as a button that clears the filters. */
  action?: ReactNode;
};

/** Says why a list is empty and what comes next. */
export function EmptyState({ icon: Icon, title, description, action }: EmptyStateProps) {
  return (
    <div className="flex flex-col items-center justify-center py-12 text-center">
      <Icon aria-hidden="true" strokeWidth={1.5} className="mb-4 size-16 text-trovela-grey" />
      <h3 className="mb-2 font-semibold text-lg">{title}</h3>
      {description && <p className="max-w-sm text-trovela-grey">{description}</p>}
      {action && <div className="mt-6">{action}</div>}
    </div>
  );
}
