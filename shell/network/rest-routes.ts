/*
 * Lists the REST requests that a page may send to the `api` destination, as data for the request
 * check. Each row passes through `route`, which makes an anchored pattern of a path template, and
 * takes its further limits from `json`, `withQuery` or an object written in the row. What a row
 * leaves out stays closed or at its default: without a body requirement `assertBody` refuses a
 * body, and without `maxBodyBytes` the limit is 1 MiB. The rules are built once, when the module
 * loads.
 */
import { FLEET_LIST_IMPORT_MAX_BODY_BYTES, REST_BODY_SCHEMAS, type RestBodyKey } from "#sdk/forms";
import { validateAgentThreadUpdate } from "./agent-thread-update";
import { jsonBodyValidator } from "./json-body";
import type { NetworkRouteRule } from "./route-rule";

/**
 * What a row may add to its method and path. `route` sets the three omitted fields itself and
 * spreads the options last, so this type is what keeps a row from replacing them.
 */
type RouteOptions = Omit<NetworkRouteRule, "destination" | "method" | "path">;

/**
 * Regular expression source for the names that templates hold in braces. None admits a bare slash,
 * so a placeholder cannot reach into the next segment, and a new one must keep to that. They match
 * the path with its escapes kept: in `id` an escape counts as one of the 256 units, so `a%20b` has
 * three, while the other names take no escapes at all. `file` is the UUID form, 8-4-4-4-12 hex
 * digits in either case.
 */
const PLACEHOLDERS: Readonly<Record<string, string>> = {
  id: "(?:[A-Za-z0-9._~-]|%[0-9A-Fa-f]{2}){1,256}",
  thread: "[A-Za-z0-9_-]{1,128}",
  message: "[A-Za-z0-9._:-]{1,200}",
  file: "[0-9A-Fa-f]{8}(?:-[0-9A-Fa-f]{4}){3}-[0-9A-Fa-f]{12}",
};

/** A row of the table. A name in braces stands for one segment of the path. */
function route(method: string, template: string, options: RouteOptions = {}): NetworkRouteRule {
  // The template is itself regular expression source. Only a word in braces is replaced, so a
  // group such as `(?:approve|reject)` passes through as it is, and a literal dot would need a
  // backslash. A name without an entry above becomes an empty string and raises no error, so add
  // the entry before a row uses the name.
  const pattern = template.replace(/\{(\w+)\}/g, (_, name: string) => PLACEHOLDERS[name] ?? "");
  // The anchors make the pattern cover the whole path: the row for `/api/membership` does not
  // admit `/api/membership/resolve`, which has its own row and method. Without a `g` flag the
  // expression keeps no position between tests, so one rule can serve many requests.
  return { destination: "api", method, path: new RegExp(`^${pattern}$`), ...options };
}

/** A JSON body, checked before it leaves where the rules are known here. */
function json(key?: RestBodyKey): RouteOptions {
  // Without a key there is no schema and `bodyValidator` stays undefined. The body must then still
  // be there, with the right media type and size, but its content is not looked at.
  const schema = key && REST_BODY_SCHEMAS[key];
  // A row that spreads this result can replace a field, provided its own comes after the spread.
  // The PATCH of a thread puts `validateAgentThreadUpdate` in place of the undefined validator
  // that way.
  return {
    bodyRequirement: "required",
    contentTypes: ["application/json"],
    bodyValidator: schema ? jsonBodyValidator(schema) : undefined,
  };
}

/** Query keys that must be there. */
const withQuery = (...keys: string[]): RouteOptions => ({ queryKeys: keys, requiredQueryKeys: keys });

const GERMAN_OR_ENGLISH = ["de", "en"];
/**
 * The spread admits the key and demands it, and `queryValues` narrows it further: `?locale=de`
 * passes, while `?locale=fr` and a missing `locale` are refused.
 */
const byLocale: RouteOptions = { ...withQuery("locale"), queryValues: { locale: GERMAN_OR_ENGLISH } };
/**
 * The same two values under another key. A route that uses this one does not know `locale`.
 */
const byLanguage: RouteOptions = { ...withQuery("language"), queryValues: { language: GERMAN_OR_ENGLISH } };

