/*
 * Turns an HTTP request under /api/ into a route's answer. The handler gathers the routes once,
 * then for each request finds the person and the language, and lets answer match the route, check
 * the body and run it. A request with an idempotency key goes through the attempts kept in the
 * backend's store, so a repetition can be recognised. Refusals thrown along the way become JSON
 * with their code and status; other errors are passed on to whoever called the handler.
 */
import { agentRoutes } from "../agent/agent-routes";
import { describeCaller, type Person } from "../auth/caller";
import { refusalSentence } from "../auth/refusal-words";
import { languageOf } from "../auth/user-language";
import type { Backend } from "../backend";
import { connectorRoutes } from "../connectors/connector-routes";
import { consignmentWalletRoutes } from "../consignments/wallet-routes";
import { driverApplicationRoutes } from "../drivers/driver-application-routes";
import { fleetSetupRoutes } from "../fleet-setup/fleet-setup-routes";
import { podDestinationRoutes } from "../proof-export";
import { createAttempts } from "../store/attempts";
import { helpCenterRoutes } from "../support/help-center";
import { accountDeletionRoutes } from "./account-deletion";
import { apiKeyRoutes } from "./api-keys";
import { commerceOperationRoutes } from "./commerce-operations";
import { companyProfileRoutes } from "./company-profile";
import { companyRulesRoutes } from "./company-rules";
import { customerAgreementRoutes } from "./customer-agreements";
import { driverJoinRequestRoutes } from "./driver-join-requests";
import { fleetDriverRoutes } from "./fleet-drivers";
import { gettingStartedRoutes } from "./getting-started";
import { invitationEmailStatusRoutes } from "./invitation-email-statuses";
import { joinLinkRoutes } from "./join-link";
import { mapRoutes } from "./maps";
import { memberSetupRoutes } from "./member-setup";
import { membershipRoutes } from "./membership";
import { onboardingRoutes } from "./onboarding-status";
import { organizationDeletionRoutes } from "./organization-deletion";
import { payoutMethodRoutes } from "./payout-method";
import { phoneInviteRoutes } from "./phone-invites";
import { platformFeatureRoutes } from "./platform-features";
import { profileRoutes } from "./profile";
import { RestRefusal, type RestRequest, type RestRoute } from "./rest-route";
import { serviceAreaRoutes } from "./service-areas";
import { shopConnectionRoutes } from "./shop-connections";

/** Answers the platform's REST routes. Nothing for other paths. A new group of routes adds a line here. */
export function createRestHandler(backend: Backend): (request: Request) => Promise<Response | undefined> {
  // The first route that fits method and path is taken, so where two patterns overlap, the group
  // listed earlier wins.
  const routes = [
    ...onboardingRoutes(backend),
    ...membershipRoutes(backend),
    ...joinLinkRoutes(backend),
    ...phoneInviteRoutes(backend),
    ...accountDeletionRoutes(backend),
    ...organizationDeletionRoutes(backend),
    ...profileRoutes(backend),
    ...invitationEmailStatusRoutes(backend),
    ...memberSetupRoutes(backend),
    ...driverJoinRequestRoutes(backend),
    ...driverApplicationRoutes(backend),
    ...fleetDriverRoutes(backend),
    ...platformFeatureRoutes(backend),
    ...companyRulesRoutes(backend),
    ...companyProfileRoutes(backend),
    ...apiKeyRoutes(backend),
    ...customerAgreementRoutes(backend),
    ...payoutMethodRoutes(backend),
    ...gettingStartedRoutes(backend),
    ...shopConnectionRoutes(backend),
    ...commerceOperationRoutes(backend),
    ...podDestinationRoutes(backend),
    ...consignmentWalletRoutes(),
    ...fleetSetupRoutes(backend),
    ...connectorRoutes(backend),
    ...helpCenterRoutes(),
    ...agentRoutes(backend),
    ...serviceAreaRoutes(),
    ...mapRoutes(backend),
  ];
  // Made once and shared by all requests to this handler.
  const once = createAttempts(backend.store);

  return async (request) => {
    const { pathname } = new URL(request.url);
    // Checked before the person is identified, so other paths cost no lookup and whoever called
    // can try something else.
    if (!pathname.startsWith("/api/")) return undefined;
    const person = await backend.identifyPerson(request.headers);
    // Found before the work starts, because a refusal also needs it for its sentence.
    const language = readerLanguage(backend, request.headers, person);
    try {
      const value = await answer(backend, routes, once, request, { person, language });
      // A route that streams or sends a file returns its own Response, which goes out untouched.
      return value instanceof Response ? value : Response.json(value);
    } catch (error) {
      // Only refusals carry a status and a code meant for the screen. Anything else is unexpected
      // and must not be dressed up as one.
      if (!(error instanceof RestRefusal)) throw error;
      const message = refusalSentence(error.message, language);
      return Response.json({ code: error.code, message }, { status: error.status });
    }
  };
}

