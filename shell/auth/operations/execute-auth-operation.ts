/*
 * Carries out one authentication operation for a page and turns refusals, service errors and
 * failed sends into results. Mail addresses are first moved to this host's sign-in origin and then
 * checked, since the checks compare against that origin. What passes is laid out as a request by
 * the operation's definition and sent, and the answer is reduced to readable fields before its
 * size is measured.
 */
import { PUBLIC_ORIGINS } from "#sdk/addresses";
import {
  authOperationDefinition,
  type DesktopAuthOperation,
  type DesktopAuthResult,
  PROXY_REFUSED_CODE,
} from "#sdk/auth";
import { isProxyRefused } from "#shell/credentials";
import type { AuthAnswer, AuthClient, AuthRequest } from "../client/auth-client";
import { isAllowedAccountDeletionCallback, isAllowedPasswordResetRedirect } from "./allowed-redirects";
import { sanitizeAuthResponseValue, sanitizeAuthSession } from "./response-values";

/**
 * Counts the UTF-8 bytes of the reduced answer as JSON, 4,194,304 at most, not what came over the
 * network.
 */
const MAX_RESPONSE_BYTES = 4 * 1_048_576;

/** Fields that belong to a request without being the page's to choose. */
const fixedFields: Record<string, Pick<AuthRequest, "query" | "body">> = {
  "session.get": { query: { disableCookieCache: "true" } },
  "phone.verify": { body: { updatePhoneNumber: true } },
};

const failure = (code: string, message: string, status: number, statusText: string): DesktopAuthResult => ({
  ok: false,
  error: { code, message, status, statusText },
});

type Options = {
  /**
   * A bare origin without a trailing slash: it is compared with URL.origin and joined to a path
   * that brings its own slash.
   */
  signInOrigin: string;
  send: AuthClient;
  signal: AbortSignal;
  /**
   * Called just before sending, so not for a refused address. It does not prove that the request
   * arrived: a failed send comes after it too.
   */
  onDispatched: () => void;
};

/** Does at the auth service what a page asked for. Whatever the service answers is a result, also no answer at all. */
export async function executeDesktopAuthOperation(
  asked: DesktopAuthOperation,
  { signInOrigin, send, signal, onDispatched }: Options,
): Promise<DesktopAuthResult> {
  const operation = withOwnSignIn(asked, signInOrigin);
  const name = operation.operation;
  if (name === "user.delete" && !isAllowedAccountDeletionCallback(operation.callbackURL, signInOrigin)) {
    const message = "The account deletion callback is not allowed.";
    return failure("ACCOUNT_DELETION_CALLBACK_NOT_ALLOWED", message, 400, "Bad Request");
  }
  if (name === "password.requestReset" && !isAllowedPasswordResetRedirect(operation.redirectTo, signInOrigin)) {
    const message = "The password reset redirect is not allowed.";
    return failure("PASSWORD_RESET_REDIRECT_NOT_ALLOWED", message, 400, "Bad Request");
  }
  let answer: AuthAnswer;
  try {
    // Building the request happens inside the try as well, so an error there also ends as a 503
    // result.
    onDispatched();
    answer = await send({ ...toAuthServiceRequest(operation), signal });
  } catch (error) {
    const message = "The authentication service is unavailable.";
    // Somebody can do something about the first; the sign-in page says so.
    const code = isProxyRefused(error) ? PROXY_REFUSED_CODE : "AUTH_SERVICE_UNAVAILABLE";
    return failure(code, message, 503, "Service Unavailable");
  }
  if (answer.error) {
    const { code = "AUTH_REQUEST_FAILED", message, status, statusText } = answer.error;
    return failure(code, message ?? "The authentication request failed.", status, statusText);
  }
  // A session answer becomes null unless both session and user are records. Both functions turn
  // undefined into null, so JSON.stringify below has a value to write.
  const data = name === "session.get" ? sanitizeAuthSession(answer.data) : sanitizeAuthResponseValue(answer.data);
  if (Buffer.byteLength(JSON.stringify(data)) > MAX_RESPONSE_BYTES) {
    const message = "The authentication response exceeds the desktop limit.";
    return failure("AUTH_RESPONSE_TOO_LARGE", message, 502, "Bad Gateway");
  }
  return { ok: true, data };
}

/** Pages name the platform's public address for what a mail leads to. Only the host knows where its sign-in really is. */
function withOwnSignIn(operation: DesktopAuthOperation, signInOrigin: string): DesktopAuthOperation {
  const field = operation.operation === "user.delete" ? "callbackURL" : "redirectTo";
  const address = operation[field];
  // The slash in the prefix keeps out longer host names that merely begin with the public origin.
  // Operations without such an address return here unchanged.
  if (typeof address !== "string" || !address.startsWith(`${PUBLIC_ORIGINS.auth}/`)) return operation;
  return { ...operation, [field]: signInOrigin + address.slice(PUBLIC_ORIGINS.auth.length) };
}

export function toAuthServiceRequest(operation: DesktopAuthOperation): AuthRequest {
  const { method, path, fields } = authOperationDefinition(operation.operation);
  // Spreading copies the fixed fields, so the loop can add to them without changing the shared
  // constant for later calls.
  const query: Record<string, string> = { ...fixedFields[operation.operation]?.query };
  const body: Record<string, unknown> = { ...fixedFields[operation.operation]?.body };
  const headers: Record<string, string> = operation.locale ? { "accept-language": operation.locale } : {};
  // The definition decides what is sent: a property of the operation that it does not list is left
  // behind.
  for (const [field, { in: place }] of Object.entries(fields)) {
    const value = operation[field];
    // Only undefined counts as absent. A null goes on, as the text "null" in a query or header and
    // as null in the body.
    if (value === undefined) continue;
    if (place === "query") query[field] = String(value);
    else if (place) headers[place.header] = String(value);
    else body[field] = value;
  }
  // Without POST there is no body key at all, and anything collected for it is dropped.
  return { method, path, query, headers, ...(method === "POST" && { body }) };
}
