/*
 * Connects three update channels to an update controller. Each request passes through one wrapper
 * that checks the sender and refuses arguments before the controller is touched, while status
 * changes travel the other way through a subscription. The function handed back ends both
 * directions.
 */
import { DESKTOP_IPC_CHANNELS, type UpdateStatus } from "#sdk/bridge";
import { type AssertSender, type HostChannels, type RequestHandler, registerRequestHandlers } from "#shell/channels";
import type { UpdateController } from "./update-controller";

type UpdateHost = {
  ipc: HostChannels;
  assertSender: AssertSender;
  controller: UpdateController;
  sendStatus: (status: UpdateStatus) => void;
};

/** Shows the page how updates stand and lets it check and install. */
export function registerUpdateBridgeHandlers({ ipc, assertSender, controller, sendStatus }: UpdateHost): () => void {
  // Takes the work as a function, so that a throw from either check leaves the controller
  // uncalled.
  const handler =
    (work: () => unknown): RequestHandler =>
    (event, ...args) => {
      assertSender(event);
      if (args.length > 0) throw new Error("Desktop update bridge arguments are invalid");
      return work();
    };
  const removeHandlers = registerRequestHandlers(ipc, {
    [DESKTOP_IPC_CHANNELS.updateGetStatus]: handler(() => controller.getStatus()),
    [DESKTOP_IPC_CHANNELS.updateCheck]: handler(() => controller.checkForUpdates()),
    [DESKTOP_IPC_CHANNELS.updateInstall]: handler(() => void controller.install()),
  });
  const unsubscribe = controller.onStatusChanged(sendStatus);
  return () => {
    unsubscribe();
    removeHandlers();
  };
}
