/*
 * Sets a carrier's avatar beside two stacked lines, name above slug; each line is cut with an
 * ellipsis when the row gets too narrow for it.
 */
import type { TransportCompany } from "#app/orders/favorites";
import { OrgAvatar } from "#app/orders/route";

/** A carrier as lists show him. */
export function ProviderName({ provider: { name, slug, logo } }: { provider: TransportCompany }) {
  return (
    <span className="flex min-w-0 items-center gap-3">
      <OrgAvatar name={name} logoUrl={logo} />
      <span className="flex min-w-0 flex-col">
        <span className="truncate font-medium text-sm">{name}</span>
        <span className="truncate text-trovela-grey text-xs">{slug}</span>
      </span>
    </span>
  );
}
