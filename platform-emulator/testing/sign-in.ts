import { createHash, randomBytes } from "node:crypto";
import { Code, ConnectError } from "@connectrpc/connect";
import { createConnectTransport } from "@connectrpc/connect-node";
import { API_ACCESS_SCOPE, OAUTH_CALLBACK_PATH, OAUTH_CLIENT_IDS } from "#auth-config";
import { DESKTOP_AUTH_CALLBACK } from "#sdk/addresses";
import { SEED_PASSWORD } from "../seed/accounts";

type Origin = { origin: string };

const pair = () => {
  const verifier = randomBytes(32).toString("base64url");
  return { verifier, challenge: createHash("sha256").update(verifier).digest("base64url") };
};

/** Calls the auth service. */
export const postAuth = ({ origin }: Origin, path: string, body: unknown, headers: Record<string, string> = {}) =>
  fetch(`${origin}/auth/api${path}`, {
    method: "POST",
    headers: { "content-type": "application/json", ...headers },
    body: JSON.stringify(body),
  });

export const cookieOf = (response: Response) =>
  response.headers
    .getSetCookie()
    .map((cookie) => cookie.split(";")[0])
    .join("; ");

/** Signs a person in with the browser, and answers the one-time record that the desktop gets for it. */
async function handOver(platform: Origin, email: string, state: string, challenge: string): Promise<string> {
  const browser = await postAuth(platform, "/sign-in/email", { email, password: SEED_PASSWORD });
  const cookie = cookieOf(browser);
  const answer = await postAuth(platform, "/electron/hand-over", { state, code_challenge: challenge }, { cookie });
  const { identifier } = (await answer.json()) as { identifier: string };
  return identifier;
}

/** Does at once what a person does on the sign-in page that the desktop opens. Answers the link that leads back. */
export async function followSignInPage(address: string, email: string): Promise<string> {
  const { origin, searchParams } = new URL(address);
  const state = searchParams.get("state") ?? "";
  const identifier = await handOver({ origin }, email, state, searchParams.get("code_challenge") ?? "");
  return DESKTOP_AUTH_CALLBACK + Buffer.from(JSON.stringify({ identifier, state })).toString("base64url");
}

/** Signs a person in as the desktop does: in the browser, then with a one-time record. Answers the session's cookie. */
export async function signInOnDesktop(platform: Origin, email: string): Promise<string> {
  const { verifier, challenge } = pair();
  const identifier = await handOver(platform, email, "s1", challenge);
  const exchange = { token: identifier, state: "s1", code_verifier: verifier };
  const session = await postAuth(platform, "/electron/token", exchange);
  const repeated = await postAuth(platform, "/electron/token", exchange);
  if (!session.ok || repeated.ok) throw new Error("The one-time record must work exactly once");
  return cookieOf(session);
}

/** The service token of a session, for its active organization. */
export async function serviceToken({ origin }: Origin, cookie: string) {
  const discovery = await fetch(`${origin}/.well-known/oauth-authorization-server/auth`);
  const metadata = (await discovery.json()) as Record<string, string>;
  const { verifier, challenge } = pair();
  const redirect = `${origin}${OAUTH_CALLBACK_PATH}`;
  const query = {
    client_id: OAUTH_CLIENT_IDS.desktopDashboard,
    code_challenge: challenge,
    code_challenge_method: "S256",
    prompt: "none",
    redirect_uri: redirect,
    resource: origin,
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
  if (callback.origin + callback.pathname !== redirect || callback.searchParams.get("iss") !== metadata.issuer) {
    throw new Error(`Unexpected answer to the authorization request: ${callback}`);
  }
  const answer = await fetch(metadata.token_endpoint ?? "", {
    method: "POST",
    body: new URLSearchParams({
      grant_type: "authorization_code",
      code: callback.searchParams.get("code") ?? "",
      code_verifier: verifier,
      redirect_uri: redirect,
      resource: origin,
      client_id: OAUTH_CLIENT_IDS.desktopDashboard,
    }),
  });
  return (await answer.json()) as { access_token: string; refresh_token: string };
}

/** A transport for the platform's RPC services in the name of a person, in binary format as the dashboard uses it. */
export async function transportFor(platform: Origin, email: string) {
  const cookie = await signInOnDesktop(platform, email);
  let { access_token: token } = await serviceToken(platform, cookie);
  return createConnectTransport({
    baseUrl: platform.origin,
    httpVersion: "1.1",
    useBinaryFormat: true,
    interceptors: [
      (next) => async (request) => {
        const send = () => {
          request.header.set("authorization", `Bearer ${token}`);
          return next(request);
        };
        try {
          return await send();
        } catch (error) {
          if (ConnectError.from(error).code !== Code.Unauthenticated) throw error;
          // The test has set the platform's clock forward, and the token has run out.
          token = (await serviceToken(platform, cookie)).access_token;
          return send();
        }
      },
    ],
  });
}
