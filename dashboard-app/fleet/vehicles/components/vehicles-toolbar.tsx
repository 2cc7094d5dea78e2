import { Search } from "lucide-react";
import { FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger } from "#ui/fields";
import { useVehicleStatusLabel, VEHICLE_STATUSES } from "./vehicle-status";

const CHOICES = [FleetVehicleStatus.UNSPECIFIED, ...VEHICLE_STATUSES];

type VehiclesToolbarProps = {
  search: string;
  onSearch: (text: string) => void;
  status: FleetVehicleStatus;
  onStatusChange: (status: FleetVehicleStatus) => void;
};

/** Finds a vehicle among many. */
export function VehiclesToolbar({ search, onSearch, status, onStatusChange }: VehiclesToolbarProps) {
  const t = useTranslations("fleetManagement.vehicles");
  const statusLabel = useVehicleStatusLabel();
  const labelOf = (choice: FleetVehicleStatus) =>
    choice === FleetVehicleStatus.UNSPECIFIED ? t("allStatuses") : statusLabel(choice);
  return (
    <div className="flex flex-wrap gap-2">
      <label className="flex h-(--control-tool) min-w-48 flex-[0_1_20rem] items-center gap-2 rounded-md bg-white px-3 text-sm shadow-xs focus-within:ring-2 focus-within:ring-trovela-blue">
        <Search aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
        <input
          type="search"
          aria-label={t("search")}
          placeholder={t("search")}
          value={search}
          maxLength={128}
          onChange={({ target }) => onSearch(target.value)}
          className="min-w-0 flex-1 truncate bg-transparent outline-none placeholder:text-trovela-grey"
        />
      </label>
      <Select
        value={String(status)}
        onValueChange={(next: string | null) => onStatusChange(Number(next) as FleetVehicleStatus)}
      >
        <SelectTrigger
          size="sm"
          aria-label={t("statusFilter")}
          className="w-auto min-w-44 rounded-md border-transparent shadow-xs"
        >
          {labelOf(status)}
        </SelectTrigger>
        <SelectContent>
          {CHOICES.map((choice) => (
            <SelectItem key={choice} value={String(choice)} className="text-sm">
              {labelOf(choice)}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </div>
  );
}
