/*
 * Lets a user pick a vehicle's status from a list and reports the pick to its parent. The
 * component is controlled: it keeps no status itself and shows the given value until the parent
 * passes another. The list works with strings while the rest works with enum values, so the status
 * is turned into text on the way in and looked up again on the way out.
 */
import type { FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger } from "#ui/fields";
import { cn, Spinner } from "#ui/foundation";
import { useVehicleStatusLabel, VEHICLE_STATUSES, vehicleStatusTone } from "./vehicle-status";

/**
 * Keyed by the tones that vehicleStatusTone returns; a new tone there needs a colour here.
 */
const dots = {
  success: "bg-green-progress",
  warning: "bg-amber-progress",
  destructive: "bg-red-progress",
  outline: "bg-trovela-grey-muted",
};

type VehicleStatusSelectProps = {
  value: FleetVehicleStatus;
  onChange: (status: FleetVehicleStatus) => void;
  isChanging: boolean;
  label: string;
  className?: string;
};

/** The state of a vehicle, changed on the spot. */
export function VehicleStatusSelect({ value, onChange, isChanging, label, className }: VehicleStatusSelectProps) {
  const t = useTranslations("fleetManagement.vehicles.table");
  const statusLabel = useVehicleStatusLabel();
  // Hidden from screen readers, since the label beside it says the same in words.
  const dot = (status: FleetVehicleStatus) => (
    <span aria-hidden="true" className={cn("size-2 shrink-0 rounded-full", dots[vehicleStatusTone(status)])} />
  );
  return (
    <Select
      value={String(value)}
      // Switched off, it would lose the focus that its list gives back.
      readOnly={isChanging}
      onValueChange={(next: string | null) => {
        // A null or unknown string finds no status and is dropped. Picking the current status
        // again reports nothing either, which spares a needless write.
        const status = VEHICLE_STATUSES.find((known) => String(known) === next);
        if (status !== undefined && status !== value) onChange(status);
      }}
    >
      <SelectTrigger size="sm" aria-label={label} aria-busy={isChanging || undefined} className={cn("h-9", className)}>
        <span className="flex! min-w-0 items-center gap-2">
          {isChanging ? <Spinner className="size-4" /> : dot(value)}
          <span className="truncate">{isChanging ? t("updating") : statusLabel(value)}</span>
        </span>
      </SelectTrigger>
      <SelectContent>
        {VEHICLE_STATUSES.map((status) => (
          <SelectItem key={status} value={String(status)} className="gap-2 text-sm">
            {statusLabel(status)}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
