import { Code, ConnectError, type Interceptor } from "@connectrpc/connect";
import type { ServiceTokenSource } from "#sdk/oauth";
import { DashboardAuthRecoveryError, readAuthFailureReason } from "../auth/auth-recovery-error";
import { readAuthSession } from "../auth/auth-state";
import { getServiceTokenSource } from "../auth/service-tokens";
import { requireRequestOrganization, setBearer } from "./request-identity";

let rejectedToken: string | undefined;

/** Sends a call with the session's token, and once more with a new one when the service no longer takes the first. */
export async function withServiceTokenRetry<Answer>(
  tokens: ServiceTokenSource,
  organizationId: string | null,
  send: (token: string) => Promise<Answer>,
  signal?: AbortSignal,
): Promise<Answer> {
  const held = tokens.peek();
  const token = await obtainToken(tokens, organizationId, signal);
  try {
    return await send(token);
  } catch (rejection) {
    if (!isAuthenticationRejection(rejection)) throw rejection;
    if (token !== held) throw new DashboardAuthRecoveryError("service-rejected-fresh-token", rejection);
    // Many calls may fail with the same token; the first of them asks for the next one.
    if (rejectedToken !== token) {
      rejectedToken = token;
      tokens.invalidate();
    }
  }
  const replacement = await obtainToken(tokens, organizationId, signal);
  try {
    return await send(replacement);
  } catch (rejection) {
    if (!isAuthenticationRejection(rejection)) throw rejection;
    tokens.invalidate();
    throw new DashboardAuthRecoveryError("service-rejected-fresh-token", rejection);
  }
}

const isAuthenticationRejection = (error: unknown) =>
  error instanceof ConnectError && error.code === Code.Unauthenticated;

async function obtainToken(
  tokens: ServiceTokenSource,
  organizationId: string | null,
  signal?: AbortSignal,
): Promise<string> {
  const result = await tokens.getResult(organizationId ?? undefined);
  signal?.throwIfAborted();
  if (result.ok) return result.token;
  throw new DashboardAuthRecoveryError("token-unavailable", result.cause ?? result.reason);
}

/** Who acts, for calls of a signed-in workspace in a browser. */
export async function requireDashboardAuthContext(): Promise<{ organizationId: string; token: string }> {
  const { data, error } = await readAuthSession().catch((cause) => ({ data: null, error: cause }));
  if (error) throw new DashboardAuthRecoveryError("auth-check-unavailable", error);
  if (!data) throw new DashboardAuthRecoveryError("session-absent");
  const organizationId = data.session.activeOrganizationId;
  if (!organizationId) throw new DashboardAuthRecoveryError("missing-active-organization");
  return { organizationId, token: await obtainToken(getServiceTokenSource(), organizationId) };
}

export const serviceTokenInterceptor: Interceptor = (next) => async (request) => {
  const send = (token: string) => {
    setBearer(request.header, token);
    return next(request);
  };
  try {
    const organizationId = requireRequestOrganization(request);
    return await withServiceTokenRetry(getServiceTokenSource(), organizationId, send, request.signal);
  } catch (error) {
    // Worth knowing why there is none: the session may be gone, or have no organization.
    if (readAuthFailureReason(error) === "token-unavailable") await requireDashboardAuthContext();
    throw error;
  }
};
