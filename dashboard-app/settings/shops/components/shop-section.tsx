import type { ReactNode } from "react";
import { FleetTabHeader } from "#app/runtime/records";

type ShopSectionProps = { title: string; description?: ReactNode; children: ReactNode };

/** One shop system, or what the shops have sent. */
export const ShopSection = ({ title, description, children }: ShopSectionProps) => (
  <section aria-label={title} className="flex flex-col parts-4 text-sm">
    <FleetTabHeader title={title} description={description} />
    {children}
  </section>
);

/** A detail of a shop: its name, and what it is. */
export const ShopFact = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex gap-4 py-2">
    <dt className="w-44 shrink-0 text-trovela-grey">{label}</dt>
    <dd className="min-w-0 flex-1 break-words">{children}</dd>
  </div>
);
