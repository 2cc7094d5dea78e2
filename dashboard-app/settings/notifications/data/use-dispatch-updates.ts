/*
 * Reads and switches three fleet order notices through the notification service, with one switch
 * standing for all channels of a preference. Reads and changes both answer with the full
 * preferences, which are cut down to the same short list. The list from a successful change goes
 * straight into the query's cache entry, so the new state shows without another read.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { communicationsTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { NotificationService } from "#sdk/gen/communications/v1/chat_services_pb";
import type { NotificationPreference } from "#sdk/gen/communications/v1/notifications_pb";

export const DISPATCH_UPDATE_KEYS = ["fleet_new_orders", "fleet_my_order_status", "fleet_all_order_status"] as const;

export type DispatchUpdateKey = (typeof DISPATCH_UPDATE_KEYS)[number];
type DispatchUpdate = { key: DispatchUpdateKey; enabled: boolean };
type Scope = { organizationId: string; userId: string };

const service = createClient(NotificationService, communicationsTransport);
const meta = { silent: true };

/**
 * A key that the answer lacks is left out, so the list may be shorter than the keys, but keeps
 * their order. One enabled channel is enough: push off and email on gives true, and no channels at
 * all gives false.
 */
const updatesIn = (preferences: readonly NotificationPreference[]): DispatchUpdate[] =>
  DISPATCH_UPDATE_KEYS.flatMap((key) => {
    const preference = preferences.find((entry) => entry.key === key);
    return preference ? [{ key, enabled: preference.channels.some(({ enabled }) => enabled) }] : [];
  });

/** What a dispatcher hears of the fleet's orders, on all his channels at once. */
export function useDispatchUpdates(scope: Scope, isEnabled: boolean) {
  const queryClient = useQueryClient();
  // Both ids are part of the key, so a change of organization or user never shows the other one's
  // cached switches.
  const queryKey = ["communications", "dispatch-updates", scope.organizationId, scope.userId];
  const request = { ...scope, surface: "dashboard" };
  // The query hands in its signal so that a read can be cancelled; the check after a change calls
  // this without one.
  const read = async (signal?: AbortSignal) =>
    updatesIn((await service.listNotificationPreferences(request, signal && { signal })).preferences);
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) => read(signal),
    enabled: isEnabled,
    meta,
  });
  const change = useChange({
    send: async (update: DispatchUpdate) =>
      updatesIn((await service.updateNotificationPreferences({ ...request, updates: [update] })).preferences),
    // Reads afresh and returns the list only if it holds the wanted value for this key. A
    // differing value or a missing key gives undefined, so the change doesn't count as made.
    ifUnanswered: async (update) => {
      const updates = await read();
      return updates.some(({ key, enabled }) => key === update.key && enabled === update.enabled) ? updates : undefined;
    },
    onSuccess: (updates) => queryClient.setQueryData(queryKey, updates),
  });
  return { ...query, change };
}
