import { useQuery } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { resolveDriverPresence } from "#app/fleet/driver-presence";
import { fleetDriversQueryOptions, selectFleetDrivers, useFleetDriverStateStream } from "#app/fleet/drivers";
import type { KnownDriver } from "./order-driver-cell";

type LiveDriversProps = { organizationId: string; onChange: (drivers: ReadonlyMap<string, KnownDriver>) => void };

/** Follows a fleet's drivers for the rows of its orders. Where they are does not matter there. */
export function LiveDrivers({ organizationId, onChange }: LiveDriversProps) {
  useFleetDriverStateStream(organizationId);
  const { data } = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    select: selectFleetDrivers,
    meta: { silent: true },
  });
  const drivers = data?.map((driver): [string[], KnownDriver] => {
    const isSilent = ["reconnecting", "busy_connection_lost"].includes(resolveDriverPresence(driver));
    const { name, profilePhotoUrl: photoUrl, status } = driver;
    const known = { name, photoUrl: photoUrl ?? undefined, status, presenceHealth: isSilent ? "stale" : "fresh" };
    return [[driver.userId, driver.memberId], known];
  });
  // Reports come every few seconds; rows are drawn again only for what they show.
  const key = JSON.stringify(drivers);
  const tell = useEffectEvent(() => {
    if (drivers) onChange(new Map(drivers.flatMap(([ids, known]) => ids.map((id) => [id, known] as const))));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: equal drivers are told once.
  useEffect(() => tell(), [key]);
  return null;
}
