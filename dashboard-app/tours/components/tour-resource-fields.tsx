/*
 * Renders the controls for driver, vehicle and shift of a tour without keeping any values itself:
 * each edit is merged into the given resources and handed up whole through onChange. The two
 * selects turn an empty id into null for their combobox and a cleared choice back into an empty
 * string. What may be chosen is decided per entry, for drivers by the company rules and for
 * vehicles by their readiness. Both keep a choice visible that could not be made anew, so that an
 * existing tour still shows whom and what it has.
 */
import { Lock } from "lucide-react";
import { type ReactNode, useId } from "react";
import { DriverCombobox } from "#app/fleet/drivers";
import { assignmentVehicleBlock } from "#app/fleet/vehicle-types";
import { plateLabel, VehicleCombobox } from "#app/fleet/vehicles";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Checkbox, Field, SelectFieldShell, TimeInput } from "#ui/fields";
import { Label } from "#ui/foundation";
import type { TourChoices } from "../data/use-tour-choices";
import { memberIdOf, type TourResources } from "../rules/tour-resources";

export type TourResourceFieldsProps = {
  /**
   * The complete current values. They are copied on an edit, not altered, so the parent has to
   * pass the new object back for the controls to show it.
   */
  resources: TourResources;
  choices: TourChoices;
  onChange: (resources: TourResources) => void;
  disabled?: boolean;
  /** Why nobody may change them now. */
  lockedReason?: string | undefined;
  /** A series knows from the times alone whether its shift ends on the next day. */
  repeating?: boolean;
};

