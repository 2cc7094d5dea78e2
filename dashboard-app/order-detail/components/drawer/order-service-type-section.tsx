/*
 * Shows the vehicle type that an order asks for and, on request, what fits in it. The id is
 * resolved to a card by useVehicleTypeCard, and the details are built from the fields that this
 * card has filled.
 */
import { Ruler, Weight } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { PalletIcon } from "#ui/logistics";
import { OrderVehicleTypeCell, useVehicleTypeCard } from "../list/order-vehicle-type-cell";
import { OrderSheetRow } from "./order-sheet-parts";

type OrderServiceTypeSectionProps = {
  vehicleTypeId: string;
  /** Says what fits in, for those who have to load it. */
  showDetails?: boolean;
};

/** The kind of vehicle that an order asks for. */
export function OrderServiceTypeSection({ vehicleTypeId, showDetails = false }: OrderServiceTypeSectionProps) {
  const t = useTranslations("orderSheet.section");
  const tType = useTranslations("vehicleTypeCatalog");
  // May be undefined, hence the optional chaining below; the cell for the type gets the id and
  // does not depend on this result.
  const type = useVehicleTypeCard(vehicleTypeId);
  // Entries without a value are filtered out, so a type with only a payload shows one icon and no
  // empty labels.
  const specs = [
    { Icon: Weight, label: tType("specs.payload"), value: type?.payloadLabel },
    { Icon: Ruler, label: tType("specs.dimensions"), value: type?.loadAreaLabel },
    { Icon: PalletIcon, label: tType("specs.pallets"), value: type?.palletsLabel },
  ].filter(({ value }) => value);
  // Each text exists only if its field is filled; otherwise the entry is falsy and the filter
  // removes it. The label is part of the text, which also serves as the React key.
  const examples = [
    type?.modelExamples && `${tType("modelExamplesLabel")}: ${type.modelExamples}`,
    type?.loadExamples && `${tType("examplesLabel")}: ${type.loadExamples}`,
  ].filter(Boolean);
  // Inside the block, type is known to be present because hasDetails was read from it, so its
  // description needs no further check.
  return (
    <OrderSheetRow label={t("serviceType")}>
      <OrderVehicleTypeCell vehicleTypeId={vehicleTypeId} />
      {showDetails && type?.hasDetails && (
        <div className="mt-2 flex flex-col gap-1 text-trovela-grey text-xs">
          {type.description && <p>{type.description}</p>}
          <dl className="flex flex-wrap gap-x-4 gap-y-1">
            {specs.map(({ Icon, label, value }) => (
              <div key={label} className="flex items-center gap-1.5">
                <Icon aria-hidden="true" className="size-3.5 shrink-0" />
                <dt>{label}</dt>
                <dd className="font-medium text-trovela-navy tabular-nums">{value}</dd>
              </div>
            ))}
          </dl>
          {examples.map((text) => (
            <p key={text}>{text}</p>
          ))}
        </div>
      )}
    </OrderSheetRow>
  );
}
