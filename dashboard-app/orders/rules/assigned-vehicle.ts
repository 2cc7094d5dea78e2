/*
 * Merges what the order's assignment, a dispatch vehicle and a driver snapshot say about one
 * vehicle. Each field is settled on its own by firstText, so one summary can mix several sources.
 */
import type { DispatchVehicle } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Order, OrderDriverSnapshot } from "#sdk/gen/orders/v1/order_pb";

export type AssignedVehicle = Record<
  "id" | "organizationId" | "maskedPlate" | "licensePlate" | "label" | "brandName" | "modelName" | "color" | "photoUrl",
  string | null
>;

/**
 * The order of the arguments is the order of preference; blank texts are passed over and the
 * winner is trimmed.
 */
const firstText = (...texts: (string | undefined)[]) => texts.map((text) => text?.trim()).find(Boolean) ?? null;

/** The vehicle that drives an order, from whoever knows it; null when nobody does. */
export function assignedVehicleSummary(
  { assignment, organizationId }: Pick<Order, "assignment" | "organizationId">,
  vehicle?: Pick<DispatchVehicle, "id" | "label" | "secondaryLabel" | "organizationId">,
  driver?: Pick<OrderDriverSnapshot, "vehicleLabel" | "vehiclePlate">,
): AssignedVehicle | null {
  // Brand and model default to empty text because the label joins them in a template, which would
  // print "undefined". Two empty ones leave a single space, which firstText passes over.
  const { brand = "", model = "", maskedPlate, photoUrl, color } = assignment?.vehicleSnapshot ?? {};
  const summary: AssignedVehicle = {
    id: firstText(assignment?.fleetVehicleId, vehicle?.id),
    organizationId: firstText(assignment?.organizationId, organizationId, vehicle?.organizationId),
    maskedPlate: firstText(maskedPlate),
    licensePlate: firstText(maskedPlate, driver?.vehiclePlate, vehicle?.label),
    label: firstText(`${brand} ${model}`, driver?.vehicleLabel, vehicle?.secondaryLabel),
    brandName: firstText(brand),
    modelName: firstText(model),
    color: firstText(color),
    photoUrl: firstText(photoUrl),
  };
  // An organization or a color alone does not make a vehicle; the organization may come from the
  // order itself.
  return summary.id || summary.licensePlate || summary.label || summary.photoUrl ? summary : null;
}
