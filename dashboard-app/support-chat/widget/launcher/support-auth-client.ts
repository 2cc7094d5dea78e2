/*
 * Adapts the page's own auth client and session to what the support chat expects. One function
 * wraps the client in an adapter whose two token calls are posts with an empty body, and the other
 * reduces a session answer to a pending flag, a user and the active organization.
 */
import type { SupportAuthAdapter, SupportSessionState } from "../session";
import { activeOrganizationIdOf } from "../session";

type AuthClient = {
  getSession(): Promise<unknown>;
  $fetch(path: string, options: { method: "POST"; body: object }): Promise<unknown>;
  signIn?: { anonymous?: () => Promise<{ data?: { user?: unknown } | null }> };
};

/** The page's own sign-in as the chat with support needs it. */
export function createSupportAuthClient(
  client: AuthClient,
  { anonymousGuests = false }: { anonymousGuests?: boolean } = {},
): SupportAuthAdapter {
  const post = (path: string) => client.$fetch(path, { method: "POST", body: {} });
  return {
    getSession: () => client.getSession(),
    getSupportScopedToken: () => post("/support/token"),
    getSupportDataToken: () => post("/support/data-token"),
    ...(anonymousGuests && {
      // Without anonymousGuests the method is absent, as spreading false adds nothing. Each step
      // may be missing, and only an answer that carries a user counts as signed in.
      signInAnonymously: async () => Boolean((await client.signIn?.anonymous?.())?.data?.user),
    }),
  };
}

type SessionAnswer = {
  isPending: boolean;
  data:
    | { user?: { id: string; name: string; email: string; isAnonymous?: boolean | null } | null; session?: unknown }
    | null
    | undefined;
};

export function toSupportSessionState({ isPending, data }: SessionAnswer): SupportSessionState {
  // A session still loading and a visitor who is signed out both give no user, so callers must
  // read isPending along with it.
  const user = data?.user;
  return {
    isPending,
    user: user
      ? { id: user.id, name: user.name, email: user.email, isAnonymous: user.isAnonymous ?? false }
      : undefined,
    activeOrganizationId: activeOrganizationIdOf(data),
  };
}
