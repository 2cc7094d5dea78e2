/*
 * Turns the headers that a page gives into a checked set with lower-case names, or throws at the
 * first one that does not fit. Each header is first held against the lists, formats and sizes
 * here; the complete set is then held against what the route demands.
 */
import { isRecord } from "#sdk/bridge";
import type { NetworkRouteRule } from "./route-rule";

const MAX_HEADERS = 16;
const MAX_HEADER_CHARACTERS = 8192;
const MAX_VALUE_LENGTH = 1024;
const VALUE_LENGTHS: Readonly<Record<string, number>> = { accept: 512, "x-user-agent": 256 };

const ADMITTED = [
  "accept",
  "accept-language",
  "connect-protocol-version",
  "connect-timeout-ms",
  "content-type",
  "idempotency-key",
  "x-correlation-id",
  "x-user-agent",
];
/** Only the host itself says who asks, and from where. */
const FORBIDDEN = ["authorization", "cookie", "host", "origin", "proxy-authorization", "referer", "set-cookie"];

/**
 * The patterns cover the whole value. A timeout has one to ten digits and no leading zero, so "0"
 * and "050" fail.
 */
const FORMATS: Readonly<Record<string, { format: RegExp; message: string }>> = {
  "idempotency-key": { format: /^[A-Za-z0-9._:-]{1,200}$/, message: "Idempotency-Key is invalid or too long" },
  "connect-protocol-version": { format: /^1$/, message: "Connect protocol version must be 1" },
  "connect-timeout-ms": { format: /^[1-9][0-9]{0,9}$/, message: "Connect timeout is invalid" },
};

/** The headers of a page's request, with names in lower case. */
export function validateRequestHeaders(headers: unknown, rule: NetworkRouteRule): Record<string, string> {
  // Absent headers count as none, so the demands of the route below still apply.
  const validated = headers === undefined ? {} : readHeaders(headers, rule);
  // "Application/JSON; charset=utf-8" becomes "application/json".
  const mediaType = validated["content-type"]?.split(";", 1)[0]?.trim().toLowerCase();
  if (rule.contentTypes && !rule.contentTypes.includes(mediaType ?? "")) {
    throw new Error("Request content-type is missing or unsupported for this route");
  }
  // A route without content types refuses even an empty content-type header; only a missing one
  // passes.
  if (!rule.contentTypes && mediaType !== undefined) {
    throw new Error("Request content-type is unsupported for this route");
  }
  if (rule.requiresIdempotencyKey && !validated["idempotency-key"]) {
    throw new Error("Idempotency-Key is required for this route");
  }
  return validated;
}

function readHeaders(headers: unknown, { destination }: NetworkRouteRule): Record<string, string> {
  if (!isRecord(headers)) throw new Error("Request headers must be a plain object");
  const entries = Object.entries(headers);
  if (entries.length > MAX_HEADERS) throw new Error("Too many request headers");
  // Some methods refuse a change that was made on outdated data.
  const admitted = destination === "connect" ? [...ADMITTED, "if-match"] : ADMITTED;

  const validated = new Map<string, string>();
  let size = 0;
  for (const [given, value] of entries) {
    // Names are folded before every check, so "Accept" and "accept" together count as a duplicate.
    const name = given.trim().toLowerCase();
    if (FORBIDDEN.includes(name)) throw new Error(`Forbidden request header: ${name}`);
    if (!admitted.includes(name)) throw new Error(`Unsupported request header: ${name}`);
    if (validated.has(name)) throw new Error(`Duplicate request header: ${name}`);
    // Only tabs and printable ASCII pass. A line break could otherwise start another header.
    if (typeof value !== "string" || !/^[\t\x20-\x7e]*$/.test(value))
      throw new Error(`Invalid request header: ${name}`);
    const { format, message } = FORMATS[name] ?? {};
    // A name without a format yields undefined here, not false, and passes.
    if (format?.test(value) === false) throw new Error(message);
    if (value.length > (VALUE_LENGTHS[name] ?? MAX_VALUE_LENGTH))
      throw new Error(`Request header is too long: ${name}`);
    // Names count too: "accept" with a value of 10 characters adds 16.
    size += name.length + value.length;
    if (size > MAX_HEADER_CHARACTERS) throw new Error("Request headers exceed the size limit");
    validated.set(name, value);
  }
  return Object.fromEntries(validated);
}
