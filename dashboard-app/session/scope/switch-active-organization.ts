import { getDashboardPlatform, isUnanswered, readAuthOrganization, readAuthSession } from "#app/runtime";
import type { OrganizationType } from "#auth-config";
import { awaitSessionScopeSettled, switchForScreen } from "./session-scope";

type OrganizationSwitch = { organizationId: string; expectedType?: OrganizationType };

/** Makes another organization the active one. Resolves when session, account type and credentials agree on it. */
export async function switchActiveOrganization({ organizationId, expectedType }: OrganizationSwitch): Promise<void> {
  const { auth, surface } = getDashboardPlatform();
  await awaitSessionScopeSettled();
  // Without a line nothing is begun: the page stays as it is, and nobody has to find out what came of it.
  const { error } = await readAuthSession();
  if (error && isUnanswered(error)) throw new Error("The workspace cannot be switched now", { cause: error });
  await switchForScreen(async () => {
    const failure = await auth.switchOrganization(organizationId).then(
      () => undefined,
      (error: unknown) => error,
    );

    // It also tells whether only the answer was lost.
    const session = await readAuthSession();
    if (session.data?.session.activeOrganizationId !== organizationId) {
      throw failure ?? new Error("Active workspace did not update. Please try again.");
    }
    if (expectedType) {
      const organization = await readAuthOrganization();
      if (organization.data?.type !== expectedType) {
        throw new Error("Selected workspace does not match this account type.");
      }
    }
    if (surface === "desktop" && (await auth.getSessionIdentity())?.organizationId !== organizationId) {
      throw new Error("Unable to reconcile desktop workspace credentials. Please try again.");
    }
  });
}
