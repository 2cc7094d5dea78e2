/*
 * Checks an unknown value from a page step by step and builds a new request from the parts that
 * passed. The path is looked up first, because the rule found for it decides what headers and body
 * are allowed. The first broken rule throws, and its message is the reason given for the refusal.
 * Nothing is kept between calls.
 */
import { hasOnlyKeys, isRecord, type NetworkDestination } from "#sdk/bridge";
import { PUBLIC_METHODS } from "./connect-routes";
import { validateRequestHeaders } from "./request-headers";
import { validateRequestPath } from "./request-path";
import { DEFAULT_MAX_BODY_BYTES, type NetworkRouteRule } from "./route-rule";

/** A page's request as the host may send it. */
export type ValidatedRequest = {
  body?: ArrayBuffer;
  destination: NetworkDestination;
  expectedSessionEpoch: number;
  headers: Record<string, string>;
  /** Anybody may ask this, signed in or not. */
  isPublic: boolean;
  method: string;
  url: string;
};

const REQUEST_KEYS = ["body", "destination", "expectedSessionEpoch", "headers", "method", "path"];
const METHODS = ["DELETE", "GET", "PATCH", "POST", "PUT"];

/** Turns what a page asks for into a request to the platform, or says why it cannot be sent. */
export function validateNetworkRequest(request: unknown, apiBaseUrl: URL): ValidatedRequest {
  if (!isRecord(request)) throw new Error("Network request must be a plain object");
  if (!hasOnlyKeys(request, REQUEST_KEYS)) throw new Error("Network request has an unsupported field");
  const { body, destination, expectedSessionEpoch, method } = request;
  if (destination !== "api" && destination !== "connect") throw new Error("Unknown network destination");
  if (typeof method !== "string" || !METHODS.includes(method)) throw new Error("Unsupported network method");
  if (destination === "connect" && method !== "POST") throw new Error("ConnectRPC requests must use POST");
  const { path, rule } = validateRequestPath(request.path, destination, method);
  assertSessionEpoch(expectedSessionEpoch);
  const headers = validateRequestHeaders(request.headers, rule);
  // Set after the header check, which refuses this header when a page sends it, so the value comes
  // from the host alone.
  if (destination === "connect") headers["x-client-surface"] = "dashboard";
  assertBody(body, method, rule);
  const url = new URL(path, apiBaseUrl);
  // Resolving a path such as `//a.example/api` would replace the host, so the origin is compared
  // once more on the finished address.
  if (url.origin !== apiBaseUrl.origin) throw new Error("Request escaped the configured API origin");
  const isPublic = destination === "connect" && PUBLIC_METHODS.has(path);
  return { body, destination, expectedSessionEpoch, headers, isPublic, method, url: url.href };
}

function assertSessionEpoch(epoch: unknown): asserts epoch is number {
  if (epoch === undefined) throw new Error("Network session epoch is required for this route");
  if (!Number.isSafeInteger(epoch) || (epoch as number) < 0) throw new Error("Network session epoch is invalid");
}

function assertBody(body: unknown, method: string, rule: NetworkRouteRule): asserts body is ArrayBuffer | undefined {
  const { bodyRequirement = "forbidden", bodyValidator, maxBodyBytes = DEFAULT_MAX_BODY_BYTES } = rule;
  // Only undefined counts as no body. An RPC message without fields is encoded as zero bytes, and
  // its empty buffer meets `required`.
  if (body === undefined) {
    if (bodyRequirement === "required") throw new Error("Request body is required for this route");
    return;
  }
  if (!(body instanceof ArrayBuffer)) throw new Error("Request body must be an ArrayBuffer");
  if (body.byteLength > maxBodyBytes) {
    throw new Error(
      maxBodyBytes <= DEFAULT_MAX_BODY_BYTES
        ? "Request body exceeds 1 MiB"
        : "Request body exceeds the route-specific size limit",
    );
  }
  if (body.byteLength > 0 && (method === "GET" || method === "DELETE")) {
    throw new Error(`${method} requests cannot include a body`);
  }
  bodyValidator?.(body);
  // Comes last, so a body that is also too large or sent with a GET gets the more exact message.
  // An empty buffer is refused here too.
  if (bodyRequirement === "forbidden") throw new Error("Request body is forbidden for this route");
}
