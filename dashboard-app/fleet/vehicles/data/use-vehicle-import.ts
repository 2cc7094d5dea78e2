import { useRef } from "react";
import { useChange } from "#app/runtime/changes";
import { arrivedRows } from "../rules/vehicle-import";
import { bulkImportFleetVehicles, findFleetVehicles, type VehicleImport } from "./fleet-vehicle-client";

/** Adds many vehicles at once. If the answer gets lost, those tell of the rows that the fleet did not have before. */
export function useVehicleImport() {
  const held = useRef<ReadonlySet<string>>(undefined);
  return useChange({
    async send(vehicles: VehicleImport) {
      // An earlier import must not count for this one, should the fleet's vehicles not be read now.
      held.current = undefined;
      held.current = new Set((await findFleetVehicles(vehicles.organizationId)).map(({ id }) => id));
      return bulkImportFleetVehicles(vehicles);
    },
    async ifUnanswered({ organizationId, rows }) {
      const before = held.current;
      if (!before) return undefined;
      const arrived = (await findFleetVehicles(organizationId)).filter(({ id }) => !before.has(id));
      const results = arrivedRows(rows, arrived);
      const successCount = results.filter(({ success }) => success).length;
      return successCount > 0 ? { results, successCount, failureCount: rows.length - successCount } : undefined;
    },
  });
}
