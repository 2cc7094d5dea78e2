/*
 * Offers a fixed set of vehicle colours as round swatches in a radio group, so that one at most is
 * chosen. The parent holds the value and hears a pick as a colour key. Each swatch takes its fill
 * from the resolved colour and its spoken name and tooltip from the translations, as the colour
 * alone tells a screen reader nothing.
 */
import { Radio } from "@base-ui/react/radio";
import { RadioGroup } from "@base-ui/react/radio-group";
import { Check } from "lucide-react";
import { resolveVehicleColor, VEHICLE_COLOR_KEYS, type VehicleColorKey } from "#app/fleet/vehicle-types";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

/** On these, a white mark could not be seen. */
const LIGHT: readonly VehicleColorKey[] = ["white", "silver", "yellow", "beige"];

type VehicleColorPickerProps = {
  /**
   * Any text, not just a key. A stored colour outside the set matches no swatch, so none is
   * checked; the vehicle form names such a colour beside its label.
   */
  value: string;
  onChange: (color: VehicleColorKey) => void;
  label: string;
  invalid?: boolean;
  describedBy?: string | undefined;
  disabled?: boolean;
};

/** One of the colours that vehicles usually have. */
export function VehicleColorPicker({
  value,
  onChange,
  label,
  invalid,
  describedBy,
  disabled,
}: VehicleColorPickerProps) {
  const t = useTranslations("vehicleColors");
  return (
    <RadioGroup
      aria-label={label}
      aria-invalid={invalid || undefined}
      aria-describedby={describedBy}
      value={value}
      onValueChange={(color) => onChange(color as VehicleColorKey)}
      disabled={disabled}
      className="grid w-fit grid-cols-6 gap-2.5"
    >
      {VEHICLE_COLOR_KEYS.map((key) => (
        <Radio.Root
          key={key}
          value={key}
          aria-label={t(key)}
          title={t(key)}
          style={{ backgroundColor: resolveVehicleColor(key)?.hex ?? undefined }}
          className={cn(
            "flex size-8 cursor-pointer items-center justify-center rounded-full border border-black/15 outline-none",
            "ring-offset-2 transition-shadow focus-visible:ring-2 focus-visible:ring-trovela-blue",
            "data-checked:ring-2 data-checked:ring-trovela-navy data-disabled:cursor-not-allowed data-disabled:opacity-50",
          )}
        >
          <Radio.Indicator className={LIGHT.includes(key) ? "text-trovela-navy" : "text-white"}>
            <Check aria-hidden="true" className="size-4" />
          </Radio.Indicator>
        </Radio.Root>
      ))}
    </RadioGroup>
  );
}
