import type { Net, Session } from "electron";
import type { CredentialNetwork } from "./credential-fetch";
import { createCredentialNetwork } from "./credential-network";
import { toCredentialSession } from "./session-request";

const CONTROL_SESSIONS = 4;
/** As many as the requests that pages may have open at once: a long answer keeps its session. */
const RENDERER_SESSIONS = 16;
const TRANSFER_SESSIONS = 4;

type Options = {
  apiBaseUrl: URL;
  net: Pick<Net, "request">;
  session: { fromPartition(partition: string, options: { cache: boolean }): Session };
};

/** Creates the sessions that carry credentials. They live in memory and cache nothing. */
export function openCredentialNetwork({ apiBaseUrl, net, session }: Options): CredentialNetwork {
  const open = (partition: string) => session.fromPartition(partition, { cache: false });
  const openPool = (name: string, size: number) =>
    Array.from({ length: size }, (_, index) => open(`trovela-${name}-${index}`));
  const control = openPool("credential-control", CONTROL_SESSIONS);
  for (const controlSession of control) allowOnly(apiBaseUrl.origin, controlSession);
  const toSessions = (sessions: Session[]) => sessions.map((entry) => toCredentialSession(entry, net));
  return createCredentialNetwork({
    controlRequestSessions: toSessions(control),
    rendererRequestSessions: toSessions(openPool("credential-renderer", RENDERER_SESSIONS)),
    transferRequestSessions: toSessions(openPool("file-transfer", TRANSFER_SESSIONS)),
    resolverSession: toCredentialSession(open("trovela-credential-proxy-resolver"), net),
  });
}

/** The cookie of the session never leaves for another server, whatever an answer may name. */
function allowOnly(origin: string, { webRequest }: Session): void {
  webRequest.onBeforeRequest(({ url }, decide) => decide({ cancel: new URL(url).origin !== origin }));
}
