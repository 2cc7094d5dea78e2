/*
 * Reads the vehicle types in one provider above the rows and hands them down as a map by id, from
 * which each cell picks its own card.
 */
import { createContext, memo, type ReactNode, useContext, useMemo } from "react";
import {
  toVehicleTypeCards,
  useVehicleTypes,
  type VehicleTypeCard,
  vehicleTypeIconSrc,
} from "#app/fleet/vehicle-types";
import { useLocale } from "#ui/environment";
import { cn } from "#ui/foundation";
import { VehicleIcon } from "#ui/logistics";

/**
 * Without a provider above, lookups find nothing and cells fall back to the id.
 */
const VehicleTypes = createContext<ReadonlyMap<string, VehicleTypeCard>>(new Map());

/** Knows the vehicle types for all rows below. */
export function VehicleTypesProvider({ children }: { children: ReactNode }) {
  const locale = useLocale();
  const { data } = useVehicleTypes();
  // The map keeps its identity until the types or the locale change; a new one would render all
  // its readers again, memoized cells too.
  const types = useMemo(
    () => new Map(toVehicleTypeCards(data ?? [], locale).map((card) => [card.id, card])),
    [data, locale],
  );
  return <VehicleTypes value={types}>{children}</VehicleTypes>;
}

export const useVehicleTypeCards = (): ReadonlyMap<string, VehicleTypeCard> => useContext(VehicleTypes);

export const useVehicleTypeCard = (id: string): VehicleTypeCard | undefined => useVehicleTypeCards().get(id);

type OrderVehicleTypeCellProps = { vehicleTypeId: string; nameClassName?: string };

/** The kind of vehicle that an order asks for. */
export const OrderVehicleTypeCell = memo(function OrderVehicleTypeCell({
  vehicleTypeId,
  nameClassName,
}: OrderVehicleTypeCellProps) {
  const card = useVehicleTypeCard(vehicleTypeId);
  // While the types load, or for an unknown id, the id itself is shown without an icon.
  const name = card?.name ?? vehicleTypeId;
  if (!name) return "—";
  return (
    <span className="flex items-center gap-2 whitespace-nowrap" title={name}>
      {card && <VehicleIcon src={vehicleTypeIconSrc(card)} />}
      <span className={cn(nameClassName)}>{name}</span>
    </span>
  );
});
