/*
 * Gives the auth client a `fetch` that calls the host's bridge instead of the network. A request
 * is translated first: signing out and switching the organization have bridge methods of their
 * own, other known paths become operations, and an unknown path is answered with 501. A wrong
 * method, query field or body throws before the bridge is called. What the bridge returns is
 * wrapped in a JSON `Response`, so the client can read it like a server's answer.
 */
import { DESKTOP_SENTINELS } from "#sdk/addresses";
import {
  authOperationDefinition,
  DESKTOP_AUTH_OPERATIONS,
  type DesktopAuthOperation,
  type DesktopAuthOperationName,
  type DesktopAuthResult,
  parseDesktopAuthOperation,
} from "#sdk/auth";
import { throwIfAborted } from "../network/abort";

/**
 * This is 256 × 1024, counted in UTF-8 bytes and not in characters.
 */
export const DESKTOP_AUTH_BODY_MAX_BYTES = 262_144;

/**
 * Query values are text; these fields are turned into numbers for the operation.
 */
const COUNT_FIELDS = ["limit", "offset", "membersLimit"];

type AuthBridge = {
  executeOperation(operation: DesktopAuthOperation): Promise<DesktopAuthResult>;
  signOut(): Promise<void>;
  switchOrganization(organizationId: string): Promise<void>;
};

type TranslatedRequest =
  | { kind: "operation"; operation: DesktopAuthOperation }
  | { kind: "sign-out" }
  | { kind: "switch-organization"; organizationId: string }
  | { kind: "unsupported" };

/** Answers the auth client's requests through the host, which holds the session. */
export function createDesktopAuthFetch(bridge: AuthBridge): typeof globalThis.fetch {
  return async (input, init) => {
    // As with `fetch`, a signal in `init` goes before that of the `Request`.
    const signal = init?.signal ?? (input instanceof Request ? input.signal : undefined);
    throwIfAborted(signal);
    const request = await translateDesktopAuthRequest(input, init);
    if (request.kind === "unsupported") {
      return refusal(501, "Not Implemented", {
        code: "DESKTOP_AUTH_OPERATION_UNSUPPORTED",
        message: "This authentication operation is not available in the desktop app.",
      });
    }
    // If `signOut` or `switchOrganization` fails, the rejection reaches the caller; only a failing
    // `executeOperation` is turned into a 503.
    if (request.kind === "sign-out") {
      await bridge.signOut();
      return Response.json(null);
    }
    if (request.kind === "switch-organization") {
      await bridge.switchOrganization(request.organizationId);
      return Response.json(null);
    }
    let result: DesktopAuthResult;
    try {
      result = await bridge.executeOperation(request.operation);
    } catch {
      return refusal(503, "Service Unavailable", {
        code: "DESKTOP_AUTH_BRIDGE_UNAVAILABLE",
        message: "The desktop authentication service is unavailable.",
      });
    }
    // The bridge is not given the signal, so an abort cannot stop a running operation. The caller
    // gets the abort instead of the result, though the host may have carried the operation out.
    throwIfAborted(signal);
    // `Response.json` throws on undefined, so a result without data is sent as null.
    if (result.ok) return Response.json(result.data ?? null);
    const { code, message, status, statusText } = result.error;
    return refusal(status, statusText, { code, message });
  };
}

const refusal = (status: number, statusText: string, body: { code: string; message: string }) =>
  Response.json(body, { status, statusText });

