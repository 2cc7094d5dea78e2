/*
 * Takes the Electron main process from its first call to the moment the host begins. Settings that
 * the whole process needs come first, then the single instance lock decides whether a host is
 * created at all. After that the application's events are passed to the host, and once Electron is
 * ready the host gets the command line. A second start ends at the lock, and its command line
 * reaches the running instance through "second-instance".
 */
import { APP_SCHEME } from "#sdk/addresses";
import { createDesktopHost } from "./desktop-host";
import type { HostElectron } from "./host-electron";
import type { HostFolders } from "./host-services";
import { registerLinkProtocol } from "./link-protocol";

/**
 * Starts the application, or hands this start over to the one that already runs. What must happen before the system is
 * ready happens here, in this order.
 */
export function startDesktopHost(electron: HostElectron, folders: HostFolders): void {
  const { app, crashReporter, protocol } = electron;
  // Electron accepts this call and the registration of schemes only before it is ready.
  app.enableSandbox();
  protocol.registerSchemesAsPrivileged([
    { scheme: APP_SCHEME, privileges: { standard: true, secure: true, supportFetchAPI: true, codeCache: true } },
  ]);
  registerLinkProtocol(app);
  // The return is needed as well, since quit does not stop this function and a second host would
  // be created.
  if (!app.requestSingleInstanceLock()) {
    console.log("Trovela Dashboard is open already. Its window comes to the front.");
    app.quit();
    return;
  }

  const host = createDesktopHost(electron, folders);
  crashReporter.start({ uploadToServer: false });

  app.on("child-process-gone", (_event, { type, reason, exitCode }) => {
    if (reason !== "clean-exit") console.error(`Desktop ${type} process exited: ${reason} (${exitCode})`);
  });
  // Registered before Electron is ready, because macOS can deliver the link that started the
  // application that early.
  app.on("open-url", (event, link) => {
    event.preventDefault();
    host.openLink(link);
  });
  app.on("second-instance", async (_event, commandLine) => {
    if (!(await host.openCommandLine(commandLine))) await host.bringToFront();
  });
  app.on("activate", () => host.bringToFront());
  // Without a listener for this event Electron would quit with the last window.
  app.on("window-all-closed", () => host.goOnWithoutWindow());
  app.on("before-quit", () => host.prepareQuit());
  app.on("will-quit", () => host.dispose());

  app
    .whenReady()
    .then(() => host.begin(process.argv))
    .catch((error) => {
      console.error("Trovela Dashboard could not start:", error instanceof Error ? error.message : "");
      app.quit();
    });
}
