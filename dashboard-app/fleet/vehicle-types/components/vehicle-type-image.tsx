/*
 * Shows a vehicle type's icon in a fixed box, or the initials of its name when there is no icon
 * source.
 */
import { cn } from "#ui/foundation";
import { VehicleIcon } from "#ui/logistics";
import { type VehicleTypeCard, vehicleTypeIconSrc, vehicleTypeInitials } from "../rules/vehicle-type-card";

type VehicleTypeImageProps = {
  type: Pick<VehicleTypeCard, "name" | "iconPath" | "iconUrl" | "svgIcon" | "iconSource">;
  className?: string;
  /**
   * Reaches only the icon; initials are styled through className on the box.
   */
  imageClassName?: string;
};

/** A vehicle type from the side, or its initials. The name stands beside it. */
export function VehicleTypeImage({ type, className, imageClassName }: VehicleTypeImageProps) {
  // An empty source counts as none and leads to the initials.
  const source = vehicleTypeIconSrc(type);
  return (
    <span
      aria-hidden="true"
      className={cn(
        "flex h-11 w-16 shrink-0 items-center justify-center rounded-md bg-trovela-surface font-semibold text-trovela-grey text-xs",
        className,
      )}
    >
      {source ? (
        <VehicleIcon src={source} className={cn("size-full p-1", imageClassName)} />
      ) : (
        vehicleTypeInitials(type.name)
      )}
    </span>
  );
}
