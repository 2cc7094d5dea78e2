import type { MenuItemConstructorOptions, Task } from "electron";
import type { DesktopSection } from "#sdk/bridge";
import type { HostTexts } from "#shell/texts";

const sections = [
  { section: "new-order", text: "newOrder" },
  { section: "orders", text: "orders" },
  { section: "inbox", text: "inbox" },
] as const;

/** The places that the icon in the dock, or in the background, leads to. */
export function buildDockMenuItems(
  texts: HostTexts,
  navigate: (section: DesktopSection) => void,
): MenuItemConstructorOptions[] {
  return sections.map(({ section, text }) => ({ label: texts[text], click: () => navigate(section) }));
}

/** The same places on the Windows taskbar; each starts the application with the section's link. */
export function buildJumpListTasks(
  texts: HostTexts,
  executablePath: string,
  commandLineFor: (section: DesktopSection) => string,
): Task[] {
  return sections.map(({ section, text }) => ({
    program: executablePath,
    iconPath: executablePath,
    iconIndex: 0,
    arguments: commandLineFor(section),
    title: texts[text],
    description: texts[text],
  }));
}
