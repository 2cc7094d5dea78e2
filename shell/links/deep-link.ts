import { DESKTOP_LINK_PROTOCOL } from "#sdk/addresses";
import {
  DESKTOP_SECTIONS,
  type DesktopNavigationTarget,
  type DesktopSection,
  isTargetIdentifier,
  utf8Length,
} from "#sdk/bridge";

const MAX_LINK_BYTES = 2048;

/** The link that opens a section, for jump lists and other programs. */
export function sectionLink(section: DesktopSection): string {
  return `${DESKTOP_LINK_PROTOCOL}:/${section}`;
}

/** The place that a link leads to, or null for anything we do not know. */
export function parseDesktopDeepLink(link: string): DesktopNavigationTarget | null {
  if (!link || utf8Length(link) > MAX_LINK_BYTES || !URL.canParse(link)) return null;
  const url = new URL(link);
  const isPlain = !url.host && !url.username && !url.password && !url.search && !url.hash;
  if (url.protocol !== `${DESKTOP_LINK_PROTOCOL}:` || !isPlain) return null;

  const section = DESKTOP_SECTIONS.find((name) => url.pathname === `/${name}`);
  if (section) return { type: "section", section };

  const [, kind, id] = /^\/(orders|conversations)\/([^/]+)$/.exec(url.pathname) ?? [];
  if (!isTargetIdentifier(id)) return null;
  return kind === "orders" ? { type: "order", orderId: id } : { type: "conversation", conversationId: id };
}

/** The place named by a link among command-line arguments. The system reorders them and adds its own. */
export function findNavigationTarget(commandLine: readonly string[]): DesktopNavigationTarget | null {
  for (const argument of commandLine) {
    const target = parseDesktopDeepLink(argument);
    if (target) return target;
  }
  return null;
}