const DRIVER_ONBOARDING = "/api/driver-onboarding";
/**
 * Serves as a row of its own and as the prefix of the rows for a single thread. Like the path
 * above, it goes into the pattern as source and must hold no character with a special meaning
 * there.
 */
const THREADS = "/api/fleet/dispatch-agent/threads";

/** The platform's REST routes that pages call. A feature that calls another one adds its row. */
export const REST_ROUTE_TABLE: readonly NetworkRouteRule[] = [
  route("GET", "/api/config/service-areas", withQuery("locale")),

  // The signed-in user
  route("GET", "/api/users/me/onboarding"),
  route("GET", "/api/users/me/account-deletion-plan"),
  route("GET", "/api/users/me/organization-deletion-plan"),
  route("POST", "/api/users/me/organization-delete", json("confirmedOrganizationDeletion")),
  route("POST", "/api/users/me/organization-retained-closure", json("confirmedOrganizationDeletion")),
  route("POST", "/api/users/me/organization-manual-closure-request", json("confirmedOrganizationDeletion")),
  route("GET", "/api/users/profile"),
  route("PUT", "/api/users/profile", json("userProfileUpdate")),
  route("POST", "/api/users/avatar/upload-url", json()),
  route("POST", "/api/users/organization-logo/upload-url", json()),

  // Organizations and their members
  route("GET", "/api/membership"),
  route("POST", "/api/membership/resolve", json()),
  route("POST", "/api/membership/access-requests", json()),
  route("GET", "/api/membership/access-requests/review"),
  route("POST", "/api/membership/access-requests/{id}/(?:approve|reject)"),
  route("POST", "/api/membership/invitations/{id}/{id}/(?:accept|decline)"),
  route("GET", "/api/organizations/api-keys"),
  route("POST", "/api/organizations/api-keys", json()),
  route("DELETE", "/api/organizations/api-keys/{id}"),
  route("GET", "/api/fleet/join-link", byLocale),
  route("POST", "/api/fleet/join-link/reset", byLocale),
  route("GET", "/api/fleet/invitation-email-statuses", withQuery("organizationId")),
  route("GET", "/api/fleet/member-setup", withQuery("organizationId")),
  route("POST", "/api/fleet/member-setup/{id}/(?:preview|remind)", json()),
  route("GET", "/api/fleet/phone-membership-invites", { queryKeys: ["limit", "deliveryStatus"] }),
  route("POST", "/api/fleet/phone-membership-invites", json()),
  route("POST", "/api/fleet/phone-membership-invites/{id}/(?:cancel|resend)"),

  // Drivers
  route("GET", "/api/fleet/drivers"),
  route("GET", "/api/fleet/drivers/by-id/{id}"),
  route("GET", "/api/fleet/drivers/join-requests"),
  route("GET", "/api/fleet/drivers/join-requests/{id}/messages"),
  route("POST", "/api/fleet/drivers/join-requests/{id}/messages", json("fleetJoinRequestMessage")),
  route("PATCH", "/api/fleet/drivers/join-requests/{id}/accept", json("fleetJoinOffer")),
  route("PATCH", "/api/fleet/drivers/join-requests/{id}/release", json("fleetJoinRequestAction")),
  route("PUT", "/api/driver/payout-method", json("payoutMethod")),

  route("GET", DRIVER_ONBOARDING),
  route("PATCH", DRIVER_ONBOARDING, json("driverOnboardingDraft")),
  route("POST", `${DRIVER_ONBOARDING}/submit`, json("driverOnboardingSubmit")),
  route("GET", `${DRIVER_ONBOARDING}/payout`, withQuery("organizationId")),
  route("POST", `${DRIVER_ONBOARDING}/payout`, json("driverOnboardingPayout")),
  route("GET", `${DRIVER_ONBOARDING}/payout-requirements`),
  route(
    "POST",
    `${DRIVER_ONBOARDING}/join-request/(?:confirm|decline|drive-independently)`,
    json("driverJoinRequestAction"),
  ),
  route("GET", `${DRIVER_ONBOARDING}/join-request/messages`),
  route("POST", `${DRIVER_ONBOARDING}/join-request/messages`, json("driverJoinRequestMessage")),

  // The fleet's own settings
  route("GET", "/api/fleet/platform-features"),
  route("PATCH", "/api/fleet/platform-features", json("fleetPlatformFeatures")),
  route("GET", "/api/fleet/company-profile"),
  route("PUT", "/api/fleet/company-profile", json("fleetCompanyProfile")),
  route("GET", "/api/fleet/company-profile/history"),
  route("GET", "/api/fleet/company-rules"),
  route("PUT", "/api/fleet/company-rules", json("fleetCompanyRules")),
  route("GET", "/api/fleet/customer-agreements"),
  route("GET", "/api/fleet/customer-agreements/{id}"),
  route("PUT", "/api/fleet/customer-agreements/{id}", json("fleetCustomerAgreement")),
  route("DELETE", "/api/fleet/customer-agreements/{id}", withQuery("expectedVersion")),
  route("GET", "/api/fleet/getting-started"),
  route("POST", "/api/fleet/getting-started/dismiss"),
  route("POST", "/api/fleet/setup/interpret", json("fleetSetupInterpret")),
  route("POST", "/api/fleet/setup/lists/read", {
    ...json("fleetSetupListRead"),
    maxBodyBytes: FLEET_LIST_IMPORT_MAX_BODY_BYTES,
  }),
  route("GET", "/api/fleet/connectors"),
  route("DELETE", "/api/fleet/connectors/{id}"),
  route("POST", "/api/fleet/connectors/{id}/authorize", byLanguage),

  // Proofs of delivery
  route("GET", "/api/pod/destinations"),
  route("POST", "/api/pod/destinations", json("podCreate")),
  route("PATCH", "/api/pod/destinations/{id}", json("podUpdate")),
  route("DELETE", "/api/pod/destinations/{id}"),
  route("POST", "/api/pod/destinations/{id}/subscriptions", json("podSubscription")),
  route("POST", "/api/pod/destinations/{id}/replay", json("podReplay")),
  route("POST", "/api/pod/destinations/{id}/test", json()),
  route("POST", "/api/pod/destinations/{id}/docuware/validate-mapping", json()),
  route("GET", "/api/consignment-wallet/providers"),
  route("POST", "/api/consignment-wallet/(?:apple|google)", json()),

  // Shops
  route("GET", "/api/commerce-operations/", { queryKeys: ["provider", "state", "limit", "search", "cursor"] }),
  route("POST", "/api/commerce-import-activations/{id}/redrive", { ...json(), requiresIdempotencyKey: true }),
  route("GET", "/api/shopify/status"),
  route("GET", "/api/shopware/business/connections"),
  route("GET", "/api/woocommerce/status"),
  route("PUT", "/api/woocommerce/connection", json()),

  // Maps
  route("POST", "/api/maps/autocomplete", json("mapAutocomplete")),
  route("POST", "/api/maps/place-details", json("mapPlaceDetails")),
  route("POST", "/api/maps/geocode", json("geocode")),
  route("POST", "/api/maps/place-id-refresh", json("mapPlaceIdRefresh")),
  route("POST", "/api/maps/directions/optimize", json("mapRouteOptimization")),

  // The dispatch agent
  route("GET", THREADS, { queryKeys: ["q"] }),
  route("GET", `${THREADS}/{thread}`),
  route("PATCH", `${THREADS}/{thread}`, { ...json(), bodyValidator: validateAgentThreadUpdate }),
  route("DELETE", `${THREADS}/{thread}`),
  route("POST", `${THREADS}/{thread}/seen`),
  route("POST", `${THREADS}/{thread}/turns`, { ...json(), requiresIdempotencyKey: true }),
  route("GET", `${THREADS}/{thread}/feedback`),
  route("POST", `${THREADS}/{thread}/messages/{message}/feedback`, json()),
  route("DELETE", `${THREADS}/{thread}/messages/{message}/feedback`),
  route("POST", `${THREADS}/{thread}/files`, json()),
  route("POST", `${THREADS}/{thread}/files/{file}/complete`),
  route("POST", `${THREADS}/{thread}/files/{file}/edits`, json()),
  // The address and the preview of a file.
  route("GET", `${THREADS}/{thread}/files/{file}(?:/{id})?`, { queryKeys: ["messageId"] }),
];
