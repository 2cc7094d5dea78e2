/*
 * Turns the raw settings of a deployment into one normalized config, or throws. `fields` first
 * trims, shapes and defaults each setting by itself, then `findContradictions` compares settings
 * with each other and with ADDRESS_RULES, and last a transform strips trailing slashes and fills
 * in values that hang on another setting, such as `mode`. The checks therefore see addresses as
 * they were given, before those derived values exist. The rules and helpers declared below
 * `schema` are read only while parsing, so nothing may be parsed while this module still loads.
 */
import * as z from "zod/mini";
import { isFleetPortalSlug } from "#auth-config";
import { isLoopbackHost, PUBLIC_BASE_DOMAIN } from "#sdk/addresses";

// The small edition of the library has no words of its own for what is wrong.
z.config(z.locales.en());

const ANALYTICS_EU_ORIGIN = "https://eu.i.posthog.com";
const MONITORING_EU_SITE = "datadoghq.eu";
/**
 * Counted before duplicates are merged, so 101 entries are refused even if they all name one slug.
 */
const MAX_PILOT_SLUGS = 100;

/**
 * Needs at least one dot: "fleet.example" passes, "localhost" doesn't. A label has 1 to 63
 * characters with no hyphen at either end, and the last label is 2 to 63 letters.
 */
