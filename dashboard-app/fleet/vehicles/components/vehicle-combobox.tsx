/*
 * A searchable picker for one vehicle that speaks to its caller in ids, while the combobox beneath
 * works with whole vehicle objects. The selection is the caller's: an id comes in as value, and a
 * new one goes out through onValueChange.
 */
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxField,
  type ComboboxInputProps,
  ComboboxItem,
  ComboboxList,
} from "#ui/fields";

/** A vehicle under the name that it is found by. */
type PickerVehicle = { id: string; label: string; disabled?: boolean };

/**
 * The labels, the id and the aria attributes that are not taken out by name below go on to the
 * input field unchanged.
 */
export type VehicleComboboxProps = Pick<ComboboxInputProps, "id" | "aria-invalid" | "aria-describedby"> & {
  vehicles: readonly PickerVehicle[];
  value: string | null;
  onValueChange: (vehicleId: string | null) => void;
  disabled?: boolean;
  label: string;
  placeholder: string;
  clearLabel: string;
  emptyLabel: string;
};

/** Chooses a vehicle by its plate, or by what else its name tells. */
export function VehicleCombobox({
  vehicles,
  value,
  onValueChange,
  disabled = false,
  emptyLabel,
  ...field
}: VehicleComboboxProps) {
  // An id that is not in the list shows as no selection, and clearing reports null. Vehicles are
  // compared by id, so a list loaded anew, with new objects, keeps its selection. Typing searches
  // the label, as that is the text an item is turned into.
  return (
    <Combobox
      items={vehicles}
      value={vehicles.find(({ id }) => id === value) ?? null}
      onValueChange={(vehicle: PickerVehicle | null) => onValueChange(vehicle?.id ?? null)}
      isItemEqualToValue={(one: PickerVehicle, other: PickerVehicle) => one.id === other.id}
      itemToStringLabel={({ label }: PickerVehicle) => label}
      autoHighlight
      disabled={disabled}
    >
      <ComboboxField {...field} className="border-2 placeholder:font-normal" />
      <ComboboxContent>
        <ComboboxEmpty>{emptyLabel}</ComboboxEmpty>
        <ComboboxList>
          {(vehicle: PickerVehicle) => (
            <ComboboxItem key={vehicle.id} value={vehicle} disabled={vehicle.disabled} className="text-sm">
              {vehicle.label}
            </ComboboxItem>
          )}
        </ComboboxList>
      </ComboboxContent>
    </Combobox>
  );
}
