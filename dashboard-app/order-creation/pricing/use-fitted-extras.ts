import { useEffect, useRef, useState } from "react";
import { fitExtrasToCatalog, type OfferedExtra } from "../rules/extras-selection";
import type { PlaceOrderExtras } from "../rules/place-order-extras";

type FittedExtrasInput = {
  vehicleTypeId: string | null;
  extras: readonly OfferedExtra[] | undefined;
  state: PlaceOrderExtras;
  onChange: (extras: PlaceOrderExtras) => void;
};

/** Fits what was chosen for another vehicle, or restored, to what this one offers. Says whether something went. */
export function useFittedExtras({ vehicleTypeId, extras, state, onChange }: FittedExtrasInput): boolean {
  const [adjustedFor, setAdjustedFor] = useState<string>();
  const firstVehicle = useRef(vehicleTypeId);
  const fittedFor = useRef<string>(undefined);
  useEffect(() => {
    if (!vehicleTypeId || !extras || fittedFor.current === vehicleTypeId) return;
    // With the vehicle of a restored order, the extras that usually come along were decided, too.
    const isNewVehicle = fittedFor.current !== undefined || vehicleTypeId !== firstVehicle.current;
    fittedFor.current = vehicleTypeId;
    const fitted = fitExtrasToCatalog(state, extras, { withDefaults: isNewVehicle });
    if (fitted.adjusted) setAdjustedFor(vehicleTypeId);
    if (JSON.stringify(fitted.extras.selected) !== JSON.stringify(state.selected)) onChange(fitted.extras);
  }, [vehicleTypeId, extras, state, onChange]);
  return vehicleTypeId !== null && adjustedFor === vehicleTypeId;
}
