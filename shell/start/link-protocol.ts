import { resolve } from "node:path";
import type { App } from "electron";
import { DESKTOP_LINK_PROTOCOL } from "#sdk/addresses";
import type { DesktopSection } from "#sdk/bridge";
import { sectionLink } from "#shell/links";

/** What must follow the executable so that the same application starts: nothing, or the script it was started with. */
function startArguments({ isPackaged }: Pick<App, "isPackaged">): string[] {
  return isPackaged ? [] : [resolve(process.argv[1] ?? ".")];
}

/** Makes the system hand our links to this application. */
export function registerLinkProtocol(app: Pick<App, "isPackaged" | "setAsDefaultProtocolClient">): void {
  const registered = app.isPackaged
    ? app.setAsDefaultProtocolClient(DESKTOP_LINK_PROTOCOL)
    : app.setAsDefaultProtocolClient(DESKTOP_LINK_PROTOCOL, process.execPath, startArguments(app));
  if (!registered && process.env.NODE_ENV !== "test") {
    console.error("Failed to register the Trovela desktop link protocol");
  }
}

/** The command line by which the taskbar opens a section. */
export function sectionCommandLine(app: Pick<App, "isPackaged">, section: DesktopSection): string {
  return [...startArguments(app), sectionLink(section)].map((argument) => `"${argument}"`).join(" ");
}
