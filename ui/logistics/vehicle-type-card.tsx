/*
 * Turns a vehicle record into the props of a VehicleOptionCard. The facts are worked out once by
 * vehicleFacts: payload and pallets go on the card, and the popover is added when there is
 * something to tell. The choice lives with the caller, which gets the vehicle id on a click.
 */
import { Check } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import { PalletIcon } from "./pallet-icon";
import { VehicleOptionCard } from "./vehicle-option-card";
import { VehicleOptionCardClasses as classes, type VehicleOptionCardSize } from "./vehicle-option-card-classes";
import {
  type VehicleDetailFields,
  type VehicleTypeLabels,
  type VehicleTypeRecord,
  vehicleFacts,
  vehicleIconSource,
} from "./vehicle-type";
import { VehicleTypeDetails } from "./vehicle-type-details";

export type VehicleTypeCardProps = {
  vehicle: VehicleTypeRecord;
  isSelected: boolean;
  onSelect: (id: string) => void;
  testIdPrefix: string;
  labels: VehicleTypeLabels;
  fields: VehicleDetailFields;
  price?: ReactNode;
  size?: VehicleOptionCardSize;
  className?: string | undefined;
  detailsOnHover?: boolean;
};

/** A vehicle type to choose, with its payload, pallets and price. */
export function VehicleTypeCard({
  vehicle,
  isSelected,
  onSelect,
  testIdPrefix,
  labels,
  fields,
  price,
  size = "compact",
  className,
  detailsOnHover,
}: VehicleTypeCardProps) {
  // The short pallet text is taken out because it belongs to the card alone. If it stayed in, a
  // vehicle with "4 plt" and no long pallet label would get a popover holding nothing but its
  // name.
  const { palletsOnCard, ...details } = vehicleFacts(vehicle, fields, labels);
  // Payload counts here, so a vehicle with just a weight has a popover too.
  const hasDetails = Object.values(details).some(Boolean);
  // The prefix "vehicle-type" and the id "van" give "vehicle-type-van", and
  // "vehicle-type-van-info" for the popover.
  const testId = `${testIdPrefix}-${vehicle.id}`;

  // VehicleStrip looks for the aria-pressed set on the button below to find the chosen card;
  // without it the strip would not scroll there.
  return (
    <VehicleOptionCard
      name={vehicle.name}
      meta={
        (details.payload || palletsOnCard) && (
          <span
            className={cn(
              "flex flex-wrap items-center gap-x-1.5 gap-y-1 whitespace-nowrap",
              size === "compact" && "min-h-5.5",
            )}
          >
            {details.payload && <span>{details.payload}</span>}
            {palletsOnCard && (
              <span className={classes.chip}>
                <PalletIcon className="size-3.5" />
                {palletsOnCard}
              </span>
            )}
          </span>
        )
      }
      price={price}
      iconSrc={vehicleIconSource(vehicle)}
      size={size}
      selected={isSelected}
      badge={isSelected && <Check className="size-3.5" strokeWidth={3} />}
      details={hasDetails && <VehicleTypeDetails vehicle={vehicle} fields={fields} labels={labels} />}
      detailsLabel={labels.info || "Info"}
      detailsTestId={`${testId}-info`}
      detailsOnHover={detailsOnHover}
      testId={testId}
      className={className}
      wrapperClassName={size === "tile" ? undefined : "shrink-0"}
      render={<button type="button" aria-pressed={isSelected} onClick={() => onSelect(vehicle.id)} />}
    />
  );
}
