/*
 * Connects the page's native requests to the host's callbacks. Each request passes the sender
 * check, then the argument count, then the validation of its value, and only then reaches its
 * callback. The caller gets back the function that registerRequestHandlers returns.
 */
import {
  assertBadgeCount,
  DESKTOP_IPC_CHANNELS,
  type DesktopNotification,
  validateDesktopNotification,
} from "#sdk/bridge";
import { type AssertSender, type HostChannels, type RequestHandler, registerRequestHandlers } from "#shell/channels";

type NativeHost = {
  ipc: HostChannels;
  assertSender: AssertSender;
  onNavigationReady: () => void;
  setBadgeCount: (count: number) => void;
  showNotification: (notification: DesktopNotification) => void;
};

/** Lets the page listen for places to open, number the app icon and show notifications. */
export function registerNativeBridgeHandlers({
  ipc,
  assertSender,
  onNavigationReady,
  setBadgeCount,
  showNotification,
}: NativeHost): () => void {
  const handler =
    (argumentCount: number, work: (argument: unknown) => void): RequestHandler =>
    (event, ...args) => {
      // The result is not looked at, so assertSender has to throw to stop a request.
      assertSender(event);
      // A surplus argument is an error and is not dropped: the navigation request, which takes
      // none, fails when it gets one.
      if (args.length !== argumentCount) throw new Error("Desktop native bridge arguments are invalid");
      work(args[0]);
    };
  return registerRequestHandlers(ipc, {
    [DESKTOP_IPC_CHANNELS.nativeNavigationReady]: handler(0, onNavigationReady),
    [DESKTOP_IPC_CHANNELS.nativeSetBadgeCount]: handler(1, (count) => setBadgeCount(assertBadgeCount(count))),
    [DESKTOP_IPC_CHANNELS.nativeShowNotification]: handler(1, (notification) =>
      showNotification(validateDesktopNotification(notification)),
    ),
  });
}
