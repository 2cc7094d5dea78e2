import type { DesktopAuthOperation, DesktopAuthResult } from "#sdk/auth";
import type { DesktopAuthUser, SessionIdentity } from "#sdk/bridge";
import type { Locale } from "#sdk/locale";

/** The auth service says that nobody is signed in any more. */
export class DesktopSessionAbsentError extends Error {
  override readonly name = "DesktopSessionAbsentError";
  constructor() {
    super("The desktop session has ended");
  }
}

/** The auth service did not answer, or is in trouble: nobody knows who is signed in. */
export class DesktopSessionUnknownError extends Error {}

/** Is told how far a request got that changes the session, so that a lost answer can be judged. */
export type DispatchObserver = {
  /** The request is about to leave the host. */
  onDispatched(): void;
  /** The service's answer proves that nothing was changed. */
  onNotCommitted(): void;
};

/** The signed-in session, held on behalf of the pages: they see neither cookie nor token. */
export type DesktopAuthService = {
  /** Opens the hosted sign-in in the system browser. */
  requestAuth(locale: Locale): Promise<void>;
  /** Whether the link belongs to the sign-in that waits in the browser. Any web page can open such a link. */
  isExpectedCallback(link: string): boolean;
  /** Completes a sign-in with the link that came back. False when the link is no such link. */
  authenticateCallback(link: string, observer?: DispatchObserver): Promise<boolean>;
  /** Whether a session is held at all; the service may have ended it. */
  hasSession(): boolean;
  /** Asks the platform who is signed in, and where, while the window still opens. The page's first questions find the answers there. */
  readAhead(): void;
  /** Null when nobody is signed in. */
  getSessionIdentity(): Promise<SessionIdentity | null>;
  getUser(): Promise<DesktopAuthUser | null>;
  getSessionCookie(force?: boolean, signal?: AbortSignal): Promise<string>;
  /**
   * The bearer token of the platform's API; `force` asks for a new one after a refusal. Fails with
   * `DesktopSessionAbsentError` when the session is gone.
   */
  getServiceToken(force?: boolean, signal?: AbortSignal): Promise<string>;
  invalidateServiceToken(): void;
  executeOperation(operation: DesktopAuthOperation, observer?: DispatchObserver): Promise<DesktopAuthResult>;
  /** Ends the session on this machine in any case, and at the auth service when it can be reached. */
  signOut(observer?: DispatchObserver): Promise<void>;
  switchOrganization(organizationId: string, observer?: DispatchObserver): Promise<void>;
};
