/*
 * Frames its children as a section that assistive technology announces by its heading.
 */
import { type ReactNode, useId } from "react";

/** A titled list of the help page. */
export function HelpCard({ title, action, children }: { title: string; action?: ReactNode; children: ReactNode }) {
  // A generated id keeps heading and section paired even with several cards on one page.
  const id = useId();
  return (
    <section aria-labelledby={id} className="overflow-hidden rounded-xl border bg-white text-sm">
      <header className="flex items-center justify-between gap-4 border-b px-5 py-3.5">
        <h2 id={id} className="font-semibold text-base">
          {title}
        </h2>
        {action}
      </header>
      {children}
    </section>
  );
}
