/*
 * Lays out one named part of a tender: the heading with an optional note stands to the left of the
 * content from the sm breakpoint on, and above it on narrower screens.
 */
import { type ReactNode, useId } from "react";

type TenderSectionProps = { title: string; note?: ReactNode; children: ReactNode };

/** A part of a tender with its name beside it. */
export function TenderSection({ title, note, children }: TenderSectionProps) {
  // The section points to its heading by this id, so assistive technology announces it by its
  // title. A fixed id would clash when several sections stand on one page.
  const id = useId();
  return (
    <section
      aria-labelledby={id}
      className="grid gap-x-6 gap-y-2 border-trovela-creme border-b py-5 text-sm last:border-b-0 sm:grid-cols-[7rem_minmax(0,1fr)]"
    >
      <div>
        <h3 id={id} className="font-semibold">
          {title}
        </h3>
        {note && <p className="mt-1 text-trovela-grey text-xs">{note}</p>}
      </div>
      <div className="min-w-0">{children}</div>
    </section>
  );
}
