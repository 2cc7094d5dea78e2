/*
 * Obtains the stream token of a single order from the order service. The id is checked, the
 * request goes out with the service credential, and the answer is read under a byte limit, parsed
 * and checked before the token is returned. Whatever goes wrong is thrown to the caller.
 */
import { isRecord } from "#sdk/bridge";
import type { DesktopAuthService } from "#shell/auth";
import type { CredentialFetch } from "#shell/credentials";
import { sendWithServiceToken } from "#shell/network";

const TOKEN_METHOD = "/orders.v1.OrderService/IssueOrderStreamToken";
const ORDER_ID = /^[A-Za-z0-9_-]{1,128}$/;
const MAX_RESPONSE_BYTES = 65_536;
const MAX_TOKEN_LENGTH = 16_384;

type Options = {
  apiBaseUrl: URL;
  assertSessionEpoch: () => void;
  auth: Pick<DesktopAuthService, "getServiceToken">;
  fetchImpl: CredentialFetch;
  orderId: string;
  signal: AbortSignal;
};

/** Asks the order service for the token with which the gateway sends one order's events. */
export async function fetchOrderStreamToken(options: Options): Promise<string> {
  const { apiBaseUrl, assertSessionEpoch, auth, fetchImpl, orderId, signal } = options;
  assertSessionEpoch();
  if (!ORDER_ID.test(orderId)) throw new Error("Order stream order id is invalid");
  const response = await sendWithServiceToken({
    auth,
    assertSession: assertSessionEpoch,
    signal,
    send: (credentials) =>
      fetchImpl(new URL(TOKEN_METHOD, apiBaseUrl), {
        method: "POST",
        headers: { ...credentials, "connect-protocol-version": "1", "content-type": "application/json" },
        body: JSON.stringify({ orderId }),
        redirect: "error",
        signal,
      }),
  });
  if (!response.ok) {
    // Lets go of a body nobody will read; a failure to cancel must not hide the error below.
    await response.body?.cancel().catch(() => {});
    throw new Error("Order stream authorization request was rejected");
  }
  const answer = await readOrderStreamTokenResponse(response);
  const token = isRecord(answer) ? answer.token : undefined;
  // `\S+` refuses an empty token as well as one with a space or line break in it.
  if (typeof token !== "string" || token.length > MAX_TOKEN_LENGTH || !/^\S+$/.test(token)) {
    throw new Error("Order stream authorization response is invalid");
  }
  return token;
}

async function readOrderStreamTokenResponse({ body, headers }: Response): Promise<unknown> {
  const tooLarge = new Error("Order stream token response is too large");
  // A missing header gives `Number(null)`, which is 0, and passes; the count in the loop then
  // enforces the limit.
  if (Number(headers.get("content-length")) > MAX_RESPONSE_BYTES) {
    await body?.cancel().catch(() => {});
    throw tooLarge;
  }
  // `fatal` makes malformed UTF-8 throw, and one decoder for the whole body joins characters split
  // between chunks.
  const decoder = new TextDecoder("utf-8", { fatal: true });
  let size = 0;
  let text = "";
  // Leaving the loop cancels the rest of the body.
  for await (const chunk of body ?? []) {
    size += chunk.byteLength;
    if (size > MAX_RESPONSE_BYTES) throw tooLarge;
    text += decoder.decode(chunk, { stream: true });
  }
  try {
    // The last `decode()` flushes, so a body cut off within a character fails here too.
    return JSON.parse(text + decoder.decode());
  } catch {
    throw new Error("Order stream token response is invalid");
  }
}
