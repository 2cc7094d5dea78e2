/*
 * Translates the startup intent of the onboarding status into a path inside the dashboard, or into
 * the kind of organization behind it. Two tables hold the known workspace and onboarding types,
 * and the remaining intents are decided in a switch. The workspace table serves both exported
 * functions, so a new entry there changes the path and the kind alike.
 */
import { ACCOUNT_SELECT_MANUAL_MODE, buildAccountSelectPath, type OnboardingStatus } from "#app/runtime";
import { workspaceEntryPath } from "#app/session";
import type { OrganizationType } from "#auth-config";

export type StartupIntent = NonNullable<OnboardingStatus["startupIntent"]>;

type Workspace = { kind: OrganizationType; path: (locale: string) => string };

/**
 * Paths are functions because the locale is known just when somebody asks. A type that is not
 * listed here has neither path nor kind.
 */
const WORKSPACES: Readonly<Record<string, Workspace>> = {
  "driver:independent": { kind: "driver", path: (locale) => workspaceEntryPath(locale, "driver") },
  "fleet-control": { kind: "fleet", path: (locale) => workspaceEntryPath(locale, "fleet") },
  "fleet-driver": { kind: "fleet", path: (locale) => `/${locale}/fleet/driver` },
  "customer:business": { kind: "business", path: (locale) => workspaceEntryPath(locale, "business") },
  "customer:personal": { kind: "personal", path: (locale) => workspaceEntryPath(locale, "personal") },
};

const ONBOARDINGS: Readonly<Record<string, string>> = {
  driver: "driver",
  fleet: "fleet",
  "customer:business": "business",
  "customer:personal": "personal",
};

/** The kind of organization that an intent leads into. */
export const intendedWorkspaceKind = ({ workspaceType }: StartupIntent): OrganizationType | undefined =>
  WORKSPACES[workspaceType ?? ""]?.kind;

/** Where the platform wants somebody who applies to drive; null to stay. */
export function driverStartupIntentPath(intent: StartupIntent, locale: string): string | null {
  switch (intent.type) {
    case "workspace":
      return WORKSPACES[intent.workspaceType ?? ""]?.path(locale) ?? null;
    // The onboarding type is mapped, not put into the path as it comes: "customer:business" leads
    // to /de/onboarding/business for the locale "de", and an unlisted type gives null.
    case "onboarding": {
      const type = ONBOARDINGS[intent.onboardingType ?? ""];
      return type ? `/${locale}/onboarding/${type}` : null;
    }
    case "pending_review":
    case "fleet_matching":
      return `/${locale}/onboarding/driver`;
    case "workspace-select":
      return buildAccountSelectPath({ locale });
    // The only workspace that is left must not open by itself.
    case "rejected":
    case "driver_suspended":
    case "driver_deactivated":
      return buildAccountSelectPath({ locale, mode: ACCOUNT_SELECT_MANUAL_MODE });
    case "home":
      return `/${locale}`;
    // Intents without a place of their own, such as "user-setup", leave the person where they are.
    default:
      return null;
  }
}
