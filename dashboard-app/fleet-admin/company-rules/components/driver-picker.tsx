/*
 * Narrows the fleet to the drivers that may still be chosen and hands them to a combobox whose
 * value lives in the caller's state.
 */
import { DriverCombobox, type FleetDriver } from "#app/fleet/drivers";
import { useTranslations } from "#ui/environment";

type DriverPickerProps = {
  id?: string;
  drivers: readonly FleetDriver[];
  value: string | null;
  excludedIds: ReadonlySet<string>;
  label: string;
  onValueChange: (driverId: string | null) => void;
};

/** One driver of the fleet, found by name. */
export function DriverPicker({ id, drivers, value, excludedIds, label, onValueChange }: DriverPickerProps) {
  const t = useTranslations("fleetManagement.companyRules.pickers");
  // The current value stays on offer even when it is excluded: with drivers a, b and c, a and b
  // excluded and a as value, the list is a and c.
  return (
    <DriverCombobox
      {...(id && { id })}
      drivers={drivers.filter((driver) => driver.id === value || !excludedIds.has(driver.id))}
      value={value}
      onValueChange={onValueChange}
      label={label}
      placeholder={t("driverPlaceholder")}
      clearLabel={t("clear")}
      emptyLabel={t("driverNone")}
      loadingLabel={t("loading")}
    />
  );
}
