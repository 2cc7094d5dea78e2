import { createHash, randomBytes } from "node:crypto";
import { afterAll, beforeAll, expect, it } from "vitest";
import { API_ACCESS_SCOPE, OAUTH_CALLBACK_PATH, OAUTH_CLIENT_IDS } from "#auth-config";
import { type Platform, SEED_PASSWORD, startPlatform } from "../index";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

const pair = () => {
  const verifier = randomBytes(32).toString("base64url");
  return { verifier, challenge: createHash("sha256").update(verifier).digest("base64url") };
};

const post = (path: string, body: unknown, headers: Record<string, string> = {}) =>
  fetch(`${platform.origin}/auth/api${path}`, {
    method: "POST",
    headers: { "content-type": "application/json", ...headers },
    body: JSON.stringify(body),
  });

const cookieOf = (response: Response) =>
  response.headers
    .getSetCookie()
    .map((cookie) => cookie.split(";")[0])
    .join("; ");

async function signInOnDesktop(email: string): Promise<string> {
  const browser = await post("/sign-in/email", { email, password: SEED_PASSWORD });
  const { verifier, challenge } = pair();
  const handOver = await post(
    "/electron/hand-over",
    { state: "s1", code_challenge: challenge },
    { cookie: cookieOf(browser) },
  );
  const { identifier } = (await handOver.json()) as { identifier: string };
  const exchange = { token: identifier, state: "s1", code_verifier: verifier };
  const session = await post("/electron/token", exchange);
  expect(session.status).toBe(200);
  expect((await post("/electron/token", exchange)).status).toBe(400);
  return cookieOf(session);
}

async function serviceToken(cookie: string) {
  const discovery = await fetch(`${platform.origin}/.well-known/oauth-authorization-server/auth`);
  const metadata = (await discovery.json()) as Record<string, string>;
  const { verifier, challenge } = pair();
  const redirect = `${platform.origin}${OAUTH_CALLBACK_PATH}`;
  const query = {
    client_id: OAUTH_CLIENT_IDS.desktopDashboard,
    code_challenge: challenge,
    code_challenge_method: "S256",
    prompt: "none",
    redirect_uri: redirect,
    resource: platform.origin,
    response_type: "code",
    scope: `offline_access ${API_ACCESS_SCOPE}`,
    state: "s2",
  };
  const authorization = await fetch(`${metadata.authorization_endpoint}?${new URLSearchParams(query)}`, {
    headers: { cookie, accept: "application/json" },
    redirect: "manual",
  });
  const location = authorization.headers.get("location") ?? ((await authorization.json()) as { url: string }).url;
  const callback = new URL(location);
  expect(callback.origin + callback.pathname).toBe(redirect);
  expect(callback.searchParams.get("iss")).toBe(metadata.issuer);
  const answer = await fetch(metadata.token_endpoint ?? "", {
    method: "POST",
    body: new URLSearchParams({
      grant_type: "authorization_code",
      code: callback.searchParams.get("code") ?? "",
      code_verifier: verifier,
      redirect_uri: redirect,
      resource: platform.origin,
      client_id: OAUTH_CLIENT_IDS.desktopDashboard,
    }),
  });
  return (await answer.json()) as { access_token: string; refresh_token: string };
}

it("signs the desktop in with a one-time record and issues a token for the active organization", async () => {
  const cookie = await signInOnDesktop("sabine.kessler@trovela.example");
  const { access_token: token, refresh_token: refresh } = await serviceToken(cookie);
  const [head, payload] = token
    .split(".")
    .slice(0, 2)
    .map((part) => JSON.parse(Buffer.from(part, "base64url").toString()));
  expect(head.typ).toBe("at+jwt");
  expect(payload).toMatchObject({
    sub: "user-sabine",
    organization_id: "org-rheinland",
    client_id: "trovela-desktop-dashboard",
  });
  expect(refresh).toBeTruthy();

  const switched = await post("/electron/organization/set-active", { organizationId: "org-kessler" }, { cookie });
  expect(switched.status).toBe(200);
  const next = (await serviceToken(cookie)).access_token.split(".")[1] ?? "";
  expect(JSON.parse(Buffer.from(next, "base64url").toString()).organization_id).toBe("org-kessler");
});

it("asks for a security check before codes go to suspicious numbers", async () => {
  const cookie = cookieOf(
    await post("/sign-in/email", { email: "jana.hoffmann@trovela.example", password: SEED_PASSWORD }),
  );
  const body = { phoneNumber: "+4915012345678" };
  const refused = await post("/phone-number/send-otp", body, { cookie });
  expect([refused.status, await refused.json()]).toMatchObject([403, { code: "OTP_BOT_CHALLENGE_REQUIRED" }]);
  const sent = await post("/phone-number/send-otp", body, {
    cookie,
    "x-phone-otp-challenge": "passed-the-security-check",
  });
  expect(sent.status).toBe(200);
  expect(platform.outbox.at(-1)?.text).toMatch(/^\d{6}$/);
});
