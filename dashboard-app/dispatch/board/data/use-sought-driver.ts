import { useEffect, useEffectEvent } from "react";
import type { FleetDriver } from "#app/fleet/drivers";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";

/** Shows the driver to whom a link leads. The address forgets him then, so that the same link works again. */
export function useSoughtDriver(
  drivers: readonly FleetDriver[],
  isReady: boolean,
  show: (driver: FleetDriver) => void,
) {
  const { localizedPathname: path, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const userId = isReady ? searchParams.get("driver") : null;
  const find = useEffectEvent(() => {
    const driver = drivers.find((entry) => entry.userId === userId);
    if (driver) show(driver);
    const query = new URLSearchParams(searchParams);
    query.delete("driver");
    router.replace(query.size > 0 ? `${path}?${query}` : path, { scroll: false });
  });
  useEffect(() => {
    if (userId) find();
  }, [userId]);
}
