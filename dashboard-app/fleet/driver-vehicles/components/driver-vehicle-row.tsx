/*
 * Shows one vehicle of a driver's list as a list item: its photo or a placeholder text, the plate,
 * a badge for the default vehicle, type and year, and a row of buttons. It keeps no state of its
 * own. Every button calls a callback from `actions`, and the two pending flags disable the
 * matching button and give it a spinner. Without `actions` the row of buttons is left out, so the
 * vehicle can only be looked at.
 */
import { Camera } from "lucide-react";
import { LicensePlate, type VehicleTypeCard, VehicleTypeImage } from "#app/fleet/vehicle-types";
import type { FleetVehicle } from "#app/fleet/vehicles";
import { useRemotePicture } from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge, Button, Spinner } from "#ui/foundation";
import { SafeImage } from "#ui/media";

type DriverVehicleRowProps = {
  vehicle: FleetVehicle;
  /**
   * Undefined when no card has the vehicle's type id, for instance while the types still load. The
   * row then leaves out the type's image and cannot fall back to its name.
   */
  type: VehicleTypeCard | undefined;
  isDefault: boolean;
  /** Without it, the fleet's dispatchers look after the vehicle. */
  actions?: { onEdit: () => void; onPhoto: () => void; onSetDefault: () => void; onDelete: () => void } | undefined;
  /**
   * Both flags concern this vehicle alone: the page compares the id of the pending change with the
   * row's, so the buttons of other rows stay usable.
   */
  isSettingDefault: boolean;
  isDeleting: boolean;
};

export function DriverVehicleRow({
  vehicle,
  type,
  isDefault,
  actions,
  isSettingDefault,
  isDeleting,
}: DriverVehicleRowProps) {
  const t = useTranslations("driverVehicles");
  // Called without a photo too, because hooks must run in the same order on each render; the
  // result is used only where `photoUrl` is set.
  const picture = useRemotePicture(vehicle.photoUrl);
  // Missing parts are dropped before joining, so a brand without a model gives just the brand.
  // With neither, the join gives an empty string, which `||` passes over in favour of the type's
  // name and `??` would keep.
  const name = [vehicle.brandName, vehicle.modelName].filter(Boolean).join(" ") || type?.name;
  return (
    <li className="flex flex-col gap-4 border-trovela-creme border-b p-4 last:border-0 sm:flex-row sm:items-center sm:p-5">
      <span className="flex h-24 w-32 shrink-0 items-center justify-center overflow-hidden rounded-lg bg-trovela-surface text-trovela-grey text-xs">
        {vehicle.photoUrl ? <SafeImage src={picture} alt="" className="size-full object-cover" /> : t("photos.missing")}
      </span>
      <div className="flex min-w-0 flex-1 flex-col gap-2">
        <div className="flex flex-wrap items-center gap-2">
          {vehicle.licensePlate && (
            <LicensePlate plate={vehicle.licensePlate} country={vehicle.licensePlateCountry} className="h-6 text-sm" />
          )}
          {isDefault && <Badge variant="secondary">{t("defaultBadge")}</Badge>}
        </div>
        <p className="flex items-center gap-2 text-sm text-trovela-grey">
          {type && <VehicleTypeImage type={type} className="h-7 w-11" />}
          {joinFacts([name, vehicle.year])}
        </p>
        {actions && (
          <div className="flex flex-wrap gap-2">
            <Button variant="outline" size="chat" onClick={actions.onEdit}>
              {t("edit")}
            </Button>
            {!vehicle.photoUrl && (
              <Button variant="outline" size="chat" onClick={actions.onPhoto}>
                <Camera aria-hidden="true" />
                {t("photos.takeWithPhone")}
              </Button>
            )}
            {!isDefault && (
              <Button variant="ghost" size="chat" onClick={actions.onSetDefault} disabled={isSettingDefault}>
                {isSettingDefault && <Spinner className="size-4" />}
                {t(isSettingDefault ? "settingDefault" : "setDefault")}
              </Button>
            )}
            <Button
              variant="ghost"
              size="chat"
              onClick={actions.onDelete}
              disabled={isDeleting}
              className="text-red-text hover:text-red-text"
            >
              {isDeleting && <Spinner className="size-4" />}
              {t(isDeleting ? "deleting" : "delete")}
            </Button>
          </div>
        )}
      </div>
    </li>
  );
}
