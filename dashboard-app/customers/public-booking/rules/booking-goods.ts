import { areGoodsValid, filledShipmentItems, type GoodsProfile } from "#app/order-creation";

/** What customers of a page have to say about the transport: a vehicle, or what is to be transported. */
export type TransportRequirement = { vehicleRequired: boolean; shipmentRequired: boolean };

export const transportRequirementFor = (allowVehicleSelection: boolean): TransportRequirement => ({
  vehicleRequired: allowVehicleSelection,
  shipmentRequired: !allowVehicleSelection,
});

export type ShipmentIssue = "vehicleRequired" | "shipmentRequired" | "invalid";

/** What is still missing or wrong about the transport, the vehicle first. */
export function findShipmentIssue(
  goods: GoodsProfile,
  hasVehicle: boolean,
  { vehicleRequired, shipmentRequired }: TransportRequirement,
): ShipmentIssue | undefined {
  if (vehicleRequired && !hasVehicle) return "vehicleRequired";
  if (shipmentRequired && filledShipmentItems(goods).length === 0) return "shipmentRequired";
  return areGoodsValid(goods) ? undefined : "invalid";
}
