/*
 * Gives back a function that turns a setup step into the short text shown beside it. It reads the
 * live form values held by the setup hook, so a text follows edits that are not saved yet. A step
 * without progress has no text, and one without anything specific to tell falls back to a general
 * "saved" or "skipped".
 */
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import type { FleetSetup } from "../data/use-fleet-setup";
import type { FleetSetupStep } from "../rules/setup-steps";

/** What was answered in a step, in a few words. */
export function useStepSummary(
  { fleet, progress, size, company, usage, facts }: FleetSetup,
  dispatchersInvited: number | undefined,
) {
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  // Loaded only once a fleet exists. Until the types arrive, the facts step shows the general
  // text.
  const { data: types } = useVehicleTypes({
    audience: VehicleTypeAudience.FLEET_INTERNAL,
    enabled: fleet !== null,
  });

  return (step: FleetSetupStep): string | undefined => {
    const state = progress[step];
    if (!state) return undefined;
    const general = t(state === "skipped" ? "summary.skipped" : "summary.saved");
    if (step === "size") return size.value.size ? t(`size.options.${size.value.size}`) : general;
    if (step === "company") {
      // Empty parts are dropped before joining, so a name without a city carries no stray comma.
      const { name, city } = company.form.values;
      return [name, city].filter(Boolean).join(", ") || general;
    }
    if (step === "usage") {
      const { platform, own } = usage.value;
      const chosen = [platform && t("usage.platform.title"), own && t(`usage.${own}.title`)];
      return joinFacts(chosen) || general;
    }
    if (step === "fleet_facts") {
      // Names come in the order of the loaded types, not of the selection, and ids without a
      // loaded type drop out.
      const names = types?.filter(({ id }) => facts.value.vehicleTypeIds.includes(id)).map(({ name }) => name);
      return (state === "done" && names?.join(", ")) || general;
    }
    if (step === "drivers" && state === "done") {
      // A count of zero is treated like an unknown one: no invitations are mentioned.
      const invited = dispatchersInvited ? t("drivers.dispatchers.invited", { count: dispatchersInvited }) : "";
      return joinFacts([t("summary.linkReady"), invited]);
    }
    return general;
  };
}
