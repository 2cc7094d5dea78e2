/*
 * Checks withServiceTokenRetry against a token source in memory and a service that accepts exactly
 * one token. It covers the shared renewal, the point where retrying ends, and failures that have
 * nothing to do with the token.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it, vi } from "vitest";
import type { ServiceTokenSource } from "#sdk/oauth";
import { withServiceTokenRetry } from "./service-token-interceptor";

/** Holds one token, and gets the next one when that is dropped. */
function createTokens(held?: string) {
  let issued = 0;
  let current = held;
  const invalidate = vi.fn(() => {
    current = undefined;
  });
  const source: ServiceTokenSource = {
    peek: () => current,
    async getResult() {
      // Issues a token only when none is held, so calls that come after one invalidation share
      // "fresh-1".
      current ??= `fresh-${++issued}`;
      return { ok: true, token: current };
    },
    invalidate,
  };
  return { source, invalidate };
}

const send = (accepted: string) => async (token: string) => {
  if (token !== accepted) throw new ConnectError("no", Code.Unauthenticated);
  return token;
};

it("gets one new token for all calls that the service refused with the old one", async () => {
  const { source, invalidate } = createTokens("old");
  // All three calls start with "old" and are refused; the first refusal drops it, and the others
  // find it already marked as rejected.
  const calls = [1, 2, 3].map(() => withServiceTokenRetry(source, null, send("fresh-1")));
  expect(await Promise.all(calls)).toEqual(["fresh-1", "fresh-1", "fresh-1"]);
  expect(invalidate).toHaveBeenCalledTimes(1);
});

// With nothing held, "fresh-1" is new to the call and its first refusal is final. "older" was
// held, so it is replaced once before giving up. It differs from "old" above because the module
// remembers the last rejected token between tests.
it.each([
  ["a token that was just issued", undefined],
  ["two tokens in a row", "older"],
])("gives up after %s", async (_, held) => {
  const { source } = createTokens(held);
  await expect(withServiceTokenRetry(source, null, send("none"))).rejects.toMatchObject({
    authFailureReason: "service-rejected-fresh-token",
  });
});

it("passes every other failure on", async () => {
  const refuse = vi.fn(() => Promise.reject(new ConnectError("no", Code.PermissionDenied)));
  await expect(withServiceTokenRetry(createTokens("old").source, null, refuse)).rejects.toThrow("no");
  // One call means that no second token was tried.
  expect(refuse).toHaveBeenCalledTimes(1);
});
