import { setTimeout } from "node:timers/promises";
import type { DesktopAuthOperation, DesktopAuthResult } from "#sdk/auth";
import type { SessionChangedEvent, SessionIdentity, SessionTransitionReason } from "#sdk/bridge";
import type { SessionEpoch } from "#shell/session";
import { type DesktopAuthService, DesktopSessionUnknownError, type DispatchObserver } from "./desktop-auth-service";
import {
  canChangeSession,
  hasChangedSession,
  isSameIdentity,
  transitionReason,
} from "./operations/session-changing-operations";
import { parseAuthCallbackLink } from "./sign-in/callback-link";

const IDENTITY_WAIT_MS = 5_000;
const IDENTITY_PAUSE_MS = 500;

/** Everything by which the session can change. While one of these runs, nothing of a page reaches the platform. */
export type SessionChanges = {
  /** Completes a sign-in with the browser's link. False when the link is no such link. */
  completeSignIn(link: string): Promise<boolean>;
  executeOperation(operation: DesktopAuthOperation): Promise<DesktopAuthResult>;
  signOut(): Promise<void>;
  switchOrganization(organizationId: string): Promise<void>;
  /** For requests that found the session gone at the service: signs out here as well. */
  endLostSession(): Promise<void>;
};

type Options = {
  auth: DesktopAuthService;
  sessionEpoch: SessionEpoch;
  /** Moves or clears what is stored for the session. */
  onSessionTransition: (
    before: SessionIdentity | null,
    after: SessionIdentity | null,
    reason: SessionTransitionReason,
  ) => void;
  /** Tells the page. */
  onSessionChanged: (event: SessionChangedEvent) => void;
};

type Change = {
  observer: DispatchObserver;
  /** The request has left, and nothing proves that it failed. */
  isUncertain(): boolean;
  commit(before: SessionIdentity | null, after: SessionIdentity | null, reason: SessionTransitionReason): void;
};

export function createSessionChanges({
  auth,
  sessionEpoch,
  onSessionTransition,
  onSessionChanged,
}: Options): SessionChanges {
  let open = 0;
  /** What the pages know. */
  let signedIn = auth.hasSession();
  const unsent: SessionChangedEvent[] = [];
  const waiting: (() => void)[] = [];

  async function change<Result>(work: (change: Change) => Promise<Result>): Promise<Result> {
    const token = sessionEpoch.beginTransition();
    open += 1;
    let dispatched = false;
    let refused = false;
    let committed = false;
    try {
      return await work({
        observer: {
          onDispatched: () => {
            dispatched = true;
          },
          onNotCommitted: () => {
            refused = true;
          },
        },
        isUncertain: () => dispatched && !refused && !committed,
        commit(before, after, reason) {
          committed = true;
          signedIn = reason !== "signed-out";
          auth.invalidateServiceToken();
          unsent.push({ epoch: sessionEpoch.commitTransition(token), reason });
          onSessionTransition(before, after, reason);
        },
      });
    } finally {
      sessionEpoch.releaseTransition(token);
      open -= 1;
      // A page that hears of a change starts over at once, which it can only once no change is open any more.
      if (open === 0) {
        for (const event of unsent.splice(0)) onSessionChanged(event);
        for (const goOn of waiting.splice(0)) goOn();
      } else {
        // Nor does the caller go on before: his next requests would be refused, or answered for the old session.
        await new Promise<void>((goOn) => waiting.push(goOn));
      }
    }
  }

  /**
   * Somebody without an active organization has no identity, and must still be able to choose one. A service that is in
   * trouble says nothing about that: it is asked again for a while, since whatever is stored goes with the identity.
   */
  async function readIdentity(): Promise<SessionIdentity | null> {
    const limit = AbortSignal.timeout(IDENTITY_WAIT_MS);
    for (;;) {
      try {
        return await auth.getSessionIdentity();
      } catch (error) {
        if (limit.aborted || !(error instanceof DesktopSessionUnknownError)) return null;
        await setTimeout(IDENTITY_PAUSE_MS);
      }
    }
  }

  /** The answer was lost. Whether the request took effect shows in who is signed in now. */
  async function reconcile(
    { isUncertain, commit }: Change,
    before: SessionIdentity | null,
    reason: SessionTransitionReason,
    { onlyIfChanged }: { onlyIfChanged: boolean },
  ): Promise<void> {
    if (!isUncertain()) return;
    auth.invalidateServiceToken();
    const after = await readIdentity();
    if (onlyIfChanged && isSameIdentity(before, after)) return;
    try {
      commit(before, after, reason);
    } catch {
      // The caller hears of the failure that came first.
    }
  }

  const signOut = () =>
    change(async ({ observer, commit }) => {
      try {
        await auth.signOut(observer);
      } finally {
        commit(null, null, "signed-out");
      }
    });

  return {
    signOut,

    async completeSignIn(link) {
      if (!parseAuthCallbackLink(link)) return false;
      // A change cuts off all that runs, so a link from elsewhere must not begin one.
      if (!auth.isExpectedCallback(link)) {
        throw new Error("Matching pending desktop authentication is unavailable or expired");
      }
      return change(async (current) => {
        const before = await readIdentity();
        try {
          await auth.authenticateCallback(link, current.observer);
        } catch (error) {
          await reconcile(current, before, "authenticated", { onlyIfChanged: false });
          throw error;
        }
        current.commit(before, await readIdentity(), "authenticated");
        return true;
      });
    },

    async executeOperation(operation) {
      const name = operation.operation;
      if (!canChangeSession(name)) return auth.executeOperation(operation);
      const reason = transitionReason(name);
      const onlyIfChanged = name !== "password.change";
      return change(async (current) => {
        const before = await readIdentity();
        let result: DesktopAuthResult;
        try {
          result = await auth.executeOperation(operation, current.observer);
        } catch (error) {
          await reconcile(current, before, reason, { onlyIfChanged });
          throw error;
        }
        if (!result.ok) {
          await reconcile(current, before, reason, { onlyIfChanged });
          return result;
        }
        const after = await readIdentity();
        if (hasChangedSession(name, before, after)) current.commit(before, after, reason);
        return result;
      });
    },

    switchOrganization: (organizationId) =>
      change(async (current) => {
        const before = await readIdentity();
        try {
          await auth.switchOrganization(organizationId, current.observer);
        } catch (error) {
          await reconcile(current, before, "organization-switched", { onlyIfChanged: true });
          throw error;
        }
        const after = await readIdentity();
        if (!isSameIdentity(before, after)) current.commit(before, after, "organization-switched");
      }),

    async endLostSession() {
      if (open > 0 || !signedIn) return;
      const epoch = sessionEpoch.current();
      const identity = await auth.getSessionIdentity();
      // Another request may have reported the loss first, or somebody has signed in again.
      if (identity || open > 0 || sessionEpoch.current() !== epoch) return;
      await signOut();
    },
  };
}
