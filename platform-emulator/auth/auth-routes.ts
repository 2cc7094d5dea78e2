import { readFile } from "node:fs/promises";
import { resolve } from "node:path";
import { OAUTH_CALLBACK_PATH } from "#auth-config";
import { LOCAL_BASE_DOMAIN } from "#sdk/addresses";
import type { AuthServer, OutgoingMessage } from "./auth-server";
import { AUTH_BASE_PATH } from "./auth-server";
import type { AuthTables } from "./auth-tables";
import { newPasswordPage } from "./new-password-page";
import { outboxPage } from "./outbox-page";
import { FONT_PATH } from "./page-frame";
import { phoneChallengePage } from "./phone-challenge-page";
import { withRefusalWords } from "./refusal-words";
import { refusedDeletionPage } from "./refused-deletion-page";
import { signInPage } from "./sign-in-page";

const FONT_FILE = resolve(
  import.meta.dirname,
  "../../node_modules/@fontsource-variable/inter/files/inter-latin-wght-normal.woff2",
);

const html = (body: string, status = 200) =>
  new Response(body, { status, headers: { "content-type": "text/html; charset=utf-8", "cache-control": "no-store" } });

/** Everything that the platform serves around signing in: the service, its discovery and its hosted pages. */
export function createAuthRoutes(auth: AuthServer, outbox: readonly OutgoingMessage[], tables: AuthTables) {
  return async function answer(request: Request): Promise<Response | null> {
    const url = new URL(request.url);
    if (url.pathname === "/.well-known/oauth-authorization-server/auth") {
      return Response.json(await auth.api.getOAuthServerConfig());
    }
    if (url.pathname === `${AUTH_BASE_PATH}/organization/list-members`) {
      return withPhoneNumbers(await auth.handler(asOwnRequest(request, url)), tables);
    }
    if (url.pathname === `${AUTH_BASE_PATH}/organization/accept-invitation`) {
      return withInvitationReason(request, (own) => auth.handler(asOwnRequest(own, url)), tables);
    }
    if (url.pathname === `${AUTH_BASE_PATH}/oauth2/authorize`) admitFleetHost(tables, url.searchParams);
    if (url.pathname === `${AUTH_BASE_PATH}/delete-user/callback`) {
      const language = pageLanguage(url.searchParams.get("callbackURL"));
      // The link of a mail may be opened in a browser that does not know its reader yet.
      if (!(await auth.api.getSession({ headers: request.headers }))) {
        const returnTo = encodeURIComponent(url.pathname + url.search);
        return Response.redirect(`${url.origin}/${language}/login?returnTo=${returnTo}`, 302);
      }
      const answer = await auth.handler(asOwnRequest(request, url));
      if (answer.status < 400) return answer;
      const { code } = (await answer.json().catch(() => ({}))) as { code?: string };
      return html(refusedDeletionPage(language, code), answer.status);
    }
    if (url.pathname.startsWith(`${AUTH_BASE_PATH}/`)) {
      return withRefusalWords(request, await auth.handler(asOwnRequest(request, url)));
    }
    if (request.method !== "GET") return null;
    // A browser's page reads its authorization here: it can follow a redirect, but not see where it leads.
    if (url.pathname === OAUTH_CALLBACK_PATH) return Response.json(Object.fromEntries(url.searchParams));
    const [, locale, page] = /^(?:\/(\w\w(?:-\w+)?))?\/(login|signup|reset-password)$/.exec(url.pathname) ?? [];
    // The hosted pages are written in two languages; everyone else reads the English one.
    const hostedLanguage = locale === "de" ? "de" : "en";
    if (page === "reset-password") return html(newPasswordPage(hostedLanguage, url));
    if (page) return html(signInPage({ page: page as "login", language: hostedLanguage, url }));
    const [, language, invitationId] = /^\/(\w\w)\/invite\/([^/]+)$/.exec(url.pathname) ?? [];
    if (invitationId) return Response.redirect(`${url.origin}/${language}/accept-invitation/${invitationId}`, 302);
    if (url.pathname === "/auth/phone-challenge") return html(phoneChallengePage(url.searchParams));
    if (url.pathname === FONT_PATH) {
      const headers = { "content-type": "font/woff2", "cache-control": "max-age=86400" };
      return new Response(await readFile(FONT_FILE), { headers });
    }
    if (url.pathname === "/outbox") return html(outboxPage(outbox, tables.user));
    return null;
  };
}

/** The hosted pages are written in two languages; an address says which one somebody reads. */
const pageLanguage = (address: string | null) => (/^https?:\/\/[^/]+\/de\//.test(address ?? "") ? "de" : "en");

/** The dashboard also runs on the hosts of fleets, whose names nobody knows before. */
function admitFleetHost({ oauthClient: clients }: AuthTables, query: URLSearchParams): void {
  const redirectUri = query.get("redirect_uri") ?? "";
  const { hostname = "", pathname = "" } = URL.canParse(redirectUri) ? new URL(redirectUri) : {};
  if (!hostname.endsWith(`.${LOCAL_BASE_DOMAIN}`) || pathname !== OAUTH_CALLBACK_PATH) return;
  const client = clients.find(({ clientId }) => clientId === query.get("client_id"));
  const known = (client?.redirectUris ?? []) as string[];
  if (client && !known.includes(redirectUri)) client.redirectUris = [...known, redirectUri];
}

/** The library only says that there is no open invitation; the platform says why. */
async function withInvitationReason(
  request: Request,
  handle: (request: Request) => Promise<Response>,
  { invitation: invitations }: AuthTables,
): Promise<Response> {
  const asked = (await request.clone().json()) as { invitationId?: string };
  const answer = await handle(request);
  if (answer.ok) return answer;
  const refusal = (await answer.clone().json()) as { code?: string };
  if (refusal.code !== "INVITATION_NOT_FOUND") return answer;
  const sent = invitations.find(({ id }) => id === asked.invitationId);
  const reasons: Record<string, string> = { pending: "expired", accepted: "already_accepted" };
  const reason = reasons[String(sent?.status)] ?? "not_found";
  return Response.json({ ...refusal, code: `organization:invitation_${reason}` }, { status: answer.status });
}

type ListedMember = { userId: string; user?: object };

/** The library lists members without their phone numbers. */
async function withPhoneNumbers(answer: Response, { user: users }: AuthTables): Promise<Response> {
  if (!answer.ok) return answer;
  const list = (await answer.json()) as { members: ListedMember[] };
  const members = list.members.map((member) => {
    const phone = users.find(({ id }) => id === member.userId)?.phoneNumber ?? null;
    return { ...member, user: { ...member.user, phone } };
  });
  return Response.json({ ...list, members });
}

/**
 * The desktop's host is no browser and names no origin, which the auth library takes for a forged form. Its organization
 * switch is the library's own under another name.
 */
function asOwnRequest(request: Request, url: URL): Request {
  const target = new URL(url);
  if (target.pathname === `${AUTH_BASE_PATH}/electron/organization/set-active`) {
    target.pathname = `${AUTH_BASE_PATH}/organization/set-active`;
  }
  const headers = new Headers(request.headers);
  if (!headers.has("origin")) headers.set("origin", url.origin);
  return new Request(target, {
    method: request.method,
    headers,
    redirect: "manual",
    ...(request.body ? { body: request.body, duplex: "half" } : {}),
  } as RequestInit);
}
