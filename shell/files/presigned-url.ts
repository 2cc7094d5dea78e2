/*
 * Parses an address and admits it only if it lies on an allowed origin and its query has the form
 * of a presigned request. Every refusal is thrown, so a returned `URL` has passed all the checks.
 */
import { utf8Length } from "#sdk/bridge";

const MAX_URL_BYTES = 8192;
const SIGNATURE = /^[0-9a-f]{64}$/i;

/** An address to which the platform's storage has signed one upload or download. */
export function validatePresignedUrl(value: unknown, storageOrigins: ReadonlySet<string>, development: boolean): URL {
  if (typeof value !== "string" || value === "" || utf8Length(value) > MAX_URL_BYTES) {
    throw new Error("File transfer URL is invalid");
  }
  const url = new URL(value);
  // The raw text is searched because `url.hash` is also empty for an address that ends in a bare
  // "#".
  if (url.username || url.password || value.includes("#")) {
    throw new Error("File transfer URL must not carry credentials or a fragment");
  }
  // An origin includes scheme and port, so the same host on another port does not match.
  if (!storageOrigins.has(url.origin) && !(development && isOnThisMachine(url))) {
    throw new Error("File transfer URL is not on an allowed storage origin");
  }
  if (!isPresigned(url.searchParams)) throw new Error("File transfer URL must be presigned");
  return url;
}

const isOnThisMachine = ({ protocol, hostname }: URL) =>
  /^https?:$/.test(protocol) && (hostname === "localhost" || hostname === "127.0.0.1");

const isPresigned = (query: URLSearchParams) =>
  query.get("X-Amz-Algorithm") === "AWS4-HMAC-SHA256" &&
  SIGNATURE.test(query.get("X-Amz-Signature") ?? "") &&
  Boolean(query.get("X-Amz-Credential") && query.get("X-Amz-Expires"));
