import { useQueryClient } from "@tanstack/react-query";
import { invalidateOrderLists } from "#app/orders";
import { useTopicRefresh } from "#app/support-chat/notifications";
import { buildChatInboxTopic } from "#sdk/gateway";

/** Shows a driver what somebody gives him. He does not hear what dispatchers hear, but gets a notice of it. */
export function DriverChanges({ organizationId, userId }: { organizationId: string; userId: string }) {
  const queryClient = useQueryClient();
  useTopicRefresh(buildChatInboxTopic(organizationId, userId), () => invalidateOrderLists(queryClient));
  return null;
}
