/*
 * Connects the page's requests about the account, which arrive over IPC channels, to the services
 * that answer them. Each request passes the sender check, then the argument count, before its
 * argument is converted and handed on. Operations, sign-out and organization switches go through
 * `sessionChanges`; the reads and the start of a sign-in go straight to `auth`.
 */
import { assertDesktopAuthLocale, parseDesktopAuthOperation } from "#sdk/auth";
import { DESKTOP_IPC_CHANNELS } from "#sdk/bridge";
import { type AssertSender, type HostChannels, type RequestHandler, registerRequestHandlers } from "#shell/channels";
import type { DesktopAuthService } from "./desktop-auth-service";
import type { SessionChanges } from "./session-changes";

type AuthHost = {
  ipc: HostChannels;
  assertSender: AssertSender;
  auth: DesktopAuthService;
  sessionChanges: SessionChanges;
};

/** Lets the page sign in and out and manage the account. Returns the function that removes the handlers. */
export function registerAuthHandlers({ ipc, assertSender, auth, sessionChanges }: AuthHost): () => void {
  // Only the first argument is passed on, so a count above 1 would lose the others. The count must
  // match exactly: a stray argument to a channel that takes none is an error.
  const handler =
    (count: number, answer: (argument: unknown) => unknown): RequestHandler =>
    (event, ...args) => {
      // Has to throw to stop a request, as its return value is ignored.
      assertSender(event);
      if (args.length !== count) throw new Error("Desktop auth bridge arguments are invalid");
      return answer(args[0]);
    };

  return registerRequestHandlers(ipc, {
    [DESKTOP_IPC_CHANNELS.authExecuteOperation]: handler(1, (record) =>
      sessionChanges.executeOperation(parseDesktopAuthOperation(record)),
    ),
    [DESKTOP_IPC_CHANNELS.authGetUser]: handler(0, () => auth.getUser()),
    [DESKTOP_IPC_CHANNELS.authGetSessionIdentity]: handler(0, () => auth.getSessionIdentity()),
    [DESKTOP_IPC_CHANNELS.authRequest]: handler(1, (locale) => auth.requestAuth(assertDesktopAuthLocale(locale))),
    [DESKTOP_IPC_CHANNELS.authSignOut]: handler(0, () => sessionChanges.signOut()),
    [DESKTOP_IPC_CHANNELS.authSwitchOrganization]: handler(1, (organizationId) =>
      sessionChanges.switchOrganization(String(organizationId)),
    ),
  });
}
