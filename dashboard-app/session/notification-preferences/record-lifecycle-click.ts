/*
 * Reports a click on a lifecycle reminder as one engagement event of the notification service. The
 * scope is spread into the request, the click gives the rest, and a failed request rejects to the
 * caller.
 */
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { communicationsTransport } from "#app/runtime";
import type { LifecycleClick } from "#app/session/lifecycle-clicks";
import { NotificationService } from "#sdk/gen/communications/v1/chat_services_pb";

type NotificationScope = { organizationId: string; userId: string };

/** Tells the platform that a reminder has brought somebody here. */
export async function recordDashboardLifecycleClick(scope: NotificationScope, click: LifecycleClick): Promise<void> {
  const { id, programKey, stepKey, source, capturedAt } = click;
  // Program "welcome" with step "day-3" gives the subject "lifecycle:welcome:day-3".
  await createClient(NotificationService, communicationsTransport).recordNotificationEngagementEvent({
    ...scope,
    surface: "dashboard",
    eventName: "notification.action_opened",
    notificationKind: "lifecycle.reminder",
    source,
    sourceEventId: id,
    sourceSubject: `lifecycle:${programKey}:${stepKey}`,
    routeResolved: true,
    occurredAt: timestampFromMs(capturedAt),
  });
}
