/*
 * Turns the result of the vehicle fit into a hint for the goods, or into undefined when there is
 * nothing to say.
 */
import type { VehicleTypeCard } from "#app/fleet/vehicle-types";
import { selectedVehicleFitStatus, type VehicleFitResult } from "#app/order-creation";
import type { ShipmentFitHint } from "../shipment/shipment-fit-hint-line";

type FitHintInput = {
  fit: VehicleFitResult;
  selectedVehicle: string | null;
  vehicles: readonly Pick<VehicleTypeCard, "id" | "name">[];
  onSelectVehicle: (id: string) => void;
  onRequestQuote?: (() => void) | undefined;
};

/** What to say when the goods do not fit: into the chosen vehicle, or into any. */
export function shipmentFitHint({
  fit,
  selectedVehicle,
  vehicles,
  onSelectVehicle,
  onRequestQuote,
}: FitHintInput): ShipmentFitHint | undefined {
  // Comes first, because with no matching vehicle there is none to recommend. The quote is offered
  // only if the caller can request one.
  if (fit.isNoMatch) return { kind: "noVehicle", ...(onRequestQuote && { onRequestQuote }) };
  const { status, recommendedVehicleTypeId } = selectedVehicleFitStatus(fit, selectedVehicle);
  if (status !== "tooSmall" && status !== "tooHeavy") return undefined;
  // The recommended vehicle may be absent from the list. The hint then appears without a name and
  // without the action that switches to it.
  const fitting = vehicles.find(({ id }) => id === recommendedVehicleTypeId);
  return {
    kind: "tooSmall",
    ...(fitting && { vehicleName: fitting.name, onSelectVehicle: () => onSelectVehicle(fitting.id) }),
  };
}
