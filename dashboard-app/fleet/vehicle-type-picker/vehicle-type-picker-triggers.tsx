/*
 * Two fields that open a vehicle type picker, one for a single type and one for several. Neither
 * holds the picker or the selection: they show what the caller passes in and report clicks through
 * onClick. The first draws its own button, the second hands its types to SelectionChipField as
 * chips.
 */
import { ChevronDown } from "lucide-react";
import { type VehicleTypeCard, VehicleTypeImage } from "#app/fleet/vehicle-types";
import { useTranslations } from "#ui/environment";
import { SelectionChipField } from "#ui/fields";
import { cn } from "#ui/foundation";

type VehicleTypePickerButtonProps = {
  id?: string;
  /**
   * Null and undefined both show the placeholder.
   */
  selectedOption: VehicleTypeCard | null | undefined;
  placeholder: string;
  onClick: () => void;
  /** Whether the picker that it opens is open. */
  open: boolean;
  /**
   * Sets data-invalid, which colours the border. The message itself lies elsewhere, and
   * describedBy carries its element id.
   */
  invalid?: boolean;
  describedBy?: string;
  disabled?: boolean;
  size?: "lg" | "sm";
  className?: string;
};

/** The field for one vehicle type. It opens the picker. For forms in which one type is enough. @public */
export function VehicleTypePickerButton({
  selectedOption: type,
  placeholder,
  open,
  invalid,
  describedBy,
  size = "lg",
  className,
  ...button
}: VehicleTypePickerButtonProps) {
  // Bound to the categories, so that a type's category serves directly as the key.
  const t = useTranslations("vehicleTypeCatalog.categories");
  const isSmall = size === "sm";
  // The spread brings id, onClick and disabled and comes first, so that type and the aria
  // attributes below it win. A false invalid becomes undefined to drop data-invalid altogether,
  // since the style goes by the attribute being there and not by its value.
  return (
    <button
      {...button}
      type="button"
      aria-haspopup="dialog"
      aria-expanded={open}
      aria-describedby={describedBy}
      data-invalid={invalid || undefined}
      className={cn(
        "flex w-full items-center gap-3 border-2 border-trovela-creme bg-white px-3 text-start outline-none transition-colors",
        "enabled:hover:border-trovela-navy focus-visible:border-trovela-navy aria-expanded:border-trovela-navy",
        "disabled:cursor-not-allowed disabled:opacity-50 data-invalid:border-destructive",
        isSmall ? "h-(--control-tool) rounded-lg text-sm" : "h-(--field-roomy) rounded-field text-base",
        className,
      )}
    >
      {type ? (
        <>
          <VehicleTypeImage type={type} className={cn("bg-transparent", isSmall ? "h-7 w-11" : "h-10 w-14")} />
          <span className="flex min-w-0 flex-1 items-baseline gap-2">
            <span className="truncate font-medium">{type.name}</span>
            <span className="shrink-0 text-trovela-grey text-xs">{t(type.category)}</span>
          </span>
        </>
      ) : (
        <span className="flex-1 truncate text-trovela-grey">{placeholder}</span>
      )}
      <ChevronDown aria-hidden="true" className="size-4 shrink-0 opacity-50" />
    </button>
  );
}

type VehicleTypePickerTriggerProps = {
  id?: string;
  /**
   * Shown in the order given; an empty list leaves the placeholder to the chip field.
   */
  selectedOptions: readonly VehicleTypeCard[];
  placeholder: string;
  onClick: () => void;
  open: boolean;
  disabled?: boolean;
  /** Names the types that found no room, "+3" for example. */
  overflowLabel: (hiddenCount: number) => string;
  className?: string;
};

/** The field for several vehicle types. */
export function VehicleTypePickerTrigger({ selectedOptions, ...field }: VehicleTypePickerTriggerProps) {
  // Only the types are reshaped, into id, label and a small icon. All other props, overflowLabel
  // among them, pass through unchanged.
  return (
    <SelectionChipField
      {...field}
      selectedOptions={selectedOptions.map((type) => ({
        id: type.id,
        label: type.name,
        icon: <VehicleTypeImage type={type} className="h-5 w-7 bg-transparent" imageClassName="p-0" />,
      }))}
    />
  );
}
