/*
 * Offers vehicle types as a scrolling strip, as tiles or as a grid, with an optional card for
 * choosing none. The same helper draws the cards in all three layouts; the layout gives it a size
 * and, for strip and grid, classes for the box around each card. Loading and empty states replace
 * the cards altogether. The selection belongs to the caller: the id comes in as a prop and a click
 * goes out through onSelect.
 */
import type { CSSProperties, ReactNode } from "react";
import { cn, Spinner } from "#ui/foundation";
import { type NoneOption, NoneOptionCard } from "./none-option-card";
import type { VehicleOptionCardSize } from "./vehicle-option-card-classes";
import { VehicleStrip } from "./vehicle-strip";
import {
  VEHICLE_DETAIL_FIELDS,
  type VehicleDetailFields,
  type VehicleTypeLabels,
  type VehicleTypeRecord,
} from "./vehicle-type";
import { VehicleTypeCard } from "./vehicle-type-card";

export type VehicleTypePickerProps = {
  vehicles: readonly VehicleTypeRecord[];
  /** Id of the chosen type; empty while none is chosen. */
  selectedVehicle?: string | undefined;
  onSelect: (id: string) => void;
  isLoading?: boolean;
  /**
   * Read only when there are no vehicles, and only for being truthy. Vehicles already at hand stay
   * visible despite an error.
   */
  error?: unknown;
  labels: VehicleTypeLabels & { heading: string; loading: string; error: string; empty: string };
  layout?: "scroll" | "tiles" | "grid";
  tone?: "default" | "onDark";
  testIdPrefix?: string;
  className?: string;
  showHeading?: boolean;
  /** "flush" lets the strip run to the edges of a narrow screen. */
  gutter?: "card" | "flush";
  /**
   * Stands before the vehicles and counts as selected while selectedVehicle is empty.
   */
  noneOption?: NoneOption;
  /**
   * Laid over the default switches: { loadExamples: true } adds the load examples and keeps
   * description and specs. A key set to undefined replaces its default and so hides that fact.
   */
  showFields?: Partial<VehicleDetailFields>;
  /**
   * Called for each vehicle shown. Its mere presence also makes the tiles wider, even if it
   * returns nothing.
   */
  renderPrice?: (vehicle: VehicleTypeRecord) => ReactNode;
  detailsOnHover?: boolean;
};

/** Chooses one vehicle type, or none. */
export function VehicleTypePicker({
  vehicles,
  selectedVehicle,
  onSelect,
  isLoading = false,
  error,
  labels,
  layout = "scroll",
  tone = "default",
  testIdPrefix = "vehicle-type",
  className,
  showHeading = true,
  gutter = "card",
  noneOption,
  showFields,
  renderPrice,
  detailsOnHover = true,
}: VehicleTypePickerProps) {
  // A flush picker adds no side padding to heading, message, tiles or grid, so the surroundings
  // have to provide it. The strip handles its own.
  const padding = gutter === "card" ? "px-4 sm:px-6" : "";

  /** All choices in their order; a slot gives each card its place in the layout. */
  const cards = (size: VehicleOptionCardSize, slots?: { none: string; vehicle: string }) => (
    <>
      {noneOption && (
        <div className={slots?.none}>
          <NoneOptionCard
            noneOption={noneOption}
            isSelected={!selectedVehicle}
            onSelect={onSelect}
            testIdPrefix={testIdPrefix}
            size={size}
            className={layout === "scroll" && gutter === "flush" ? "max-sm:w-35" : undefined}
          />
        </div>
      )}
      {vehicles
        .filter((vehicle) => vehicle.id && vehicle.name)
        .map((vehicle) => (
          <div key={vehicle.id} className={slots?.vehicle}>
            <VehicleTypeCard
              vehicle={vehicle}
              isSelected={vehicle.id === selectedVehicle}
              onSelect={onSelect}
              testIdPrefix={testIdPrefix}
              labels={labels}
              fields={{ ...VEHICLE_DETAIL_FIELDS, ...showFields }}
              price={renderPrice?.(vehicle)}
              size={size}
              detailsOnHover={detailsOnHover}
            />
          </div>
        ))}
    </>
  );

  const content = () => {
    // Comes before the check for an empty list; otherwise the empty message would show while the
    // vehicles are still on their way.
    if (isLoading) {
      return (
        <div role="status" aria-label={labels.loading} className="flex justify-center py-10">
          <Spinner className="size-10 text-trovela-navy" />
        </div>
      );
    }
    // The card for choosing none is not offered here either.
    if (vehicles.length === 0) {
      return <p className={cn("text-center text-trovela-grey", padding)}>{error ? labels.error : labels.empty}</p>;
    }
    // As many equal columns as fit. At 16px to the rem, 17rem is 272px, so 600px of inner width
    // holds two columns (554px with the gap) and not three (836px). The min() with 100% keeps a
    // tile from overflowing a container narrower than that.
    if (layout === "tiles") {
      return (
        <div
          style={{ "--vehicle-tile-min": renderPrice ? "17rem" : "15.5rem" } as CSSProperties}
          className={cn(
            "grid grid-cols-[repeat(auto-fit,minmax(min(100%,var(--vehicle-tile-min)),1fr))] gap-2.5",
            padding,
          )}
        >
          {cards("tile")}
        </div>
      );
    }
    if (layout === "grid") {
      return (
        <div
          className={cn(
            "grid grid-cols-2 items-stretch justify-items-center gap-3 sm:grid-cols-3 md:grid-cols-4",
            padding,
          )}
        >
          {cards("compact", { none: "", vehicle: "w-full max-w-60 sm:max-w-70" })}
        </div>
      );
    }
    // The strip compares the array by identity. A caller that builds a new one on every render
    // would make it scroll back to the chosen card each time that card is out of view.
    return (
      <VehicleStrip content={vehicles} tone={tone} gutter={gutter}>
        {cards("compact", { none: "shrink-0 snap-start", vehicle: "w-35 shrink-0 snap-start sm:w-45" })}
      </VehicleStrip>
    );
  };

  // The group takes its name from aria-label, so it keeps one when showHeading is false, and the
  // visible heading is hidden from screen readers to avoid hearing it twice.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a frame and a minimum width of its own.
    <div role="group" aria-label={labels.heading} className={className}>
      {showHeading && (
        <p aria-hidden="true" className={cn("mb-2 font-semibold text-trovela-grey text-xs uppercase", padding)}>
          {labels.heading}
        </p>
      )}
      {content()}
    </div>
  );
}
