/*
 * Draws a vehicle as a compact card with picture, plate, model, colour and status badges. The
 * fields of a VehicleEntity are first reduced to a few display values, each with its own fallback,
 * and these fill one shared content block. That block is then wrapped in a button or a plain box,
 * depending on whether there is something to open.
 */
import { Truck } from "lucide-react";
import { FleetVehicleComplianceBadge, resolveVehicleColor, type VehicleReadinessState } from "#app/fleet/vehicle-types";
import { useRemotePicture } from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";
import { SafeImage } from "#ui/media";
import { DetailColorSwatch } from "#ui/overlays";

type Text = string | null | undefined;

/**
 * Every field may be missing, null or empty, so callers can pass what they have and the card
 * chooses the fallbacks.
 */
export type VehicleEntity = {
  id?: Text;
  licensePlate?: Text;
  maskedPlate?: Text;
  label?: Text;
  brandName?: Text;
  modelName?: Text;
  color?: Text;
  status?: Text;
  photoUrl?: Text;
  secondaryPhotoUrl?: Text;
};

const green = "border-green-border bg-green-bg text-green-text";
const amber = "border-amber-border bg-amber-bg text-amber-text";
const red = "border-red-border bg-red-bg text-red-text";
/**
 * Keys are matched exactly, in upper case.
 */
const toneClasses = new Map([
  ["OPERATIONAL", green],
  ["MAINTENANCE", amber],
  ["DAMAGED", amber],
  ["BLOCKED", red],
  ["INACTIVE", red],
]);

/**
 * A status outside the map gets the neutral grey look instead of failing.
 */
export const vehicleStatusToneClass = (status: string): string =>
  toneClasses.get(status) ?? "border-trovela-creme-dark bg-trovela-surface text-trovela-grey";

/**
 * These are also the last part of the translation keys under "status", so a new entry needs its
 * text there.
 */
const STATUS_KEYS = ["operational", "damaged", "inactive", "maintenance", "blocked"] as const;

type VehicleEntityCardProps = {
  vehicle: VehicleEntity;
  onOpenDetail?: (() => void) | undefined;
  openLabel?: string | undefined;
  complianceState?: VehicleReadinessState | undefined;
  complianceLoading?: boolean | undefined;
};

/** A vehicle by its plate, what it is, and whether it can drive. */
export function VehicleEntityCard({
  vehicle,
  onOpenDetail,
  openLabel,
  complianceState,
  complianceLoading,
}: VehicleEntityCardProps) {
  const t = useTranslations("vehicleEntity");
  const tColor = useTranslations("vehicleColors");
  // A plate of spaces trims to an empty string, and || then moves on to the masked plate, where ??
  // would have stopped.
  const plate = vehicle.licensePlate?.trim() || vehicle.maskedPlate?.trim();
  // A label wins over brand and model. Without one, the filter drops a missing brand, so no stray
  // space stands before the model name.
  const model = vehicle.label?.trim() || [vehicle.brandName, vehicle.modelName].filter(Boolean).join(" ");
  const color = resolveVehicleColor(vehicle.color);
  // A colour with a key is translated; one without shows its own label.
  const facts = joinFacts([model, color && (color.key ? tColor(color.key) : color.label)]);
  const photo = useRemotePicture(vehicle.photoUrl || vehicle.secondaryPhotoUrl);
  // Lower-casing turns "DAMAGED" into "damaged". No match leaves undefined, which the badge words
  // as unknown.
  const statusKey = STATUS_KEYS.find((key) => key === vehicle.status?.toLowerCase());
  const look = "flex w-full min-w-0 items-center gap-3 text-start text-sm";

  // Laid out with spans because it may sit inside a button, where a div is not allowed.
  const content = (
    <>
      <span className="flex h-11 w-16 shrink-0 items-center justify-center overflow-hidden rounded-lg bg-trovela-surface">
        {photo ? (
          <SafeImage src={photo} alt={model || plate || t("fallbackAlt")} className="size-full object-cover" />
        ) : (
          <Truck aria-hidden="true" className="size-5 text-trovela-grey" />
        )}
      </span>
      <span className="flex min-w-0 flex-col">
        <span className={cn("truncate", plate ? "font-semibold tabular-nums" : "text-trovela-grey")}>
          {plate || t("plateMissing")}
        </span>
        <span className={cn("flex items-center gap-1.5 text-trovela-grey text-xs", !facts && "italic")}>
          {color?.hex && <DetailColorSwatch hex={color.hex} />}
          <span className="truncate">{facts || t("modelUnknown")}</span>
        </span>
        {(vehicle.status || complianceState) && (
          <span className="mt-1 flex flex-wrap gap-1">
            {vehicle.status && (
              <Badge className={vehicleStatusToneClass(vehicle.status)}>{t(`status.${statusKey ?? "unknown"}`)}</Badge>
            )}
            {complianceState && <FleetVehicleComplianceBadge state={complianceState} loading={complianceLoading} />}
          </span>
        )}
      </span>
    </>
  );
  // Opening needs both an id that is not blank and a handler. Without either, the same content
  // stands in a box that takes no focus or click.
  if (!vehicle.id?.trim() || !onOpenDetail) return <div className={look}>{content}</div>;
  return (
    <button
      type="button"
      aria-label={openLabel}
      onClick={onOpenDetail}
      className={cn(
        look,
        "rounded-lg outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue",
      )}
    >
      {content}
    </button>
  );
}
