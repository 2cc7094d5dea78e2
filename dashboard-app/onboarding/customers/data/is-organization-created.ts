import { fetchOnboardingStatus, invalidateDashboardAuthSession } from "#app/runtime";

/** Whether a workspace is there though creating it seems to have failed: then only the answer was lost. */
export async function isOrganizationCreated({ slug }: { slug: string }): Promise<boolean> {
  const status = await fetchOnboardingStatus().catch(() => undefined);
  const isCreated = status?.organizations.some((organization) => organization.slug === slug) ?? false;
  // The session has moved into it, but nobody has said so.
  if (isCreated) invalidateDashboardAuthSession();
  return isCreated;
}
