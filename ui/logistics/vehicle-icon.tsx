import { cn } from "#ui/foundation";
import { SafeImage } from "#ui/media";

type VehicleIconProps = { src: string | undefined; className?: string };

/** A vehicle type in a row, as large as its line lets it. The name stands beside it. */
export function VehicleIcon({ src, className }: VehicleIconProps) {
  return (
    <span aria-hidden="true" className={cn("flex h-4.5 w-9 shrink-0 overflow-hidden", className)}>
      {/* The drawings keep a margin for the large cards. */}
      <SafeImage src={src} alt="" loading="eager" className="size-full scale-142 object-contain" />
    </span>
  );
}