/** The desktop's requests rarely name a language; then it is that of the account. */
function readerLanguage({ accounts }: Backend, headers: Headers, person: Person | undefined): "de" | "en" {
  const asked = headers.get("accept-language")?.toLowerCase();
  // Only the beginning counts: "de-DE,en;q=0.5" gives German, "fr" gives English. A bare "*"
  // states no wish and falls through to the account.
  if (asked && asked !== "*") return asked.startsWith("de") ? "de" : "en";
  return languageOf(accounts.user.find(({ id }) => id === person?.userId));
}

async function answer(
  backend: Backend,
  routes: readonly RestRoute[],
  once: ReturnType<typeof createAttempts>,
  request: Request,
  reader: { person: Person | undefined; language: "de" | "en" },
): Promise<unknown> {
  const { pathname, searchParams: query } = new URL(request.url);
  // The patterns have no g flag, so test keeps no position and exec below can use the same pattern
  // again.
  const route = routes.find(({ method, path }) => method === request.method && path.test(pathname));
  // On a public route a stranger passes with an empty user id; elsewhere he stays undefined and is
  // refused.
  const person = reader.person ?? (route?.isPublic ? { userId: "" } : undefined);
  // This comes before the check for a missing route, so a stranger gets 401 for an unknown path as
  // well, and only a known person sees 501.
  if (!person) throw new RestRefusal(401, "unauthenticated", "the service token is missing or invalid");
  if (!route) {
    throw new RestRefusal(501, "not_implemented", `${request.method} ${pathname} is not built on this platform yet`);
  }
  // A template without braces has no groups, which gives an empty list.
  const params = Object.entries(route.path.exec(pathname)?.groups ?? {});
  // Read once and outside work: a body can be consumed only once, and its checked form is also
  // needed to compare requests below. An invalid body is refused before any attempt is begun.
  const body = await readBody(route, request);
  // Wrapped in a function so that it can be handed on without having run. Segments are decoded
  // only after matching, so "a%2Fb" still counts as one segment and arrives as "a/b". A route that
  // returns nothing answers null, as undefined cannot be sent as JSON.
  const work = async () =>
    (await route.answer({
      params: Object.fromEntries(params.map(([name, value]) => [name, decodeURIComponent(value)])),
      query,
      body: body as never,
      language: reader.language,
      person,
      caller: describeCaller(backend.accounts, person.userId, person.organizationId),
    } satisfies RestRequest<never>)) ?? null;

  const key = request.headers.get("idempotency-key");
  if (!key) return work();
  // Organization and user are part of the key, so two people who happen to send the same
  // idempotency key do not meet. Query and body are compared apart from it, which lets the same
  // key with other content be told from a true repetition.
  return once<unknown>({
    key: ["answer", request.method, pathname, person.organizationId, person.userId, key].join("/"),
    request: JSON.stringify([query.toString(), body]),
    work,
    // Turns of the dispatch agent are streams, and know their own keys.
    save: (value) => (value instanceof Response ? undefined : JSON.parse(JSON.stringify(value))),
    // What was saved went through JSON already, with dates as text, so it can be sent as it is.
    restore: (saved) => saved,
    refuse: () => new RestRefusal(409, "idempotency_key_reused", "the key belongs to another request"),
  });
}

async function readBody({ bodySchema }: RestRoute, request: Request): Promise<unknown> {
  if (!bodySchema) return undefined;
  // A missing or broken body becomes undefined, and the schema then refuses it with the usual 400
  // unless it allows that.
  const sent = await request.json().catch(() => undefined);
  const checked = bodySchema.safeParse(sent);
  // The schema's output is returned, not what was sent, so defaults and conversions reach the
  // route.
  if (checked.success) return checked.data;
  const [issue] = checked.error.issues;
  // Only the first problem is named. A path of "channels" and 0 gives "channels.0: " and the
  // message; a problem with the body as a whole has an empty path, and filter drops it along with
  // the colon.
  throw new RestRefusal(400, "invalid_request", [issue?.path.join("."), issue?.message].filter(Boolean).join(": "));
}
