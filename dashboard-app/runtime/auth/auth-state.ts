/*
 * Holds what the page knows of the session, the active organization and the list of organizations,
 * in readings shared by every screen. Requests go through `askAuth`, which makes a refusal a value
 * instead of an exception. The hooks subscribe to the readings, and an invalidation marks them as
 * out of date, all or one by name. `refreshDashboardWorkspaceAuth` waits for new answers instead,
 * and throws if one of them is an error.
 */
import { DESKTOP_SENTINELS } from "#sdk/addresses";
import { registerSessionCache } from "../session-state/session-clean-up";
import { fetchAuth } from "./auth-fetch";
import { type AuthAnswer, createAuthReading } from "./auth-reading";

type Text = string | null | undefined;

export type AuthSession = {
  session: { id: string; activeOrganizationId?: Text };
  user: {
    id: string;
    email: string;
    emailVerified: boolean;
    name: string;
    image?: Text;
    phoneNumber?: Text;
    phoneNumberVerified?: boolean | null;
    firstName?: Text;
    lastName?: Text;
    locale?: Text;
  };
};
export type AuthMember = {
  id: string;
  organizationId: string;
  userId: string;
  role: string;
  user?: { name: string; email: string; image?: Text };
};
export type AuthOrganization = {
  id: string;
  name: string;
  slug: string;
  type: string;
  logo?: Text;
  metadata?: unknown;
  members?: AuthMember[];
};

type ReadOptions = { query?: Record<string, string>; signal?: AbortSignal | undefined };

function readAuth<Data>(path: string, { query, signal }: ReadOptions = {}): Promise<AuthAnswer<Data>> {
  // The query is encoded here: an id of `a b` ends the path in `?organizationId=a+b`.
  return askAuth(query ? `${path}?${new URLSearchParams(query)}` : path, signal && { signal });
}

async function askAuth<Data>(path: string, init?: RequestInit): Promise<AuthAnswer<Data>> {
  const response = await fetchAuth(DESKTOP_SENTINELS.auth + path, init);
  // An empty body or one that is not JSON becomes null, so a successful answer without a body
  // gives `data: null`.
  const body = await response.json().catch(() => null);
  if (response.ok) return { data: body, error: null };
  // The status comes after the spread, so a field of the same name in the body cannot replace it.
  // Spreading null adds nothing.
  return { data: null, error: { ...body, status: response.status, statusText: response.statusText } };
}

/**
 * A refused sign-out does not throw: the caller has to look at `error`.
 */
export const endAuthSession = (signal: AbortSignal) => askAuth("/sign-out", { method: "POST", signal });

/**
 * This changes no reading by itself; the old organization stays in them until they are read again.
 */
export const setActiveOrganization = (organizationId: string) =>
  askAuth("/organization/set-active", {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ organizationId }),
  });

/** Who is signed in, and which organization is active, as the service itself says. */
export const readAuthSession = () =>
  readAuth<AuthSession | null>("/get-session", { query: { disableCookieCache: "true" } });

/** An organization of the user; without an id, the active one. */
export const readAuthOrganization = ({
  organizationId,
  signal,
}: {
  organizationId?: string;
  signal?: AbortSignal;
} = {}) =>
  readAuth<AuthOrganization | null>("/organization/get-full-organization", {
    ...(organizationId && { query: { organizationId } }),
    signal,
  });

/** What the user is in the active organization. */
export const readActiveMember = (signal?: AbortSignal) =>
  readAuth<AuthMember | null>("/organization/get-active-member", { signal });

/**
 * A reading calls its function without arguments, so `readAuthOrganization` falls back to `{}` and
 * asks for the active organization.
 */
const readings = {
  session: createAuthReading(readAuthSession),
  activeOrganization: createAuthReading(readAuthOrganization),
  listOrganizations: createAuthReading(() => readAuth<AuthOrganization[]>("/organization/list")),
};

export const useSession = readings.session.use;
export const useActiveOrganization = readings.activeOrganization.use;
export const useListOrganizations = readings.listOrganizations.use;

type ReadingName = keyof typeof readings;

/** Something has changed: asks anew for all, or for one. */
export function invalidateDashboardAuthSession(only?: ReadingName): void {
  for (const name of Object.keys(readings) as ReadingName[]) if (!only || name === only) readings[name].invalidate();
}
registerSessionCache(() => invalidateDashboardAuthSession());

/**
 * Null also while a new read is under way, since `refetch` clears the error before it asks.
 */
export const getDashboardAuthRecoveryError = (name: ReadingName): unknown => readings[name].get().error;

export const readDashboardActiveOrganization = (): AuthOrganization | null => readings.activeOrganization.get().data;

/** Reads the session and its organization afresh, for whoever must not go on with older ones. */
export async function refreshDashboardWorkspaceAuth({
  session,
  activeOrganization,
}: Pick<typeof readings, "session" | "activeOrganization"> = readings): Promise<void> {
  // `refetch` does not reject when the read fails, so the error has to be taken from the reading
  // afterwards. The session goes first: if it cannot be read, the organization is not asked for at
  // all.
  await session.refetch();
  const sessionError = session.get().error;
  if (sessionError) throw new Error("Unable to refresh the workspace session", { cause: sessionError });
  await activeOrganization.refetch();
  const organizationError = activeOrganization.get().error;
  if (organizationError) throw new Error("Unable to refresh the active workspace", { cause: organizationError });
}
