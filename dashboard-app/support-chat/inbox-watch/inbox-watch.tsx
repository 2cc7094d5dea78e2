import { useEffect } from "react";
import { useWorkspaceChatScope } from "#app/support-chat/inbox";
import { useDashboardInboxUnreadSummary } from "#app/support-chat/notifications";
import { DesktopNativeNotifications } from "#app/support-chat/notifications/components";
import { useBrowserPushSync } from "#app/support-chat/web-push";

/** Follows the inbox from every page: its count in the header, and on the desktop what is new in it. */
export function InboxWatch({ onUnreadChange }: { onUnreadChange: (count: number) => void }) {
  const { dispatchActorKey, inboxAvailable } = useWorkspaceChatScope();
  const { totalUnread } = useDashboardInboxUnreadSummary({
    enabled: inboxAvailable,
    watchDispatchQueue: dispatchActorKey !== "",
  });
  useBrowserPushSync();
  useEffect(() => onUnreadChange(totalUnread), [totalUnread, onUnreadChange]);
  return <DesktopNativeNotifications />;
}
