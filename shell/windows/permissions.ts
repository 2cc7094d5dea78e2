import type { Session, WebContents } from "electron";
import { pageOrigin } from "#shell/channels";

/** Copying and full-screen pictures; the pages ask the system for nothing else. */
const grantedPermissions = new Set(["clipboard-sanitized-write", "fullscreen"]);

/** What a page needs to frame and reach a platform that runs on this machine. */
const developmentPermissions = new Set(["local-network", "local-network-access", "loopback-network"]);

export type PermissionRules = { rendererOrigins: ReadonlySet<string>; development: boolean };

/** Grants a permission only when everyone involved, the page, its frame and what embeds it, is the dashboard itself. */
export function isPermissionGranted(
  permission: string,
  origins: readonly (string | undefined)[],
  { rendererOrigins, development }: PermissionRules,
): boolean {
  const isKnown = grantedPermissions.has(permission) || (development && developmentPermissions.has(permission));
  const involved = origins.filter((origin) => origin !== undefined && origin !== "");
  return (
    isKnown && involved.length > 0 && involved.every((address) => rendererOrigins.has(pageOrigin(address ?? "") ?? ""))
  );
}

/** Answers what the pages of a window ask of the system. Other pages, and all devices, are refused. */
export function limitPermissions(session: Session, contents: WebContents, rules: PermissionRules): void {
  session.setPermissionCheckHandler((asking, permission, requestingOrigin, { securityOrigin, embeddingOrigin }) => {
    return (
      asking === contents && isPermissionGranted(permission, [requestingOrigin, securityOrigin, embeddingOrigin], rules)
    );
  });
  session.setPermissionRequestHandler((asking, permission, answer, details) => {
    const securityOrigin = "securityOrigin" in details ? details.securityOrigin : undefined;
    const origins = [details.requestingUrl, securityOrigin, contents.getURL()];
    answer(asking === contents && isPermissionGranted(permission, origins, rules));
  });
  session.setDevicePermissionHandler(() => false);
}
