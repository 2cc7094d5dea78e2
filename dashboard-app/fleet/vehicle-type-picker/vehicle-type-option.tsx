/*
 * Draws one vehicle type as a button with its image, name, sizes and pallets, and reports its id
 * on a click. It keeps no state: the look, aria-pressed and the mark at the end all follow the
 * props.
 */
import { Check } from "lucide-react";
import { type VehicleTypeCard, VehicleTypeImage } from "#app/fleet/vehicle-types";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { PalletIcon } from "#ui/logistics";

type VehicleTypeOptionProps = {
  type: VehicleTypeCard;
  /**
   * Tints the row and fills its mark. An unselected row still shows an empty square when several
   * can be chosen, but no mark at all in a single choice.
   */
  selected: boolean;
  /** One of several that can be chosen together. */
  multiple: boolean;
  /**
   * Called on every click, also for a type that is already selected. Whether that takes it out
   * again is up to the receiver.
   */
  onSelect: (id: string) => void;
};

/** A vehicle type in a list of choices. */
export function VehicleTypeOption({ type, selected, multiple, onSelect }: VehicleTypeOptionProps) {
  const t = useTranslations("vehicleTypeCatalog.specs");
  // When this is empty its span is left out. The span's title names the figures in the same order,
  // dimensions before payload.
  const sizes = joinFacts([type.loadAreaLabel, type.payloadLabel]);
  return (
    <button
      type="button"
      aria-pressed={selected}
      onClick={() => onSelect(type.id)}
      className={cn(
        "flex w-full cursor-pointer items-center gap-3 rounded-lg px-3 py-2 text-start outline-none transition-colors",
        "hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset",
        selected && "bg-trovela-surface",
      )}
    >
      <VehicleTypeImage type={type} />
      <span className="flex min-w-0 flex-1 flex-col gap-0.5">
        <span className="truncate font-medium text-sm">{type.name}</span>
        <span className="flex flex-wrap items-center gap-x-2 text-trovela-grey text-xs">
          {sizes && <span title={joinFacts([t("dimensions"), t("payload")])}>{sizes}</span>}
          {type.palletsLabel && (
            <span className="inline-flex items-center gap-1" title={t("pallets")}>
              <PalletIcon className="size-3.5" />
              {type.palletsLabel}
            </span>
          )}
        </span>
      </span>
      {(multiple || selected) && (
        <span
          aria-hidden="true"
          className={cn(
            "flex size-5 shrink-0 items-center justify-center border-2",
            multiple ? "rounded-[5px]" : "rounded-full",
            selected ? "border-trovela-navy bg-trovela-navy text-white" : "border-trovela-creme-dark",
          )}
        >
          {selected && <Check className="size-3.5" />}
        </span>
      )}
    </button>
  );
}
