import { createClient } from "@connectrpc/connect";
import { communicationsTransport } from "#app/runtime";
import { NotificationService } from "#sdk/gen/communications/v1/chat_services_pb";

const KEY = "marketplace_demand";
const notifications = createClient(NotificationService, communicationsTransport);

/** Whose notices: those of the dashboard, or of the drivers' app. */
export type DemandReader = { organizationId: string; userId: string; surface: "dashboard" | "driver_mobile" };

/** The ways on which a member hears of new orders on the marketplace. */
export async function listDemandChannels(reader: DemandReader, signal?: AbortSignal) {
  const { preferences } = await notifications.listNotificationPreferences(reader, { signal });
  return preferences.find(({ key }) => key === KEY)?.channels ?? [];
}

export const updateDemandChannel = (reader: DemandReader, channel: string, enabled: boolean) =>
  notifications.updateNotificationPreferences({ ...reader, updates: [{ key: KEY, channel, enabled }] });
