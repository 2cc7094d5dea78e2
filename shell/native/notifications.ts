import type { Notification } from "electron";
import type { DesktopNotification } from "#sdk/bridge";

type NotificationFacility = { new (options: { title: string; body: string }): Notification; isSupported(): boolean };

/** Shows the page's notifications; a click brings the window forward and opens the place they speak of. */
export function createNotificationPresenter(
  NativeNotification: NotificationFacility,
  onClick: (notification: DesktopNotification) => void,
): (notification: DesktopNotification) => void {
  // Held while shown: a collected notification no longer answers to a click.
  const shown = new Map<string, Notification>();
  return (notification) => {
    if (!NativeNotification.isSupported()) return;
    const native = new NativeNotification({ title: notification.title, body: notification.body });
    const forget = () => {
      if (shown.get(notification.id) === native) shown.delete(notification.id);
    };
    native.on("click", () => {
      forget();
      onClick(notification);
    });
    native.on("close", forget);
    shown.get(notification.id)?.close();
    shown.set(notification.id, native);
    native.show();
  };
}
