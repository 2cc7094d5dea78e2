/*
 * Serves the REST routes that list, begin and remove connections. Listing asks for `fleetControl`,
 * while the two changing routes go through `administered`. The authorize route just stores a
 * pending sign-in and returns the address of its page; the connection comes into being when that
 * page is answered with allow.
 */
import type { Backend } from "../backend";
import { memberWith, notFound, type RestRequest, type RestRoute, route } from "../rest/rest-route";
import { CONNECTOR_OFFERS, CONNECTOR_PROVIDERS, connectorAccounts, isConnectorProvider } from "./connector-accounts";

const PATH = "/api/fleet/connectors";

/** Mail and calendar accounts for the dispatch assistant. Whoever dispatches sees them, administrators connect them. */
export function connectorRoutes(backend: Backend): RestRoute[] {
  const accounts = connectorAccounts(backend);

  // Checks the permission before the provider name, so a member without it gets the same refusal
  // for known and unknown providers.
  function administered(request: RestRequest) {
    const { organizationId, userId } = memberWith(request, "fleetAdministration");
    const { provider } = request.params;
    if (!isConnectorProvider(provider)) throw notFound("provider");
    return { organizationId, userId, provider };
  }

  return [
    route("GET", PATH, (request) => {
      const { organizationId } = memberWith(request, "fleetControl");
      // Providers come in the fixed order of `CONNECTOR_PROVIDERS`, with null where the
      // organization has no connection.
      return {
        connectors: CONNECTOR_PROVIDERS.map((provider) => ({
          provider,
          available: true,
          offers: CONNECTOR_OFFERS[provider],
          connection: accounts.connectionOf(organizationId, provider) ?? null,
        })),
      };
    }),

    route("POST", `${PATH}/{provider}/authorize`, (request) => {
      const language = request.query.get("language") ?? "en";
      // The language is stored with the sign-in because the page is opened by a later request that
      // carries just the state.
      const state = accounts.beginSignIn({ ...administered(request), language });
      return { authorizationUrl: `${backend.origin}/connector-sign-in/${state}` };
    }),

    route("DELETE", `${PATH}/{provider}`, (request) => {
      const { organizationId, provider } = administered(request);
      return { disconnected: accounts.disconnect(organizationId, provider) };
    }),
  ];
}
