/*
 * Asks the notification service whether WhatsApp delivery is on and caches the answer for a
 * minute. The options take the client as a parameter, and the hook supplies one and reduces the
 * query to a boolean.
 */
import { type Client, createClient } from "@connectrpc/connect";
import { queryOptions, useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { communicationsTransport } from "#app/runtime";
import { NotificationService } from "#sdk/gen/communications/v1/chat_services_pb";

const STALE_MS = 60_000;

export const whatsAppDeliveryQueryOptions = (
  client: Pick<Client<typeof NotificationService>, "getWhatsAppDeliverySettings">,
  enabled = true,
) =>
  queryOptions({
    queryKey: ["communications", "whatsapp-delivery"],
    queryFn: async ({ signal }) => {
      const { settings } = await client.getWhatsAppDeliverySettings({}, { signal });
      // Missing settings count as off.
      return settings?.enabled === true;
    },
    staleTime: STALE_MS,
    meta: { silent: true },
    enabled,
  });

/** Whether the platform sends messages through WhatsApp; false until it says so. */
export function useWhatsAppDeliveryEnabled(enabled = true): boolean {
  // The lazy initializer keeps one client across renders.
  const [client] = useState(() => createClient(NotificationService, communicationsTransport));
  return useQuery(whatsAppDeliveryQueryOptions(client, enabled)).data === true;
}
