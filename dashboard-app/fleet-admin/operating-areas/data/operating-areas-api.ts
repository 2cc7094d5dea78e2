/*
 * Wraps the dispatch service in the calls that operating areas and marketplace notifications need,
 * and names the query keys under which their answers are cached. The two reads return the whole
 * response and take an abort signal. The two saves unwrap the settings from the response through
 * one helper, so their callers get either settings or a rejected promise.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { createClient, type Transport } from "@connectrpc/connect";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { MarketplaceNotificationPreferencesSchema } from "#sdk/gen/dispatch/v1/marketplace_notifications_pb";
import { OFFER_TIMING_FILTERS, type OperatingAreasDraft } from "../rules/operating-areas";

export const operatingAreasQueryKeys = {
  areas: (organizationId: string) => ["dispatch", "operating-areas", organizationId] as const,
  notificationPreferences: (organizationId: string, userId: string) =>
    ["dispatch", "marketplace-notification-preferences", organizationId, userId] as const,
};

export type OperatingAreasApi = ReturnType<typeof createOperatingAreasApi>;
export type OperatingAreas = Awaited<ReturnType<OperatingAreasApi["getAreas"]>>;

/**
 * An embedded message can be unset in protobuf, so its type allows undefined. Throwing here keeps
 * a save without settings from being taken for a success.
 */
function stored<Settings>(settings: Settings | undefined): Settings {
  if (!settings) throw new Error("Settings response missing");
  return settings;
}

/** Where a fleet wants orders of the marketplace, and how each member hears of them. */
export function createOperatingAreasApi(transport: Transport) {
  const dispatch = createClient(DispatchService, transport);
  return {
    getAreas: (targetOrganizationId: string, signal?: AbortSignal) =>
      dispatch.getOperatingAreas({ targetOrganizationId }, { signal }),

    async saveAreas(targetOrganizationId: string, draft: OperatingAreasDraft, expectedRevision: bigint) {
      // The draft names the timing by a word and the request needs the enum: "scheduled" goes out
      // as SCHEDULED_ONLY. The other fields pass unchanged, so settling a region against its
      // places is up to the caller.
      const declaration = { ...draft, offerTiming: OFFER_TIMING_FILTERS[draft.offerTiming] };
      const request = { targetOrganizationId, declaration, expectedRevision };
      return stored((await dispatch.updateOperatingAreas(request)).settings);
    },

    getPreferences: (organizationId: string, signal?: AbortSignal) =>
      dispatch.getMarketplaceNotificationPreferences({ organizationId }, { signal }),

    savePreferences: async (
      organizationId: string,
      preferences: MessageInitShape<typeof MarketplaceNotificationPreferencesSchema>,
    ) => stored((await dispatch.updateMarketplaceNotificationPreferences({ organizationId, preferences })).settings),
  };
}
