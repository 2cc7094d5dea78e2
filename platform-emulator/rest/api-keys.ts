/*
 * Serves the REST routes that list, create and delete an organization's API keys. Each route first
 * passes through `manager`, which settles who is asking and for which type of company, and that
 * type decides the scopes on offer. The records of an organization lie in `store.values` as one
 * array, newest first, which is replaced as a whole on each change.
 */
import { randomBytes, randomUUID } from "node:crypto";
import { API_KEY_CREATE_REQUEST, API_KEY_DELIVERY_SCOPES, API_KEY_SCOPES, type ApiKeyRecord } from "#sdk/forms";
import type { Backend } from "../backend";
import {
  memberWith,
  notFound,
  RestRefusal,
  type RestRequest,
  type RestRoute,
  route,
  routeWithBody,
} from "./rest-route";

const PATH = "/api/organizations/api-keys";
const DAY_MS = 86_400_000;

/** The keys with which an organization's own systems speak to the platform. */
export function apiKeyRoutes({ store, clock }: Backend): RestRoute[] {
  const keyOf = (organizationId: string) => `api-keys/${organizationId}`;
  const keysOf = (organizationId: string) =>
    (store.values.get(keyOf(organizationId)) as ApiKeyRecord[] | undefined) ?? [];

  /** Owners and administrators of companies; private customers have no keys. */
  function manager(request: Pick<RestRequest, "caller">) {
    const caller = memberWith(request, "fleetBilling");
    const { organizationType } = caller;
    if (organizationType !== "fleet" && organizationType !== "business") {
      throw new RestRefusal(403, "forbidden", "only companies have API keys");
    }
    // The type is put in again after the check above, so that callers get it narrowed to the two
    // values that `scopesOf` accepts.
    return { ...caller, organizationType };
  }

  const scopesOf = (type: "fleet" | "business") => (type === "fleet" ? API_KEY_SCOPES : API_KEY_DELIVERY_SCOPES);

  return [
    route("GET", PATH, (request) => {
      const { organizationId, organizationType } = manager(request);
      return {
        apiAccessEnabled: true,
        availableScopes: scopesOf(organizationType),
        keys: keysOf(organizationId),
        organizationType,
        success: true,
      };
    }),

    routeWithBody("POST", PATH, API_KEY_CREATE_REQUEST, (request) => {
      const { organizationId, organizationType } = manager(request);
      const { label, mode, scopes, expiresInDays } = request.body;
      const allowed: readonly string[] = scopesOf(organizationType);
      // One scope that isn't allowed refuses the whole request, before anything is generated or
      // stored.
      if (scopes.some((scope) => !allowed.includes(scope))) {
        throw new RestRefusal(400, "scope_not_available", "a scope is not available to this organization");
      }
      const now = clock.now();
      // 24 random bytes make 32 base64url characters, without padding.
      const secret = `trv_${mode}_${randomBytes(24).toString("base64url")}`;
      const permissions: Record<string, string[]> = {};
      // Groups scopes by resource: "a:read", "a:write" and "b:read" become { a: ["read", "write"],
      // b: ["read"] }.
      for (const scope of scopes) {
        const [resource = "", action = ""] = scope.split(":");
        permissions[resource] = [...(permissions[resource] ?? []), action];
      }
      // Holds no full secret, just its first 13 characters for recognizing the key. With a
      // four-letter mode the prefix takes nine of them, which leaves four random ones. Without
      // `expiresInDays` the key has no expiry; 30 days add 2_592_000_000 ms to the present time.
      const record: ApiKeyRecord = {
        id: randomUUID(),
        label,
        mode,
        enabled: true,
        createdAt: now.toISOString(),
        expiresAt: expiresInDays ? new Date(now.getTime() + expiresInDays * DAY_MS).toISOString() : null,
        lastRequestAt: null,
        permissions,
        start: secret.slice(0, 13),
      };
      // The secret itself is in this answer alone.
      store.values.set(keyOf(organizationId), [record, ...keysOf(organizationId)]);
      return { key: { ...record, key: secret }, success: true };
    }),

    route("DELETE", `${PATH}/{id}`, (request) => {
      const { organizationId } = manager(request);
      const keys = keysOf(organizationId);
      const rest = keys.filter(({ id }) => id !== request.params.id);
      // An unchanged length means that nothing was removed. The id is looked for among the
      // caller's own keys, so another organization's key is reported as not found too.
      if (rest.length === keys.length) throw notFound("API key");
      store.values.set(keyOf(organizationId), rest);
      return { success: true };
    }),
  ];
}
