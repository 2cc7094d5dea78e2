/*
 * Lays out a titled block with an optional note and lead, and names the section after its heading.
 */
import type { ReactNode } from "react";

/**
 * The id is set on the heading and referenced by aria-labelledby, so it must be unique on the
 * page.
 */
type TmsCheckoutSectionProps = { id: string; title: string; titleNote?: string; lead?: string; children: ReactNode };

/** One step of the checkout. */
export function TmsCheckoutSection({ id, title, titleNote, lead, children }: TmsCheckoutSectionProps) {
  return (
    <section aria-labelledby={id}>
      <h2 id={id} className="font-semibold text-lg">
        {title}
        {titleNote && <span className="font-normal text-trovela-grey"> {titleNote}</span>}
      </h2>
      {lead && <p className="mt-1 text-sm text-trovela-grey">{lead}</p>}
      <div className="mt-4">{children}</div>
    </section>
  );
}
