/*
 * Shows a lazily loaded picture over a soft background and takes it away when loading fails.
 */
import { useState } from "react";
import { cn } from "#ui/foundation";
import { VehicleOptionCardClasses as classes } from "./vehicle-option-card-classes";

type VehicleOptionImageProps = { iconSrc?: string | undefined; loading?: "lazy" | "eager"; className?: string };

/** The picture on a card. One that cannot be loaded leaves its soft ground. */
export function VehicleOptionImage({ iconSrc, loading = "lazy", className }: VehicleOptionImageProps) {
  // Keeps the failed address rather than a flag, so a new iconSrc is tried at once without a
  // reset, while the failed one is not requested again on each render.
  const [failedSource, setFailedSource] = useState<string>();
  return (
    <span className={cn(classes.image, className)}>
      {iconSrc && iconSrc !== failedSource && (
        <img
          src={iconSrc}
          alt=""
          width={375}
          height={375}
          loading={loading}
          decoding="async"
          className={classes.picture}
          onError={() => setFailedSource(iconSrc)}
        />
      )}
    </span>
  );
}