async function translateDesktopAuthRequest(
  input: RequestInfo | URL,
  init: RequestInit | undefined,
): Promise<TranslatedRequest> {
  const request = input instanceof Request ? input : undefined;
  const url = new URL(request ? request.url : String(input));
  const method = (init?.method ?? request?.method ?? "GET").toUpperCase();
  // What remains after the placeholder's path, such as `/sign-out`, is what the operations are
  // looked up by.
  const path = url.pathname.slice(new URL(DESKTOP_SENTINELS.auth).pathname.length);
  const assertMethod = (allowed: string) => {
    if (method !== allowed) throw new Error("Desktop auth request method is not allowed");
  };

  if (path === "/sign-out") {
    assertMethod("POST");
    return { kind: "sign-out" };
  }
  if (path === "/organization/set-active") {
    assertMethod("POST");
    const { organizationId } = await readDesktopAuthJsonBody(input, init);
    // The host checks the organization itself.
    return { kind: "switch-organization", organizationId: organizationId as string };
  }
  const name = findOperation(path);
  if (!name) return { kind: "unsupported" };
  assertMethod(authOperationDefinition(name).method);

  const headers = new Headers(init?.headers ?? request?.headers);
  // Later entries win: the query goes over the body, and `operation` stands last so that no field
  // of the request can choose another operation.
  const record: Record<string, unknown> = {
    ...(method === "POST" && (await readDesktopAuthJsonBody(input, init))),
    ...readQuery(name, url.searchParams),
    operation: name,
  };
  // Fields that the definition places in a header are read from there and replace a value of the
  // same name; a missing header leaves the record as it is.
  for (const [field, { in: place }] of Object.entries(authOperationDefinition(name).fields)) {
    const value = typeof place === "object" ? headers.get(place.header) : null;
    if (value !== null) record[field] = value;
  }
  // Only the start of the header counts: `de-CH,en` gives `de`, while `fr,en` gives nothing and
  // leaves `locale` alone.
  const language = /^(?:de|en)/.exec(headers.get("accept-language")?.trim().toLowerCase() ?? "")?.[0];
  if (language) record.locale = language;
  return { kind: "operation", operation: parseDesktopAuthOperation(record) };
}

function findOperation(path: string): DesktopAuthOperationName | undefined {
  const names = Object.keys(DESKTOP_AUTH_OPERATIONS) as DesktopAuthOperationName[];
  return names.find((name) => authOperationDefinition(name).path === path);
}

function readQuery(name: DesktopAuthOperationName, query: URLSearchParams): Record<string, unknown> {
  const { fields } = authOperationDefinition(name);
  const values: Record<string, unknown> = {};
  for (const [field, text] of query) {
    // The host never answers from the session's cookie cache.
    if (name === "session.get" && field === "disableCookieCache") continue;
    // A known field is refused too if its place is the body or a header. `hasOwn` comes first so
    // that a name like `constructor` is not found on the prototype.
    if (!Object.hasOwn(fields, field) || fields[field]?.in !== "query") {
      throw new Error(`Unexpected desktop auth query field: ${field}`);
    }
    // `URLSearchParams` yields a repeated name each time; without this the last value would
    // silently win.
    if (Object.hasOwn(values, field)) throw new Error(`Repeated desktop auth query field: ${field}`);
    // Digits only: `10` becomes the number 10, while `-1`, `1.5` and an empty value throw.
    // `Number` alone would make 0 of the empty one.
    if (COUNT_FIELDS.includes(field) && !/^\d+$/.test(text)) throw new Error(`Desktop auth ${field} is invalid`);
    values[field] = COUNT_FIELDS.includes(field) ? Number(text) : text;
  }
  return values;
}

export async function readDesktopAuthJsonBody(
  input: RequestInfo | URL,
  init: RequestInit | undefined,
): Promise<Record<string, unknown>> {
  const text = await readText(input, init?.body);
  if (text === "") return {};
  // Encoded before it is measured: 200,000 times `ü` is below the limit as characters, but makes
  // 400,000 bytes and is refused.
  if (new TextEncoder().encode(text).byteLength > DESKTOP_AUTH_BODY_MAX_BYTES) {
    throw new Error("Desktop auth request body is too large");
  }
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    throw new Error("Desktop auth request body is not valid JSON");
  }
  // `typeof` says "object" for null and arrays as well, and neither has named fields to spread
  // into an operation.
  if (typeof value !== "object" || value === null || Array.isArray(value)) {
    throw new Error("Desktop auth request body must be an object");
  }
  return value as Record<string, unknown>;
}

async function readText(input: RequestInfo | URL, body: BodyInit | null | undefined): Promise<string> {
  if (typeof body === "string") return body;
  if (body instanceof URLSearchParams) throw new Error("Desktop auth requires JSON request bodies");
  if (body !== undefined && body !== null) throw new Error("Desktop auth requires a bounded JSON request body");
  // Reads a clone, so the body of the `Request` itself can still be read by others.
  return input instanceof Request && input.body ? input.clone().text() : "";
}
