import { fetchOnboardingStatus, getDashboardPlatform, invalidateDashboardAuthSession } from "#app/runtime";
import { keepPageDuring } from "#app/session";

/** Whether a workspace is there though creating it seems to have failed: then only the answer was lost. */
export async function isOrganizationCreated({ slug }: { slug: string }): Promise<boolean> {
  const status = await fetchOnboardingStatus().catch(() => undefined);
  const isCreated = status?.organizations.some((organization) => organization.slug === slug) ?? false;
  if (isCreated) await followNewOrganization();
  return isCreated;
}

/** The session has moved into a new workspace, but nobody has said so. */
export async function followNewOrganization(): Promise<void> {
  await keepPageDuring(async () => getDashboardPlatform().auth.followOrganization?.());
  invalidateDashboardAuthSession();
}
