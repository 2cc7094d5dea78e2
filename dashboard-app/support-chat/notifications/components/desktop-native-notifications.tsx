/*
 * Asks who is signed in, then keeps a list of that user's notices fresh and passes each new list
 * to the operating system as a badge number and pop-ups. A topic subscription, a return to the
 * foreground and a regained network all invalidate the same query, and one effect reacts to its
 * result. The components render nothing; they exist for their effects.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { useDashboardPlatform } from "#app/runtime";
import type { SessionIdentity } from "#sdk/bridge";
import { buildChatInboxTopic } from "#sdk/gateway";
import { notificationInbox } from "../data/notification-inbox";
import { useTopicRefresh } from "../data/use-topic-refresh";
import { createNoticeMemory, toNativeNotification } from "../rules/native-notification";

/**
 * The badge is counted from this single page, so it can't show more than 100.
 */
const MAX_NOTICES = 100;
const meta = { silent: true };

/** Tells of new notices through the operating system, and keeps their number on the application's icon. */
export function DesktopNativeNotifications() {
  const { auth, surface } = useDashboardPlatform();
  // Disabled on other surfaces, where `identity` therefore stays undefined and nothing is mounted
  // below. The infinite stale time keeps the answer from ageing into a refetch.
  const { data: identity } = useQuery({
    queryKey: ["desktop-native", "session-identity"],
    queryFn: () => auth.getSessionIdentity(),
    enabled: surface === "desktop",
    staleTime: Number.POSITIVE_INFINITY,
    meta,
  });
  if (!identity) return null;
  // Whoever switches the organization gets to know what is new there, not everything that waits there.
  return <NativeNotices key={`${identity.organizationId}:${identity.subject}`} identity={identity} />;
}

function NativeNotices({ identity: { organizationId, subject } }: { identity: SessionIdentity }) {
  const { native, lifecycle, telemetry } = useDashboardPlatform();
  const queryClient = useQueryClient();
  // State keeps one memory for the life of the component. A changed `key` in the parent mounts a
  // new component, and with it an empty memory.
  const [memory] = useState(createNoticeMemory);
  const queryKey = ["notification-inbox", "desktop-native", organizationId, subject];
  const { data: notifications } = useQuery({
    queryKey,
    queryFn: async ({ signal }) =>
      (await notificationInbox.listNotifications({ limit: MAX_NOTICES, cursor: "", signal })).notifications,
    staleTime: 0,
    // A second try would wait until somebody looks at the window, and each new notice with it.
    retry: false,
    meta,
  });

  useTopicRefresh(buildChatInboxTopic(organizationId, subject), () => queryClient.invalidateQueries({ queryKey }));
  useEffect(() => {
    // The key is written out again because `queryKey` is a new array on each render; as a
    // dependency it would make the effect resubscribe every time.
    const refresh = () =>
      void queryClient.invalidateQueries({
        queryKey: ["notification-inbox", "desktop-native", organizationId, subject],
      });
    const stops = [lifecycle.onForeground(refresh), lifecycle.onNetworkAvailable(refresh)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [lifecycle, queryClient, organizationId, subject]);

  useEffect(() => {
    // Nothing may reach `takeNew` before the first answer: an empty list would become the starting
    // point, and everything already waiting would then pop up as new.
    if (!notifications) return;
    const report = (operation: string) => (error: unknown) => telemetry.captureError(error, { operation });
    const unreadCount = notifications.filter(({ unread }) => unread).length;
    native.setBadgeCount(unreadCount).catch(report("desktop-set-badge"));
    for (const notification of memory.takeNew(notifications)) {
      native.showNotification(toNativeNotification(notification)).catch(report("desktop-show-notification"));
    }
  }, [notifications, memory, native, telemetry]);

  useEffect(
    () => () => {
      // Clears the number on unmount, so the count of one user or organization does not outlive
      // its component. A failure is dropped here, not reported.
      native.setBadgeCount(0).catch(() => {});
    },
    [native],
  );
  return null;
}
