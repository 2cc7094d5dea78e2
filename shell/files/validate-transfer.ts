/*
 * Turns an unknown value from a page into a typed transfer request, or throws. The result is built
 * anew from the checked fields, with the address as `validatePresignedUrl` parsed it and the
 * header names in lower case. Uploads are bounded by the size of their body, downloads by a limit
 * that the page must state and that is enforced later, while the bytes arrive.
 */
import { type FileTransferRequest, hasOnlyKeys, isRecord } from "#sdk/bridge";
import { validatePresignedUrl } from "./presigned-url";

/**
 * 25 MiB, that is 25 × 1,048,576. A body of exactly this size passes.
 */
const MAX_UPLOAD_BYTES = 26_214_400;
const MAX_DOWNLOAD_BYTES = 104_857_600;
const MAX_HEADERS = 32;
const MAX_VALUE_LENGTH = 2048;

/** What the platform signs together with an upload. */
const UPLOAD_HEADERS = [
  "cache-control",
  "content-disposition",
  "content-encoding",
  "content-md5",
  "content-type",
  "if-none-match",
  "x-amz-acl",
  "x-amz-checksum-sha256",
  "x-amz-sdk-checksum-algorithm",
  "x-amz-server-side-encryption",
  "x-amz-tagging",
];
const METADATA_PREFIX = "x-amz-meta-";
/** May be signed too, but the network stack sets them itself. */
const OWN_HEADERS = ["content-length", "host"];

/** A page's upload or download as the host may send it. */
export function validateFileTransferRequest(
  request: unknown,
  storageOrigins: ReadonlySet<string>,
  development: boolean,
): FileTransferRequest {
  if (!isRecord(request)) throw new Error("File transfer request is invalid");
  const { kind, body, maxBytes } = request;
  // An upload with a further field, such as a method, matches neither branch and ends at the last
  // throw.
  if (kind === "upload" && hasOnlyKeys(request, ["body", "headers", "kind", "url"])) {
    if (!(body instanceof ArrayBuffer)) throw new Error("File transfer body is invalid");
    if (body.byteLength > MAX_UPLOAD_BYTES) throw new Error("File transfer body exceeds the upload limit");
    const headers = validateFileTransferHeaders(request.headers);
    const { href } = validatePresignedUrl(request.url, storageOrigins, development);
    return { kind, url: href, body, headers };
  }
  if (kind === "download" && hasOnlyKeys(request, ["kind", "maxBytes", "url"])) {
    // A missing, fractional or non-numeric limit becomes 0 and so fails the range check below.
    const limit = Number.isSafeInteger(maxBytes) ? Number(maxBytes) : 0;
    if (limit < 1 || limit > MAX_DOWNLOAD_BYTES) throw new Error("File transfer download limit is invalid");
    const { href } = validatePresignedUrl(request.url, storageOrigins, development);
    return { kind, url: href, maxBytes: limit };
  }
  throw new Error("File transfer request is invalid");
}

export function validateFileTransferHeaders(headers: unknown): Record<string, string> {
  if (headers === undefined) return {};
  if (!isRecord(headers) || Object.keys(headers).length > MAX_HEADERS) {
    throw new Error("File transfer headers are invalid");
  }
  const validated = new Map<string, string>();
  for (const [given, value] of Object.entries(headers)) {
    const name = given.toLowerCase();
    // Names are compared in lower case, because header names do not depend on case.
    if (![...UPLOAD_HEADERS, ...OWN_HEADERS].includes(name) && !name.startsWith(METADATA_PREFIX)) {
      throw new Error(`File transfer header is not allowed: ${name}`);
    }
    // Only tabs and printable ASCII pass. A line break in a value could otherwise begin another
    // header.
    const isValid = typeof value === "string" && value.length <= MAX_VALUE_LENGTH && /^[\t\x20-\x7e]*$/.test(value);
    // "Content-Type" and "content-type" are two keys of the object but one header, so the second
    // is refused instead of replacing the first.
    if (!isValid || validated.has(name)) throw new Error(`File transfer header value is invalid: ${name}`);
    validated.set(name, value);
  }
  // Removed only after the loop, so that these too must have valid values and must not come twice.
  for (const name of OWN_HEADERS) validated.delete(name);
  return Object.fromEntries(validated);
}
