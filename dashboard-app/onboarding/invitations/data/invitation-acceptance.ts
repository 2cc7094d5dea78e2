/*
 * Carries an invitation from the first check to an opened workspace. createInvitationAcceptance()
 * holds the flow and its flags, and reports each step through onChange; what it needs from outside
 * comes in as an AcceptancePlatform, which acceptancePlatform() builds on the auth client and the
 * session. start() reads the user and either stops at a step that he has to resolve or goes on to
 * accept(), which the verification form also calls directly. Failures of start() become an "error"
 * state, while accept() throws them to its caller.
 */
import { accountTypeAlias, authClient, fetchOnboardingStatus } from "#app/runtime";
import { switchActiveOrganization, workspaceEntryPath } from "#app/session";
import { InvitationError, type InvitationProblem, invitationProblem } from "../rules/invitation-problem";

export type JoinedWorkspace = { name: string | null; path: string };

export type AcceptanceState = {
  step: "checking" | "accepting" | "requires-auth" | "requires-verification" | "success" | "error";
  /**
   * Set with "error", and also with "requires-auth" when the page could not begin the sign-in.
   */
  problem: InvitationProblem | null;
  joined?: JoinedWorkspace;
};

export const FIRST_STATE: AcceptanceState = { step: "checking", problem: null };

type AcceptedOrganization = { id?: string; name?: string; type?: string };
export type Accepted = {
  member?: { organizationId?: string };
  invitation?: { organizationId?: string; organization?: AcceptedOrganization };
};

/** What the acceptance asks of the platform. */
export type AcceptancePlatform = {
  readUser(options?: { fresh: boolean }): Promise<{ email: string; emailVerified: boolean } | null>;
  /** Nothing when the invitation is not open any more. */
  accept(invitationId: string): Promise<Accepted | null>;
  openWorkspace(accepted: Accepted): Promise<JoinedWorkspace>;
};

/**
 * Blank counts as absent: "  " becomes undefined, so that a chain of ?? moves on to the next
 * source.
 */
const text = (value: string | null | undefined) => value?.trim() || undefined;

export async function acceptInvitation(invitationId: string): Promise<Accepted | null> {
  const { data, error } = await authClient.organization.acceptInvitation({ invitationId });
  if (error) throw error;
  return data as Accepted | null;
}

/** The workspaces that somebody belongs to, each as if he had just joined it. */
export async function listJoined(): Promise<(Accepted & { id: string })[]> {
  const { organizations } = await fetchOnboardingStatus();
  return organizations.map(({ id }) => ({ id, member: { organizationId: id } }));
}

export const acceptancePlatform = (locale: string, accept: AcceptancePlatform["accept"]): AcceptancePlatform => ({
  async readUser({ fresh } = { fresh: false }) {
    // The cookie cache may hold an older state of the user; a fresh read goes around it.
    const { data, error } = await authClient.getSession(fresh ? { query: { disableCookieCache: true } } : undefined);
    if (error) throw error;
    return data?.user ?? null;
  },

  accept,

  async openWorkspace({ member, invitation }) {
    const invited = invitation?.organization;
    // The membership comes first, as it names what was really joined; an entry of listJoined() has
    // nothing else.
    const organizationId = text(member?.organizationId) ?? text(invited?.id) ?? text(invitation?.organizationId);
    if (!organizationId) throw new InvitationError({ key: "missingOrganization" });
    const { organizations } = await fetchOnboardingStatus();
    const known = organizations.find(({ id }) => id === organizationId);
    const type = accountTypeAlias(text(known?.type) ?? text(invited?.type));
    // The type is passed on only if it is known. Without one the switch goes ahead unchecked by
    // type, and the path below falls back to "personal".
    await switchActiveOrganization({ organizationId, ...(type && { expectedType: type }) });
    return {
      name: text(known?.name) ?? text(invited?.name) ?? null,
      path: workspaceEntryPath(locale, type ?? "personal"),
    };
  },
});

/** Accepts one invitation: as soon as its user is signed in and known by address, and never twice. */
export function createInvitationAcceptance(
  invitationId: string,
  platform: AcceptancePlatform,
  onChange: (state: AcceptanceState) => void,
) {
  let isClosed = false;
  let isDone = false;
  let isRunning = false;
  let isWanted = false;
  let request: ReturnType<AcceptancePlatform["accept"]> | undefined;

  const show = (state: AcceptanceState) => {
    // Closing does not cancel a running request; it only keeps the results from reaching a
    // listener that is gone.
    if (!isClosed) onChange(state);
  };

  async function accept(): Promise<void> {
    if (isDone) return;
    if (!invitationId.trim()) throw new InvitationError({ key: "missingInvitation" });
    // Callers that overlap share one request. It is forgotten once settled, so that a call after a
    // failure asks again and does not get the old rejection.
    request ??= platform.accept(invitationId).finally(() => {
      request = undefined;
    });
    const accepted = await request;
    if (!accepted) throw new InvitationError({ key: "alreadyHandled" });
    const joined = await platform.openWorkspace(accepted);
    // Set only after the workspace is open: if opening fails, a later start() or accept() is still
    // allowed to try.
    isDone = true;
    show({ step: "success", problem: null, joined });
  }

  async function check(): Promise<void> {
    if (!invitationId.trim()) throw new InvitationError({ key: "missingInvitation" });
    show({ step: "accepting", problem: null });
    const user = await platform.readUser();
    if (!user) show({ step: "requires-auth", problem: null });
    else if (user.emailVerified !== true) show({ step: "requires-verification", problem: null });
    else await accept();
  }

  return {
    accept,
    /** Begins, or begins anew after somebody has signed in. What is asked meanwhile follows once. */
    async start(): Promise<void> {
      isWanted = true;
      if (isRunning) return;
      isRunning = true;
      // A start() during a round sets isWanted and returns, and the loop then runs once more,
      // however many calls came. Somebody who signs in while the old session is still being read
      // is thus not overlooked.
      while (isWanted && !isDone && !isClosed) {
        isWanted = false;
        try {
          await check();
        } catch (error) {
          console.error("[Invitation] acceptance failed", error);
          show({ step: "error", problem: invitationProblem(error) });
        }
      }
      isRunning = false;
    },
    close(): void {
      isClosed = true;
    },
  };
}

export type InvitationAcceptance = ReturnType<typeof createInvitationAcceptance>;
