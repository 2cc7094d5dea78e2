/*
 * Shows vehicle types in two ways: as a grid of cards to pick from, grouped by category, and as
 * one wide tile for the type already picked, which serves as the button for changing it. Both put
 * the same line of specs under the name. No selection is stored here: the parent passes in the
 * selected id or type, and clicks only call back to it.
 */
import { Check } from "lucide-react";
import { groupVehicleTypeCards, type VehicleTypeCard, VehicleTypeImage } from "#app/fleet/vehicle-types";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { cn, Spinner } from "#ui/foundation";
import { PalletIcon } from "#ui/logistics";

/** Payload, hold and pallets of a vehicle type in one line. */
export function VehicleTypeSpecs({ type }: { type: VehicleTypeCard }) {
  const t = useTranslations("vehicleTypeCatalog.specs");
  // Length, width and height stay on one line.
  const loadArea = type.loadAreaLabel?.replaceAll(" ", "\u00a0");
  // The non-breaking spaces put in above keep the load area whole when the line wraps, so a narrow
  // card breaks between facts and not inside the dimensions.
  const sizes = joinFacts([type.payloadLabel, loadArea]);
  // With nothing to tell, no element is rendered at all; an empty one would still take up the gap
  // that the parents leave between name and specs.
  if (!sizes && !type.palletsLabel) return null;
  return (
    <span className="flex flex-wrap items-center gap-x-2 text-trovela-grey text-xs">
      {sizes}
      {type.palletsLabel && (
        <span className="inline-flex items-center gap-1">
          <PalletIcon className="size-3.5" />
          {type.palletsLabel} {t("palletsShort")}
        </span>
      )}
    </span>
  );
}

type VehicleTypeGridProps = {
  options: readonly VehicleTypeCard[];
  /**
   * An id that matches no option, such as an empty one, leaves every card unmarked.
   */
  selectedId: string;
  onSelect: (id: string) => void;
  /**
   * Matters only while `options` is empty, where it picks the spinner over `emptyText`. Cards that
   * are already there stay visible during a reload.
   */
  loading: boolean;
  emptyText: string;
};

/** The vehicle types to choose from, by category. */
export function VehicleTypeGrid({ options, selectedId, onSelect, loading, emptyText }: VehicleTypeGridProps) {
  const t = useTranslations("vehicleTypeCatalog.categories");
  if (options.length === 0) {
    return loading ? (
      <Spinner className="mx-auto my-6 size-6" />
    ) : (
      <p className="py-4 text-sm text-trovela-grey">{emptyText}</p>
    );
  }
  // Headings appear only from two sections on, as a single category has nothing to be told apart
  // from.
  const sections = groupVehicleTypeCards(options);
  return (
    <div className="flex flex-col gap-4">
      {sections.map(({ category, vehicleTypes }) => (
        <div key={category} className="flex flex-col gap-2">
          {sections.length > 1 && <h4 className="font-medium text-trovela-grey text-xs">{t(category)}</h4>}
          <div className="grid gap-2 sm:grid-cols-2">
            {vehicleTypes.map((type) => {
              // Clicking the selected card calls `onSelect` with the same id again; it does not
              // clear the choice, so the parent must accept a repeated id.
              const isSelected = type.id === selectedId;
              return (
                <button
                  key={type.id}
                  type="button"
                  aria-pressed={isSelected}
                  onClick={() => onSelect(type.id)}
                  className={cn(
                    "relative flex cursor-pointer items-center gap-3 rounded-lg border-2 p-3 text-start outline-none",
                    "transition-colors hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue",
                    isSelected ? "border-trovela-navy" : "border-trovela-creme",
                  )}
                >
                  <VehicleTypeImage type={type} className="w-12" />
                  <span className="flex min-w-0 flex-col gap-0.5">
                    <span className="font-medium text-sm">{type.name}</span>
                    <VehicleTypeSpecs type={type} />
                  </span>
                  {isSelected && <Check aria-hidden="true" className="absolute end-2 top-2 size-4" />}
                </button>
              );
            })}
          </div>
        </div>
      ))}
    </div>
  );
}

type SelectedVehicleTypeTileProps = {
  type: VehicleTypeCard;
  changeLabel: string;
  onChange: () => void;
  disabled?: boolean;
};

/**
 * The `aria-label` replaces the content as the button's accessible name: a screen reader hears the
 * type's name and the change label, but not the specs, which are there for the eye only.
 */
export function SelectedVehicleTypeTile({ type, changeLabel, onChange, disabled }: SelectedVehicleTypeTileProps) {
  return (
    <button
      type="button"
      aria-label={`${type.name} – ${changeLabel}`}
      disabled={disabled}
      onClick={onChange}
      className={cn(
        "flex w-full cursor-pointer items-center gap-3 rounded-lg border-2 border-trovela-creme p-3 text-start outline-none",
        "transition-colors enabled:hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50",
      )}
    >
      <VehicleTypeImage type={type} className="h-14 w-24 bg-transparent" />
      <span className="flex min-w-0 flex-1 flex-col gap-0.5">
        <span className="font-semibold text-sm">{type.name}</span>
        <VehicleTypeSpecs type={type} />
      </span>
      <span className="font-semibold text-sm text-trovela-blue">{changeLabel}</span>
    </button>
  );
}
