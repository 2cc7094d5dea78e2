import { Code, ConnectError } from "@connectrpc/connect";
import {
  buildAccountSelectPath,
  type DashboardPlatform,
  invalidateDashboardAuthSession,
  isAccountSelectPath,
  localeOfPath,
  readActiveMember,
  readAuthFailureReason,
} from "#app/runtime";
import { buildSignInRoute, isSignInPath } from "#app/session";
import { isExpectedAuthError } from "../guards/workspace-session";
import { bilingual } from "../screens/bilingual";

export type AuthFailureAction =
  | { kind: "sign-in" }
  | { kind: "select-organization" }
  | { kind: "notify"; message: string; toastId: string; mayHaveLeft?: boolean }
  | { kind: "fallback" };

const SESSION_PROBLEM = {
  en: "Your session could not be confirmed. Please try again in a moment.",
  de: "Ihre Anmeldung konnte nicht bestätigt werden. Bitte versuchen Sie es gleich noch einmal.",
};
const PERMISSION_PROBLEM = {
  en: "You are not allowed to do this in this workspace.",
  de: "Dazu sind Sie in diesem Workspace nicht berechtigt.",
};

/** What a failed request means for somebody's session. */
export function resolveAuthFailureAction(error: unknown, locale = "en"): AuthFailureAction {
  const sessionProblem: AuthFailureAction = {
    kind: "notify",
    message: bilingual(SESSION_PROBLEM, locale),
    toastId: "session-problem",
  };
  const reason = readAuthFailureReason(error);
  if (reason === "session-absent") return { kind: "sign-in" };
  if (reason === "missing-active-organization") return { kind: "select-organization" };
  // Services know the members of an organization only: whoever has been removed is refused whatever he shows.
  const mayHaveLeft = error instanceof ConnectError && error.code === Code.Unauthenticated;
  if (reason || mayHaveLeft) return { ...sessionProblem, mayHaveLeft };
  if (error instanceof ConnectError && error.code === Code.PermissionDenied) {
    return { kind: "notify", message: bilingual(PERMISSION_PROBLEM, locale), toastId: "permission-problem" };
  }
  return { kind: "fallback" };
}

let asking: Promise<boolean> | undefined;

/** Whether the user belongs to his open organization no longer. Requests that fail together ask once. */
export function hasLostMembership(): Promise<boolean> {
  asking ??= readActiveMember()
    .then(({ error }) => {
      const hasLost = error !== null && isExpectedAuthError(error);
      // The list to choose from still names the organization.
      if (hasLost) invalidateDashboardAuthSession("listOrganizations");
      return hasLost;
    })
    .catch(() => false)
    .finally(() => {
      asking = undefined;
    });
  return asking;
}

type NavigationContext = {
  platform: Pick<DashboardPlatform, "telemetry">;
  /** Puts an address in place of the open one. */
  replaceLocation(href: string): unknown;
};

/** Leads to where the failure can be mended. Says whether there is nothing left to do. */
export function applyAuthFailureNavigation(
  { kind }: AuthFailureAction,
  { platform, replaceLocation }: NavigationContext,
): boolean {
  if (typeof window === "undefined" || (kind !== "sign-in" && kind !== "select-organization")) return false;
  const { pathname, search, hash } = window.location;
  const locale = localeOfPath(pathname);
  const returnTo = pathname + search + hash;
  const lead = async (href: string, operation: string) => {
    try {
      await replaceLocation(href);
    } catch (error) {
      platform.telemetry.captureError(error, { operation });
    }
  };
  if (kind === "sign-in" && !isSignInPath(pathname)) {
    lead(buildSignInRoute(locale, returnTo), "navigate-to-sign-in");
  }
  if (kind === "select-organization" && !isAccountSelectPath(pathname)) {
    lead(buildAccountSelectPath({ locale, returnTo }), "navigate-to-account-select");
  }
  return true;
}
