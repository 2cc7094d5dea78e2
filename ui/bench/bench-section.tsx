import { type ReactNode, useId } from "react";

/** One subject of the bench, such as "Buttons". */
export function BenchSection({ title, children }: { title: string; children: ReactNode }) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className="flex flex-col gap-6 rounded-2xl bg-white p-4 sm:p-6">
      <h2 id={titleId} className="font-semibold text-lg">
        {title}
      </h2>
      {children}
    </section>
  );
}

/** Components that belong side by side, with a word that names them. */
export function BenchCase({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div className="flex flex-col gap-2">
      <p className="text-trovela-grey text-xs">{name}</p>
      <div className="flex flex-wrap items-start gap-3">{children}</div>
    </div>
  );
}
