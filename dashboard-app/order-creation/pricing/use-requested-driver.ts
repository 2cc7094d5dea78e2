/*
 * Looks for the driver whom an e-mail asks for and writes him with his usual vehicle in a single
 * onChange. The written fields set a driver and clear the wish, so the hook turns itself off once
 * the draft has taken them.
 */
import { useEffect, useEffectEvent } from "react";
import { useFleetCompanyRules } from "#app/fleet/company-rules";
import { useAllFleetVehicles } from "#app/fleet/vehicles";
import { memberIdOf, useTourChoices } from "#app/tours";
import { matchEmailIntakeDriver } from "../email-review";
import { driverFields, type InternalOrderInputs } from "./internal-order-inputs";
import { usualVehicle, vehicleFields } from "./use-driver-vehicle-selection";

/** Assigns whom an e-mail asks for, with the vehicle that he usually drives, unless somebody was chosen by hand. */
export function useRequestedDriver(
  organizationId: string,
  { emailIntakeDriverPreference: wish, internalAssignmentMode, internalDriverId }: InternalOrderInputs,
  onChange: (inputs: InternalOrderInputs) => void,
): void {
  const isAsked = wish !== undefined && internalAssignmentMode !== "external" && !internalDriverId;
  // Hooks have to run on every render, so the id depends on the wish, not the calls.
  const askedId = isAsked ? organizationId : "";
  const choices = useTourChoices(askedId).data;
  const vehicleList = useAllFleetVehicles(askedId);
  const rules = useFleetCompanyRules(askedId);
  const driver = isAsked && choices ? matchEmailIntakeDriver(wish, choices.drivers) : null;
  const isBlocked = driver !== null && choices?.companyRules.driver(memberIdOf(driver)) !== undefined;
  // Waits for the rules and the last page of vehicles. Assigned earlier, a driver could miss his
  // vehicle for good, because the wish is gone afterwards.
  const canAssign =
    driver !== null && !isBlocked && rules.isFetched && vehicleList.isSuccess && !vehicleList.hasNextPage;

  const assign = useEffectEvent(() => {
    if (!driver || !choices) return;
    const vehicle = usualVehicle(driver, choices);
    // The order counts: driverFields sets the vehicle to undefined and would erase it if it came
    // second.
    onChange({ ...driverFields(driver), ...(vehicle && vehicleFields(vehicle)) });
  });
  useEffect(() => {
    if (canAssign) assign();
  }, [canAssign]);
}
