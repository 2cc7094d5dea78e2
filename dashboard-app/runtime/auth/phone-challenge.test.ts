/*
 * Checks when a refused phone code request is sent a second time with a proof, and which messages
 * count as a proof. Fake senders always answer 403, so the number of requests shows whether the
 * handler tried again.
 */
import { expect, it, vi } from "vitest";
import { phoneOtpChallengeHandler, readPhoneChallengeToken } from "./phone-challenge";

const base = "https://auth.trovela.example/auth/api";
const required = { code: "OTP_BOT_CHALLENGE_REQUIRED" };

// Only the first row meets all conditions: POST, a listed path (its trailing slash is ignored) and
// the right code. The repeat is refused as well and goes back to the caller, so the count stops at
// 2.
it.each([
  { name: "a refused code", method: "POST", path: "/phone-number/send-otp/", body: required, sent: 2 },
  { name: "a refused reading", method: "GET", path: "/phone-number/send-otp", body: required, sent: 1 },
  { name: "another path", method: "POST", path: "/phone-number/verify", body: required, sent: 1 },
  { name: "another refusal", method: "POST", path: "/phone-number/send-otp", body: { code: "X" }, sent: 1 },
])("sends $name $sent times", async ({ method, path, body, sent }) => {
  const requests: Request[] = [];
  const handler = phoneOtpChallengeHandler(
    async (request) => {
      requests.push(request);
      return Response.json(body, { status: 403 });
    },
    async (origin) => `proof for ${origin}`,
  );
  const response = await handler(base + path, method === "POST" ? { method, body: '{"a":1}' } : { method });
  expect(response.status).toBe(403);
  expect(requests).toHaveLength(sent);
  if (sent === 2) {
    expect(requests[1]?.headers.get("X-Phone-OTP-Challenge")).toBe("proof for https://auth.trovela.example");
    expect(await requests[1]?.text()).toBe('{"a":1}');
  }
});

// A runner that rejects counts as no proof. The body of the refusal must still be readable, though
// the handler has already looked into it.
it("keeps the refusal when the user gives no proof", async () => {
  const fetch = vi.fn(async () => Response.json(required, { status: 403 }));
  const handler = phoneOtpChallengeHandler(fetch, () => Promise.reject(new Error("closed")));
  expect(await (await handler(`${base}/sign-in/phone-number`, { method: "POST" })).json()).toEqual(required);
  expect(fetch).toHaveBeenCalledTimes(1);
});

// 2048 characters still pass, 2049 don't, and an answer to check 2 is no answer to check 1.
it("takes a proof of the right check and size only", () => {
  const message = { type: "trovela-phone-challenge", id: "1", token: "x".repeat(2048) };
  expect(readPhoneChallengeToken(message, "1")).toBe(message.token);
  expect(readPhoneChallengeToken(message, "2")).toBeNull();
  expect(readPhoneChallengeToken({ ...message, token: `${message.token}x` }, "1")).toBeNull();
});
