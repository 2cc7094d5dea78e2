/*
 * A toggle button for choosing no vehicle type, drawn as a compact card or as a tile. It keeps no
 * state: `isSelected` comes from the caller, and a click reports the empty string, also when the
 * card is selected already.
 */
import { cn } from "#ui/foundation";
import { VehicleOptionCardClasses as classes, type VehicleOptionCardSize } from "./vehicle-option-card-classes";

export type NoneOption = { label: string; description?: string };

type NoneOptionCardProps = {
  noneOption: NoneOption;
  isSelected: boolean;
  /** Hears an empty id. */
  onSelect: (id: string) => void;
  /**
   * With `vehicle` here, the button is found in tests as `vehicle-none`.
   */
  testIdPrefix: string;
  size?: VehicleOptionCardSize;
  className?: string | undefined;
};

/** The choice of no vehicle type. */
export function NoneOptionCard({
  noneOption,
  isSelected,
  onSelect,
  testIdPrefix,
  size = "compact",
  className,
}: NoneOptionCardProps) {
  // Each size other than `tile` gets the fixed width and the centred text.
  const isTile = size === "tile";
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      data-testid={`${testIdPrefix}-none`}
      onClick={() => onSelect("")}
      className={cn(
        classes.card,
        classes.size[size],
        isTile
          ? "flex-col items-start justify-center gap-0 ps-4 pe-3"
          : "w-[126px] items-center justify-center text-center sm:w-42",
        isSelected ? classes.selected : classes.dashed,
        className,
      )}
    >
      <span className={cn("font-semibold text-trovela-navy", isTile ? "text-sm" : "text-base")}>
        {noneOption.label}
      </span>
      {noneOption.description && <span className="text-trovela-grey text-xs">{noneOption.description}</span>}
    </button>
  );
}
