import type { ReactNode } from "react";

type StepCardProps = { title: string; text?: ReactNode; children: ReactNode };

/** One step of the application: what it is about, and what to do. */
export function StepCard({ title, text, children }: StepCardProps) {
  return (
    <section aria-label={title} className="flex flex-col gap-6 rounded-2xl bg-white p-6 shadow-xs">
      <div className="flex flex-col gap-1">
        <h2 className="font-semibold text-xl">{title}</h2>
        {text && <p className="text-trovela-grey">{text}</p>}
      </div>
      {children}
    </section>
  );
}
