import { OrgAvatar } from "#app/dispatch/route";
import type { TransportCompany } from "../rules/transport-company";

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
