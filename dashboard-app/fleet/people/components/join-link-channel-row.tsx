/*
 * Lays out one entry of a list: icon, title and description, with an optional action beside them
 * and optional content below.
 */
import type { ReactNode } from "react";

type JoinLinkChannelRowProps = {
  icon: ReactNode;
  title: string;
  description: string;
  action?: ReactNode;
  children?: ReactNode;
};

/** One way to hand out the link. */
export function JoinLinkChannelRow({ icon, title, description, action, children }: JoinLinkChannelRowProps) {
  // Renders an `li`, so it belongs directly inside a list. The icon is hidden from screen readers
  // because the title already names the entry.
  return (
    <li className="flex flex-col gap-3 p-4">
      <div className="flex items-center gap-3">
        <span aria-hidden="true" className="flex size-5 shrink-0 items-center justify-center text-trovela-navy">
          {icon}
        </span>
        <div className="min-w-0 flex-1">
          <p className="font-semibold text-sm">{title}</p>
          <p className="text-trovela-grey text-xs">{description}</p>
        </div>
        {action}
      </div>
      {children}
    </li>
  );
}
