import { cn } from "#ui/foundation";
import { SafeImage } from "#ui/media";
import { type VehicleTypeCard, vehicleTypeIconSrc, vehicleTypeInitials } from "../rules/vehicle-type-card";

type VehicleTypeImageProps = {
  type: Pick<VehicleTypeCard, "name" | "iconPath" | "iconUrl" | "svgIcon" | "iconSource">;
  className?: string;
  imageClassName?: string;
};

/** A vehicle type from the side, or its initials. The name stands beside it. */
export function VehicleTypeImage({ type, className, imageClassName }: VehicleTypeImageProps) {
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
        <SafeImage src={source} alt="" className={cn("size-full object-contain p-1", imageClassName)} />
      ) : (
        vehicleTypeInitials(type.name)
      )}
    </span>
  );
}
