import { getDashboardPlatform } from "../platform/platform-registry";
import { abortReason, throwIfAborted } from "./abort";
import { toFetchNetworkError } from "./fetch-network-error";

const MAX_BYTES = 1_048_576;
/** As long as an RPC call has. */
const TIME_LIMIT_MS = 60_000;
const MAX_IDENTIFIER_LENGTH = 200;
const TOO_LARGE = "Dashboard API response exceeds the size limit";

/** The platform refused a request to one of its REST routes. */
export class DashboardApiError extends Error {
  override readonly name = "DashboardApiError";
  constructor(
    message: string,
    readonly status: number,
    readonly code?: string,
  ) {
    super(message);
  }
}

type Schema<Value> = { parse(value: unknown): Value };

export type DashboardJsonRequest<Answer> = {
  method: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  /** The route with its query, such as `/api/fleet/join-link?locale=de`. */
  path: string;
  body?: unknown;
  requestSchema?: Schema<unknown>;
  responseSchema: Schema<Answer>;
  acceptLanguage?: string;
  idempotencyKey?: string;
  /** For the few routes that take more than 1 MiB. */
  maxBodyBytes?: number;
  /** For the few routes that answer with more than 1 MiB. */
  maxAnswerBytes?: number;
  signal?: AbortSignal;
};

/** One request to the platform's REST routes. It ends when its time is up; only a file may take as long as it needs. */
export function requestDashboardJson<Answer>(request: DashboardJsonRequest<Answer>): Promise<Answer> {
  if (request.maxBodyBytes) return sendDashboardJson(request);
  const limit = AbortSignal.timeout(TIME_LIMIT_MS);
  const signal = request.signal ? AbortSignal.any([request.signal, limit]) : limit;
  return sendDashboardJson({ ...request, signal });
}

/** Sends a request, checked on the way out and on the way in. */
async function sendDashboardJson<Answer>({
  method,
  path,
  body,
  requestSchema,
  responseSchema,
  acceptLanguage,
  idempotencyKey,
  maxBodyBytes = MAX_BYTES,
  maxAnswerBytes = MAX_BYTES,
  signal,
}: DashboardJsonRequest<Answer>): Promise<Answer> {
  throwIfAborted(signal);
  const bytes =
    body === undefined ? undefined : encodeBody(requestSchema ? requestSchema.parse(body) : body, maxBodyBytes);
  const response = await getDashboardPlatform()
    .network.request({
      destination: "api",
      method,
      path,
      headers: {
        accept: "application/json",
        ...(bytes && { "content-type": "application/json" }),
        ...(acceptLanguage && { "accept-language": acceptLanguage }),
        ...(idempotencyKey && { "idempotency-key": idempotencyKey }),
      },
      ...(bytes && { body: bytes }),
      ...(signal && { signal }),
    })
    .catch((error) => {
      throw toFetchNetworkError(error, signal);
    });
  const answer = await readAnswer(response, maxAnswerBytes, signal);
  throwIfAborted(signal);
  if (!response.ok) throw toApiError(response.status, answer);
  return responseSchema.parse(answer);
}

/** An identifier as one piece of a path. */
export function encodePathSegment(value: string, label = "identifier"): string {
  const text = value.trim();
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must not come in.
  if (text === "" || text.length > MAX_IDENTIFIER_LENGTH || /[\u0000-\u001f\u007f]/.test(text)) {
    throw new Error(`Invalid dashboard ${label}`);
  }
  return encodeURIComponent(text);
}

function encodeBody(body: unknown, maxBytes: number): ArrayBuffer {
  const bytes = new TextEncoder().encode(JSON.stringify(body));
  if (bytes.byteLength > maxBytes) throw new Error("Dashboard JSON request exceeds the size limit");
  return bytes.slice().buffer;
}

async function readAnswer(response: Response, maxBytes: number, signal: AbortSignal | undefined): Promise<unknown> {
  try {
    throwIfAborted(signal);
    const [contentType = ""] = (response.headers.get("content-type") ?? "").split(";");
    if (contentType.trim().toLowerCase() !== "application/json") {
      // What stands before the platform has pages of its own for an outage and for a crowd. Its other ones are no refusal.
      if (response.status === 429 || response.status >= 500) throw toApiError(response.status, null);
      throw new Error("Dashboard API returned an unsupported content type");
    }
    assertContentLength(response.headers.get("content-length"), maxBytes);
  } catch (error) {
    // An answer that nobody reads would keep its request open.
    await response.body?.cancel().catch(() => {});
    throw error;
  }
  const bytes = await readBytes(response, maxBytes, signal);
  return bytes.byteLength === 0 ? null : JSON.parse(new TextDecoder("utf-8", { fatal: true }).decode(bytes));
}

function assertContentLength(text: string | null, maxBytes: number): void {
  if (text === null) return;
  const length = Number(text);
  if (text.trim() === "" || !Number.isSafeInteger(length) || length < 0) {
    throw new Error("Dashboard API returned an invalid content length");
  }
  if (length > maxBytes) throw new Error(TOO_LARGE);
}

async function readBytes(response: Response, maxBytes: number, signal: AbortSignal | undefined): Promise<Uint8Array> {
  if (!response.body) return new Uint8Array();
  const reader = response.body.getReader();
  const cancel = () => {
    if (signal) reader.cancel(abortReason(signal)).catch(() => {});
  };
  signal?.addEventListener("abort", cancel);
  const pieces: Uint8Array[] = [];
  let length = 0;
  try {
    for (;;) {
      const { done, value } = await reader.read().catch((error) => {
        throw toFetchNetworkError(error, signal);
      });
      throwIfAborted(signal);
      if (done) break;
      length += value.byteLength;
      if (length > maxBytes) {
        await reader.cancel(TOO_LARGE).catch(() => {});
        throw new Error(TOO_LARGE);
      }
      pieces.push(value);
    }
  } finally {
    signal?.removeEventListener("abort", cancel);
    reader.releaseLock();
  }
  const bytes = new Uint8Array(length);
  let offset = 0;
  for (const piece of pieces) {
    bytes.set(piece, offset);
    offset += piece.byteLength;
  }
  return bytes;
}

function toApiError(status: number, answer: unknown): DashboardApiError {
  const { code, error, message } = readErrorFields(answer);
  return new DashboardApiError(message ?? error ?? `Dashboard API request failed (${status})`, status, code ?? error);
}

type ErrorFields = { code?: string; error?: string; message?: string };

function readErrorFields(answer: unknown): ErrorFields {
  if (typeof answer !== "object" || answer === null || Array.isArray(answer)) return {};
  const fields = answer as ErrorFields;
  const isErrorShape = [fields.code, fields.error, fields.message].every(
    (text) => text === undefined || typeof text === "string",
  );
  return isErrorShape ? fields : {};
}
