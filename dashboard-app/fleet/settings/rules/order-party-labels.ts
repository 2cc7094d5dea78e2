import type { FleetSettings } from "#sdk/gen/vehicles/v1/vehicles_pb";

type PartySettings = Partial<
  Pick<FleetSettings, "internalOrderOrderingPartyVisible" | "internalOrderStopCustomersEnabled">
>;

/**
 * Which customers a fleet's own orders name, and what whoever ordered is called: plainly the customer, unless single stops
 * have customers of their own.
 */
export function internalOrderPartyLabels(settings: PartySettings = {}) {
  const stopCustomer = settings.internalOrderStopCustomersEnabled ?? false;
  return {
    orderingParty: settings.internalOrderOrderingPartyVisible ?? true,
    orderingPartyTerm: stopCustomer ? ("orderingParty" as const) : ("customer" as const),
    stopCustomer,
  };
}