const domainForm = /^(?:[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?\.)+[a-z]{2,63}$/;

const trimmed = z.string().check(z.trim());
/**
 * A blank text counts as left out: " " is trimmed to an empty text and becomes undefined, so the
 * `??` fallbacks further down apply to it too.
 */
const optionalText = z.pipe(
  z.optional(trimmed),
  z.transform((text) => text || undefined),
);
const requiredText = z.string().check(z.trim(), z.minLength(1));
const url = z.pipe(trimmed, z.url());
const optionalUrl = z.pipe(optionalText, z.optional(z.url()));
const sampleRate = (standard: number) => z._default(z.number().check(z.minimum(0), z.maximum(100)), standard);
const offByDefault = z._default(z.boolean(), false);

/**
 * Slugs are trimmed and put in lower case before they are checked and merged, so "lahn" and " Lahn
 * " end up as one entry. An empty pilot list is refused.
 */
const tenantPortalRollout = z.discriminatedUnion("mode", [
  z.strictObject({ mode: z.literal("off") }),
  z.strictObject({ mode: z.literal("all") }),
  z.strictObject({
    mode: z.literal("pilot"),
    slugs: z.pipe(
      z
        .array(z.string().check(z.trim(), z.toLowerCase(), z.refine(isFleetPortalSlug, "Invalid fleet portal slug")))
        .check(z.minLength(1), z.maxLength(MAX_PILOT_SLUGS)),
      z.transform((slugs) => [...new Set(slugs)]),
    ),
  }),
]);

/**
 * Strict, so a misspelled or unknown setting is an error and isn't dropped silently.
 */
const fields = z.strictObject({
  apiBaseUrl: url,
  authBaseUrl: url,
  authOrigin: url,
  datadogRumApplicationId: optionalText,
  datadogRumClientToken: optionalText,
  datadogRumReplaySampleRate: sampleRate(0),
  datadogRumSessionSampleRate: sampleRate(20),
  datadogSite: z.pipe(
    optionalText,
    z.transform((site) => site ?? MONITORING_EU_SITE),
  ),
  deploymentEnvironment: optionalText,
  disableHttpsRedirect: offByDefault,
  dispatchKanbanViewEnabled: z.boolean(),
  facilityOperationsEnabled: offByDefault,
  fleetCalendarEnabled: z.boolean(),
  fleetTelematicsEnabled: z.boolean(),
  fleetPortalBaseDomain: z.pipe(optionalText, z.optional(z.string().check(z.toLowerCase(), z.regex(domainForm)))),
  fleetTenantPortalRollout: z._default(tenantPortalRollout, { mode: "off" }),
  gatewayUrl: url,
  googleMapsBrowserKey: optionalText,
  googleMapsMapId: optionalText,
  launchPromoCode: optionalText,
  launchPromoHint: optionalText,
  mode: z.enum(["development", "test", "production"]),
  trovelaAiPageEnabled: offByDefault,
  posthogHost: optionalUrl,
  posthogKey: optionalText,
  sentryDsn: optionalUrl,
  serviceVersion: optionalText,
  siteOrigin: url,
  stripePublishableKey: optionalText,
  supportAiEnabled: z.boolean(),
  surface: z.enum(["desktop", "web"]),
  webPush: z.optional(
    z.strictObject({
      apiKey: requiredText,
      appId: requiredText,
      messagingSenderId: requiredText,
      projectId: requiredText,
      vapidKey: requiredText,
    }),
  ),
  webOrigin: url,
});

/** What one setting alone cannot tell. */
function findContradictions({ value: config, issues }: z.core.ParsePayload<z.output<typeof fields>>): void {
  // Collects problems instead of throwing, so one failed parse can report several of them.
  const refuse = (key: keyof typeof config, message: string) =>
    issues.push({ code: "custom", path: [key], message, input: config[key] });

  for (const { key, scheme, bareOrigin } of ADDRESS_RULES) {
    const text = config[key];
    // Only `posthogHost` may be missing here; the other addresses are required.
    if (!text) continue;
    const address = new URL(text);
    if (!usesScheme(address, scheme, config.mode)) {
      const exception = config.mode === "production" ? "" : " (or its loopback-only development equivalent)";
      refuse(key, `${key} must use ${scheme}${exception}`);
    }
    if (address.username || address.password || address.search || address.hash) {
      refuse(key, `${key} cannot contain credentials, a query, or a fragment`);
    }
    // A URL with no path parses with the pathname "/", so a single trailing slash passes, while
    // "/auth" is refused.
    if (bareOrigin && address.pathname !== "/") refuse(key, `${key} must be an origin without a path`);
  }
  // Kept out of ADDRESS_RULES because a DSN carries its key in the user part, which those rules
  // refuse.
  if (config.sentryDsn) {
    const address = new URL(config.sentryDsn);
    if (config.mode === "production" && address.protocol !== "https:") {
      refuse("sentryDsn", "sentryDsn must use HTTPS in production");
    }
    if (address.search || address.hash) refuse("sentryDsn", "sentryDsn cannot contain a query or fragment");
  }
  if (config.surface === "desktop" && config.googleMapsBrowserKey) {
    refuse("googleMapsBrowserKey", "Desktop runtime config cannot contain a Google Maps browser key");
  }
  if (config.surface === "desktop" && config.webPush) {
    refuse("webPush", "Desktop runtime config cannot contain web push configuration");
  }
  // The other way round is fine: a key without a host gets ANALYTICS_EU_ORIGIN in the transform
  // below.
  if (config.posthogHost && !config.posthogKey) refuse("posthogKey", "posthogHost requires posthogKey");
  if (config.launchPromoHint && !config.launchPromoCode) {
    refuse("launchPromoHint", "launchPromoHint requires launchPromoCode");
  }
}

/**
 * Without `posthogKey` the host stays undefined; with it there is always one. The portal's base
 * domain gets a default only in production, so code that reads it must cope with undefined in the
 * other modes.
 */
const schema = z.pipe(
  fields.check(findContradictions),
  z.transform((config: z.output<typeof fields>) => ({
    ...config,
    apiBaseUrl: withoutTrailingSlashes(config.apiBaseUrl),
    authBaseUrl: withoutTrailingSlashes(config.authBaseUrl),
    authOrigin: withoutTrailingSlashes(config.authOrigin),
    deploymentEnvironment: config.deploymentEnvironment ?? config.mode,
    fleetPortalBaseDomain:
      config.fleetPortalBaseDomain ?? (config.mode === "production" ? PUBLIC_BASE_DOMAIN : undefined),
    gatewayUrl: withoutTrailingSlashes(config.gatewayUrl),
    posthogHost: config.posthogKey && withoutTrailingSlashes(config.posthogHost ?? ANALYTICS_EU_ORIGIN),
    siteOrigin: withoutTrailingSlashes(config.siteOrigin),
    webOrigin: withoutTrailingSlashes(config.webOrigin),
  })),
);

type AddressRule = {
  key: "apiBaseUrl" | "authBaseUrl" | "authOrigin" | "gatewayUrl" | "posthogHost" | "siteOrigin" | "webOrigin";
  scheme: "https:" | "wss:";
  bareOrigin?: boolean;
};

const ADDRESS_RULES: AddressRule[] = [
  { key: "apiBaseUrl", scheme: "https:" },
  { key: "authBaseUrl", scheme: "https:" },
  { key: "authOrigin", scheme: "https:", bareOrigin: true },
  { key: "gatewayUrl", scheme: "wss:" },
  { key: "posthogHost", scheme: "https:" },
  { key: "siteOrigin", scheme: "https:", bareOrigin: true },
  { key: "webOrigin", scheme: "https:", bareOrigin: true },
];

const PLAIN_TWINS = { "https:": "http:", "wss:": "ws:" };

/**
 * In production only the exact scheme counts. Other modes also take its plain twin, but just on a
 * loopback host: a ws: address on localhost passes in "test" and fails in "production".
 */
function usesScheme(address: URL, scheme: AddressRule["scheme"], mode: string): boolean {
  if (address.protocol === scheme) return true;
  return mode !== "production" && address.protocol === PLAIN_TWINS[scheme] && isLoopbackHost(address.hostname);
}

const withoutTrailingSlashes = (text: string) => text.replace(/\/+$/, "");

/** The settings of this deployment, as the page's entry script gives them. */
export type DashboardRuntimeConfigInput = z.input<typeof schema>;
export type DashboardRuntimeConfig = Readonly<z.output<typeof schema>>;

/** Refuses settings that are incomplete or contradict each other, and fills in what may be left out. */
export const checkDashboardRuntimeConfig = (input: DashboardRuntimeConfigInput): DashboardRuntimeConfig =>
  schema.parse(input);
