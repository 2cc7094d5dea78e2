import { METHOD_PATHS } from "#sdk/gen/method-paths";
import { DEFAULT_MAX_BODY_BYTES, type NetworkRouteRule } from "./route-rule";

/** The host gets these tokens itself, for the connections that it holds on behalf of the pages. */
const HOST_METHODS: ReadonlySet<string> = new Set(["/orders.v1.OrderService/IssueOrderStreamToken"]);

/** Every method of the platform but those of its own staff and of the host. */
export const CONNECT_METHOD_ALLOWLIST: ReadonlySet<string> = new Set(
  [...METHOD_PATHS.member, ...METHOD_PATHS.public].filter((path) => !HOST_METHODS.has(path)),
);

/** Methods for which the token of a link in the request stands for the missing account. */
export const PUBLIC_METHODS: ReadonlySet<string> = new Set(METHOD_PATHS.public);

const CONNECT_ROUTE_RULE: NetworkRouteRule = {
  destination: "connect",
  method: "POST",
  path: /^/,
  bodyRequirement: "required",
  contentTypes: ["application/connect+json", "application/connect+proto", "application/json", "application/proto"],
};

/** A document of 10 MiB and what goes with it. */
const DOCUMENT_BODY_BYTES = 10_502_144;

const BODY_LIMITS: Readonly<Record<string, number>> = {
  "/payments.v1.OnboardingService/UploadOnboardingDocument": DOCUMENT_BODY_BYTES,
  "/payments.v1.OnboardingService/ReadVerificationDocument": DOCUMENT_BODY_BYTES,
  "/vehicles.v1.VehicleCatalogService/ProposeBrand": DOCUMENT_BODY_BYTES,
};

const connectBodyLimitFor = (path: string) => BODY_LIMITS[path] ?? DEFAULT_MAX_BODY_BYTES;

export function findConnectRoute(path: string): NetworkRouteRule | undefined {
  if (!CONNECT_METHOD_ALLOWLIST.has(path)) return undefined;
  return { ...CONNECT_ROUTE_RULE, maxBodyBytes: connectBodyLimitFor(path) };
}
