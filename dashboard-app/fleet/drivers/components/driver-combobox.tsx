/*
 * Offers drivers in a combobox with avatar, presence and plate, and reports the choice as an id.
 * Callers deal in ids and the combobox in driver objects, so the value is looked up in `drivers`
 * on its way in and reduced to the id on its way out. The words for presence come from a hook that
 * is exported for use elsewhere.
 */
import { UserRound } from "lucide-react";
import { useMemo } from "react";
import { type DriverPresence, type DriverReport, resolveDriverPresence } from "#app/fleet/driver-presence";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxField,
  type ComboboxInputProps,
  ComboboxItem,
  ComboboxList,
} from "#ui/fields";
import { cn } from "#ui/foundation";
import { DriverAvatar } from "./driver-avatar";

export type PickerDriver = DriverReport & {
  id: string;
  name?: string | undefined;
  profilePhotoUrl?: string | null | undefined;
  vehiclePlate?: string | undefined;
};

/**
 * `satisfies` demands a key for each presence, while `as const` keeps the exact strings, so that
 * they can be checked as translation keys.
 */
const STATUS_KEYS = {
  available_now: "available",
  busy: "busy",
  busy_connection_lost: "busyConnectionLost",
  reconnecting: "reconnecting",
  offline: "offline",
} as const satisfies Record<DriverPresence, string>;

/** The word for a driver's presence, in pickers and on the schedule. */
export function useDriverPresenceLabel(): (presence: DriverPresence) => string {
  const t = useTranslations("fleetScheduler.driverStatus");
  // Returning a function lets callers translate inside a loop or a render callback, where the hook
  // itself may not be called.
  return (presence) => t(STATUS_KEYS[presence]);
}

/**
 * Whatever `DriverCombobox` does not name in its parameters, such as `id`, `label`, `placeholder`
 * and `clearLabel`, goes to the input field unchanged.
 */
export type DriverComboboxProps = Pick<ComboboxInputProps, "id" | "aria-invalid" | "aria-describedby"> & {
  drivers: readonly PickerDriver[];
  /**
   * The chosen driver's id, or null for no choice.
   */
  value: string | null;
  onValueChange: (driverId: string | null) => void;
  loading?: boolean;
  disabled?: boolean;
  label: string;
  placeholder: string;
  clearLabel: string;
  emptyLabel: string;
  loadingLabel: string;
  /** Why a driver cannot be chosen; nothing when he can. */
  unavailableLabel?: (driver: PickerDriver) => string | null | undefined;
};

/**
 * A blank name counts as missing: trimming it gives an empty string, which `||` replaces with the
 * id, so the label does not end up blank.
 */
const labelOf = ({ name, id }: PickerDriver) => name?.trim() || id;

/** Chooses a driver by name, and shows who can be reached. */
export function DriverCombobox({
  drivers,
  value,
  onValueChange,
  loading = false,
  disabled = false,
  emptyLabel,
  loadingLabel,
  unavailableLabel,
  ...field
}: DriverComboboxProps) {
  const presenceLabel = useDriverPresenceLabel();
  // An id that is not among the drivers, for instance before they have loaded, gives null and
  // shows as no choice.
  const chosen = useMemo(() => drivers.find((driver) => driver.id === value) ?? null, [drivers, value]);
  // Only a load with nothing to show blocks the field; during a reload the drivers already listed
  // can still be chosen.
  const isWaiting = loading && drivers.length === 0;

  // Drivers are compared by id because a refreshed list brings new objects for the same people,
  // and comparing the objects would lose the selected one.
  return (
    <Combobox
      items={drivers}
      value={chosen}
      onValueChange={(driver: PickerDriver | null) => onValueChange(driver?.id ?? null)}
      itemToStringLabel={labelOf}
      isItemEqualToValue={(one: PickerDriver, other: PickerDriver) => one.id === other.id}
      autoHighlight
      disabled={disabled || isWaiting}
    >
      <ComboboxField
        {...field}
        icon={
          chosen ? (
            <DriverAvatar
              name={labelOf(chosen)}
              photoUrl={chosen.profilePhotoUrl}
              presence={resolveDriverPresence(chosen)}
              alt=""
              size="sm"
            />
          ) : (
            <UserRound aria-hidden="true" className="size-4 text-trovela-grey-muted" />
          )
        }
      />
      <ComboboxContent>
        <ComboboxEmpty>{isWaiting ? loadingLabel : emptyLabel}</ComboboxEmpty>
        <ComboboxList>
          {(driver: PickerDriver) => {
            const presence = resolveDriverPresence(driver);
            // Any string disables the driver, even an empty one, though only a non-empty one is
            // shown. A driver who can be chosen must therefore give null or undefined.
            const reason = unavailableLabel?.(driver);
            const details = joinFacts([presenceLabel(presence), driver.vehiclePlate]);
            return (
              <ComboboxItem key={driver.id} value={driver} disabled={reason != null} className="group text-sm">
                <DriverAvatar name={labelOf(driver)} photoUrl={driver.profilePhotoUrl} presence={presence} alt="" />
                <span className="flex min-w-0 flex-1 flex-col">
                  <span className="truncate font-medium">{labelOf(driver)}</span>
                  <span className={cn("truncate text-trovela-grey text-xs", "group-data-selected:text-white/80")}>
                    {details}
                  </span>
                </span>
                {reason && <span className="shrink-0 text-xs">{reason}</span>}
              </ComboboxItem>
            );
          }}
        </ComboboxList>
      </ComboboxContent>
    </Combobox>
  );
}