/** Driver, vehicle and shift of a tour. */
export function TourResourceFields({
  resources,
  choices: { drivers, vehicles, readiness, companyRules },
  onChange,
  disabled = false,
  lockedReason,
  repeating = false,
}: TourResourceFieldsProps) {
  const t = useTranslations("fleetScheduler.tourPlanner.fields");
  // Prefixes the ids of all controls, so that labels still point to their own inputs when these
  // fields appear twice on a page.
  const id = useId();
  // Any lockedReason other than undefined locks the fields, even an empty one, though an empty one
  // shows no line below them.
  const isOff = disabled || lockedReason !== undefined;
  // Starts from the resources of this render. Two calls before the parent has rendered again would
  // both build on the same values, and the later one would drop the edit of the earlier.
  const change = (edit: Partial<TourResources>) => onChange({ ...resources, ...edit });

  return (
    <div className="flex flex-col gap-4">
      <div className="grid gap-4 sm:grid-cols-2">
        <TourDriverSelect
          id={`${id}-driver`}
          memberId={resources.memberId}
          drivers={drivers}
          vehicles={vehicles}
          companyRules={companyRules}
          disabled={isOff}
          onChange={(memberId) => change({ memberId })}
        />
        <TourVehicleSelect
          id={`${id}-vehicle`}
          vehicleId={resources.vehicleId}
          vehicles={vehicles}
          // A series runs for months, and its vehicle will be ready again.
          readiness={repeating ? undefined : readiness}
          disabled={isOff}
          onChange={(vehicleId) => change({ vehicleId })}
        />
        <TourPlannerField id={`${id}-start`} label={t("startTime")}>
          <TimeInput
            id={`${id}-start`}
            label={t("startTime")}
            disabled={isOff}
            value={resources.startTime}
            onValueChange={(startTime) => change({ startTime })}
          />
        </TourPlannerField>
        <TourPlannerField id={`${id}-end`} label={t("endTime")}>
          <TimeInput
            id={`${id}-end`}
            label={t("endTime")}
            disabled={isOff}
            value={resources.endTime}
            onValueChange={(endTime) => change({ endTime })}
          />
        </TourPlannerField>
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

/** A control of the planner with its label above. */
export const TourPlannerField = ({ id, ...field }: { id: string; label: string; children: ReactNode }) => (
  <Field htmlFor={id} {...field} />
);

/**
 * Shared by both selects. Their onChange receives an empty string when the choice is cleared,
 * never null.
 */
type ChoiceProps = { id: string; disabled?: boolean; onChange: (id: string) => void };

/** Who drives. Whom the fleet's own rules block cannot be chosen, and is named when he was. */
export function TourDriverSelect({
  id,
  memberId,
  drivers,
  vehicles,
  companyRules,
  disabled = false,
  onChange,
}: ChoiceProps & Pick<TourChoices, "drivers" | "vehicles" | "companyRules"> & { memberId: string }) {
  const t = useTranslations("fleetScheduler.tourPlanner.fields");
  const tPickers = useTranslations("fleetManagement.companyRules.pickers");
  const locale = useLocale();
  // Asked for the driver already chosen, to explain under the field why he is blocked. The same
  // rule is asked again for each entry in the list, where it makes the entry unavailable.
  const reason = memberId ? companyRules.driver(memberId) : undefined;
  // Keyed by the driver's own id, which is why the plate is looked up with driver.id before
  // memberIdOf replaces that id in the copied entry. From then on value, onChange and companyRules
  // all work with the member id. If several vehicles name the same driver, the last one in the
  // list gives the plate. The sorting works on the array that map has created and leaves the
  // drivers passed in as they were.
  const plates = new Map(vehicles.map((vehicle) => [vehicle.assignedDriverId, plateLabel(vehicle)]));
  return (
    <SelectFieldShell
      id={id}
      label={t("driver")}
      errorText={reason !== undefined && t("driverBlockedReason", { reason })}
      className="[&_input]:border-2 [&_input]:placeholder:font-normal"
    >
      {(control) => (
        <DriverCombobox
          {...control}
          drivers={drivers
            .map((driver) => ({ ...driver, id: memberIdOf(driver), vehiclePlate: plates.get(driver.id) }))
            .sort((one, other) => one.name.localeCompare(other.name, locale))}
          value={memberId || null}
          onValueChange={(chosen) => onChange(chosen ?? "")}
          disabled={disabled}
          label={t("driver")}
          placeholder={t("selectDriver")}
          clearLabel={tPickers("clear")}
          emptyLabel={tPickers("driverNone")}
          loadingLabel={tPickers("loading")}
          unavailableLabel={(driver) => (companyRules.driver(driver.id) === undefined ? null : t("driverBlocked"))}
        />
      )}
    </SelectFieldShell>
  );
}

/**
 * Readiness may be undefined but cannot be left out, so each caller has to decide whether it
 * counts.
 */
type VehicleSelectProps = ChoiceProps &
  Pick<TourChoices, "vehicles"> & { readiness: TourChoices["readiness"] | undefined; vehicleId: string };

/** With what. Where readiness counts, a vehicle that cannot drive now says why and cannot be chosen. */
export function TourVehicleSelect({
  id,
  vehicleId,
  vehicles,
  readiness,
  disabled = false,
  onChange,
}: VehicleSelectProps) {
  const t = useTranslations("fleetScheduler.tourPlanner.fields");
  const tStatus = useTranslations("vehicleEntity.status");
  const tPickers = useTranslations("fleetManagement.companyRules.pickers");
  const tVehicles = useTranslations("fleetDispatch.assignVehicle");
  return (
    <SelectFieldShell id={id} label={t("vehicle")}>
      {(control) => (
        <VehicleCombobox
          {...control}
          vehicles={vehicles.flatMap((vehicle) => {
            // Three outcomes are told apart: null leaves the vehicle free, a status names what
            // blocks it, and undefined takes it off the list. Without readiness each vehicle gets
            // null and can be chosen.
            const block = readiness ? assignmentVehicleBlock(vehicle, readiness) : null;
            // The vehicle already chosen stays even then; without its entry the combobox would
            // have a value that matches none of its options.
            if (block === undefined && vehicle.id !== vehicleId) return [];
            // Reached with undefined only by the chosen vehicle. It is then labelled as inactive
            // and disabled: it remains visible, but once another is chosen it is gone from the
            // list.
            const status = block === undefined ? "inactive" : block;
            // A free vehicle has the status null, so its label consists of the vehicle's name
            // alone.
            const label = joinFacts([vehicleLabel(vehicle), status && tStatus(status)]);
            return { id: vehicle.id, label, disabled: status !== null };
          })}
          value={vehicleId || null}
          onValueChange={(chosen) => onChange(chosen ?? "")}
          disabled={disabled}
          label={t("vehicle")}
          placeholder={t("selectVehicle")}
          clearLabel={tPickers("clear")}
          emptyLabel={tVehicles("empty")}
        />
      )}
    </SelectFieldShell>
  );
}

/**
 * The few fields a label needs, so that other shapes of a vehicle than the fleet's own list entry
 * can be passed as well.
 */
type VehicleName = {
  id: string;
  licensePlate: string;
  licensePlateCountry?: string;
  brandName: string;
  modelName: string;
};

/**
 * Falls back to the id when plate, brand and model together yield no text, so that an entry is not
 * blank.
 */
export const vehicleLabel = (vehicle: VehicleName): string =>
  joinFacts([plateLabel(vehicle), vehicle.brandName, vehicle.modelName]) || vehicle.id;
