/*
 * Edits the driver, vehicle and shift times of a tour as a controlled form. The values live with
 * the caller: each field merges its one change into the current resources and hands the whole
 * object back. Drivers who are blocked stay visible but can't be picked, and a block on the driver
 * already chosen appears as an error under the field. The label helpers at the end build the
 * vehicle names and can be used elsewhere.
 */
import { Lock } from "lucide-react";
import { useId } from "react";
import { formatLicensePlate } from "#app/fleet/vehicle-types";
import { useTranslations } from "#ui/environment";
import { Checkbox, SelectField, TimeInput } from "#ui/fields";
import { Label } from "#ui/foundation";
import type { TourChoices } from "../data/use-tour-choices";
import { memberIdOf, type TourResources } from "../rules/tour-resources";

export type TourResourceFieldsProps = {
  resources: TourResources;
  choices: TourChoices;
  /**
   * Receives the complete resources, not just the changed field, so a caller can store the value
   * as it comes.
   */
  onChange: (resources: TourResources) => void;
  disabled?: boolean;
  /** Why nobody may change them now. */
  lockedReason?: string | undefined;
  /** A series knows from the times alone whether its shift ends on the next day. */
  repeating?: boolean;
};

/**
 * Select value that stands for "nobody" or "no vehicle". The resources hold an empty string for
 * that, so both selects translate on the way in and on the way out; this word must not reach the
 * caller as an id.
 */
const NOTHING = "none";

/** Driver, vehicle and shift of a tour. */
export function TourResourceFields({
  resources,
  choices: { drivers, vehicles, blockOf },
  onChange,
  disabled = false,
  lockedReason,
  repeating = false,
}: TourResourceFieldsProps) {
  const t = useTranslations("fleetScheduler.tourPlanner.fields");
  const id = useId();
  // Giving a reason is enough to lock every field, even when disabled is false.
  const isOff = disabled || lockedReason !== undefined;
  // Builds on the resources of this render and touches only the named field: choosing another
  // driver leaves vehicle, times and the next-day mark as they were.
  const change = (edit: Partial<TourResources>) => onChange({ ...resources, ...edit });
  // Asked only once a driver is chosen. It covers a driver who was picked earlier and is blocked
  // now, since the list itself offers no blocked driver.
  const blockReason = resources.memberId ? blockOf(resources.memberId) : undefined;

  return (
    <div className="flex flex-col gap-4">
      <div className="grid gap-4 sm:grid-cols-2">
        <SelectField
          id={`${id}-driver`}
          label={t("driver")}
          size="sm"
          disabled={isOff}
          placeholder={t("selectDriver")}
          value={resources.memberId || NOTHING}
          options={[
            { value: NOTHING, label: t("selectDriver") },
            ...drivers.map((driver) => {
              // The block is looked up by member id, the same id that is used as the option's
              // value. The driver's own id serves only as a name when there is none.
              const isBlocked = blockOf(memberIdOf(driver)) !== undefined;
              const name = driver.name || driver.id;
              const label = isBlocked ? `${name} · ${t("driverBlocked")}` : name;
              return { value: memberIdOf(driver), label, disabled: isBlocked };
            }),
          ]}
          errorText={blockReason !== undefined && t("driverBlockedReason", { reason: blockReason })}
          onValueChange={(memberId) => change({ memberId: memberId === NOTHING ? "" : memberId })}
        />
        <SelectField
          id={`${id}-vehicle`}
          label={t("vehicle")}
          size="sm"
          disabled={isOff}
          placeholder={t("selectVehicle")}
          value={resources.vehicleId || NOTHING}
          options={[
            { value: NOTHING, label: t("selectVehicle") },
            ...vehicles.map((vehicle) => ({ value: vehicle.id, label: vehicleLabel(vehicle) })),
          ]}
          onValueChange={(vehicleId) => change({ vehicleId: vehicleId === NOTHING ? "" : vehicleId })}
        />
        <div className="flex flex-col gap-1.5">
          <Label htmlFor={`${id}-start`}>{t("startTime")}</Label>
          <TimeInput
            id={`${id}-start`}
            label={t("startTime")}
            disabled={isOff}
            value={resources.startTime}
            onValueChange={(startTime) => change({ startTime })}
          />
        </div>
        <div className="flex flex-col gap-1.5">
          <Label htmlFor={`${id}-end`}>{t("endTime")}</Label>
          <TimeInput
            id={`${id}-end`}
            label={t("endTime")}
            disabled={isOff}
            value={resources.endTime}
            onValueChange={(endTime) => change({ endTime })}
          />
        </div>
      </div>
      {!repeating && (
        <Label htmlFor={`${id}-next-day`} className="flex items-center gap-2 font-normal text-sm">
          <Checkbox
            id={`${id}-next-day`}
            disabled={isOff}
            checked={resources.endsNextDay}
            onCheckedChange={(endsNextDay) => change({ endsNextDay })}
          />
          {t("endsNextDay")}
        </Label>
      )}
      {lockedReason && (
        <p className="flex items-center gap-2 text-sm text-trovela-grey">
          <Lock aria-hidden="true" className="size-4 shrink-0" />
          {lockedReason}
        </p>
      )}
    </div>
  );
}

/**
 * Names just the fields that the labels need, so any vehicle object that has them fits, whichever
 * list it comes from.
 */
type VehicleName = {
  id: string;
  licensePlate: string;
  licensePlateCountry?: string;
  brandName: string;
  modelName: string;
};

/**
 * An empty plate is returned as it is and never reaches the formatter.
 */
export const plateOf = ({ licensePlate, licensePlateCountry }: Omit<VehicleName, "id">): string =>
  licensePlate && formatLicensePlate(licensePlate, licensePlateCountry);

/**
 * Empty parts drop out together with their separator: no plate, brand "Alpha" and model "Two" give
 * "Alpha · Two". When all three are empty the id is used, so an option in the select isn't left
 * without a text.
 */
export const vehicleLabel = (vehicle: VehicleName): string =>
  [plateOf(vehicle), vehicle.brandName, vehicle.modelName].filter(Boolean).join(" · ") || vehicle.id;
