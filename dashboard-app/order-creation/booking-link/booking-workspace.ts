import { authClient } from "#app/runtime";

/** Who is signed in, and which kind of workspace is open. */
export type BookingWorkspace = { userId: string; organizationId?: string; organizationType?: string };

/** Reads it afresh, so that a booking never reaches a workspace that was left a moment ago. */
export async function fetchBookingWorkspace(signal?: AbortSignal): Promise<BookingWorkspace> {
  const fetchOptions = signal ? { signal } : {};
  const session = await authClient.getSession({ query: { disableCookieCache: true }, fetchOptions });
  if (session.error || !session.data) throw new Error("Session unavailable");
  const userId = session.data.user.id;
  const organizationId = session.data.session.activeOrganizationId;
  if (!organizationId) return { userId };
  const organizations = await authClient.organization.list({ fetchOptions });
  if (organizations.error || !organizations.data) throw new Error("Workspaces unavailable");
  const active: { type?: unknown } | undefined = organizations.data.find(({ id }) => id === organizationId);
  return { userId, organizationId, ...(typeof active?.type === "string" && { organizationType: active.type }) };
}
