/*
 * Takes free text for a setup step, has it interpreted and hands the result to the page, which
 * fills the form. The exchange first holds only the text, then also the reply. A failure becomes a
 * reply as well, so send does not reject for it and the form stays usable.
 */
import { useRef, useState } from "react";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { useDashboardLocation } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import type { SetupExchange } from "../components/fleet-setup-composer";
import {
  composerFailureKey,
  type FleetSetupAnswer,
  type FleetSetupTextStep,
  interpretFleetSetupText,
} from "./interpret-setup-text";

/**
 * Longer lists and names are cut to these limits before they are sent.
 */
const MAX_VEHICLE_TYPES = 60;
const MAX_NAME_LENGTH = 120;

/**
 * Must name the same steps as FleetSetupTextStep. Being typed as plain strings, the list is not
 * checked against it by the compiler.
 */
const TEXT_STEPS: readonly string[] = ["company", "usage", "fleet_facts", "platform_questions"];

/** The steps that can be answered in one's own words. */
export const takesFreeText = (step: string | undefined): step is FleetSetupTextStep =>
  step !== undefined && TEXT_STEPS.includes(step);

/** Has free answers read, and fills the step's form with them. It never stands in the way of the form. */
export function useSetupComposer(isFounded: boolean, onUnderstood: (answer: FleetSetupAnswer) => void) {
  const t = useTranslations("onboarding.dashboard.fleet.setup.composer");
  const { locale } = useDashboardLocation();
  const { data: types } = useVehicleTypes({ audience: VehicleTypeAudience.FLEET_INTERNAL, enabled: isFounded });
  // Carries its step, so the page can hide an exchange that belongs to another one.
  const [exchange, setExchange] = useState<(SetupExchange & { step: FleetSetupTextStep }) | undefined>();
  const isRunning = useRef(false);

  async function send(step: FleetSetupTextStep, text: string): Promise<void> {
    // A text sent while another is being read is dropped.
    if (isRunning.current) return;
    isRunning.current = true;
    setExchange({ step, text });
    // Stays undefined until the types are loaded, and the request then goes out without them.
    const vehicleTypes = types?.slice(0, MAX_VEHICLE_TYPES).map(({ id, name }) => ({
      id: id.slice(0, MAX_NAME_LENGTH),
      name: name.slice(0, MAX_NAME_LENGTH),
    }));
    try {
      const answer = await interpretFleetSetupText({
        step,
        text,
        locale: locale.startsWith("de") ? "de" : "en",
        ...(step === "fleet_facts" && vehicleTypes && { vehicleTypes }),
      });
      // The form is filled before the reply appears. An error thrown while filling would be shown
      // as a failed reading.
      onUnderstood(answer);
      setExchange({ step, text, reply: answer.reply });
      trackEvent("fleet_setup_free_text", { step, outcome: "filled" });
    } catch (error) {
      const failure = composerFailureKey(error);
      setExchange({ step, text, reply: t(failure) });
      trackEvent("fleet_setup_free_text", {
        step,
        outcome: failure === "notUnderstood" ? "not_understood" : "failed",
      });
    } finally {
      isRunning.current = false;
    }
  }

  return { exchange, send };
}
