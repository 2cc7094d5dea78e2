import type { ReactNode } from "react";

/** A titled list of the help page. */
export function HelpCard({ title, action, children }: { title: string; action?: ReactNode; children: ReactNode }) {
  return (
    <section className="overflow-hidden rounded-xl border bg-white text-sm">
      <header className="flex items-center justify-between gap-4 border-b px-5 py-3.5">
        <h2 className="font-semibold text-base">{title}</h2>
        {action}
      </header>
      {children}
    </section>
  );
}
