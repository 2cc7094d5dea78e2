/*
 * Draws the bar above the vehicle list, with search, a status filter and the buttons for
 * permissions, import and adding. It holds no state: search text and status come in as props and
 * go back out through callbacks. The buttons appear for those who may edit, whereas search and
 * filter are there for everybody.
 */
import { Plus, ShieldCheck, Upload } from "lucide-react";
import type { ReactNode } from "react";
import { FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { FilterMenu, SearchField, Toolbar, ToolbarButton } from "#ui/tables";
import { useVehicleStatusLabel, VEHICLE_STATUSES } from "./vehicle-status";

/**
 * Stands for "no filter" here, and is not offered as a status of its own.
 */
const { UNSPECIFIED } = FleetVehicleStatus;

type VehiclesToolbarProps = {
  /** How many there are. */
  description: ReactNode;
  search: string;
  onSearch: (text: string) => void;
  /**
   * UNSPECIFIED shows vehicles of all statuses.
   */
  status: FleetVehicleStatus;
  onStatusChange: (status: FleetVehicleStatus) => void;
  /** Dispatchers only look for vehicles. */
  mayEdit: boolean;
  /** Nothing while it is not known who may add vehicles. */
  onPermissions: (() => void) | undefined;
  onImport: () => void;
  onAdd: () => void;
};

/** Finds a vehicle among many, and adds others. */
export function VehiclesToolbar({
  description,
  search,
  onSearch,
  status,
  onStatusChange,
  mayEdit,
  onPermissions,
  onImport,
  onAdd,
}: VehiclesToolbarProps) {
  const t = useTranslations("fleetManagement.vehicles");
  const statusLabel = useVehicleStatusLabel();
  // The menu knows strings only. UNSPECIFIED goes in as "all"; when "all" is chosen, no status
  // matches it and the fallback turns it back into UNSPECIFIED. The permissions button stays
  // visible but disabled until its callback is there, so the bar does not shift.
  return (
    <Toolbar
      isSection
      title={t("title")}
      description={description}
      first={<SearchField label={t("search")} value={search} onChange={onSearch} />}
      filters={
        <FilterMenu
          name={t("statusFilter")}
          value={status === UNSPECIFIED ? "all" : String(status)}
          choices={[
            { value: "all", title: t("allStatuses") },
            ...VEHICLE_STATUSES.map((choice) => ({ value: String(choice), title: statusLabel(choice) })),
          ]}
          onChoose={(choice) => onStatusChange(VEHICLE_STATUSES.find((one) => String(one) === choice) ?? UNSPECIFIED)}
        />
      }
      actions={
        mayEdit && (
          <>
            <ToolbarButton
              icon={ShieldCheck}
              label={t("permissions")}
              disabled={!onPermissions}
              onClick={onPermissions}
            />
            <ToolbarButton icon={Upload} label={t("importCsv")} onClick={onImport} />
          </>
        )
      }
      main={mayEdit && <ToolbarButton isMain icon={Plus} label={t("add")} onClick={onAdd} />}
    />
  );
}
