/*
 * Turns fetch calls for one fixed origin into plain requests to the dashboard network, so code
 * that expects fetch can run over the host. Address, method, headers and body are checked and
 * reduced in turn, and a failure in any of them rejects before the network is called. The session
 * epoch comes in disguised as a header, since call options can carry headers, and leaves as a
 * separate field.
 */
import type { CallOptions } from "@connectrpc/connect";
import type { NetworkDestination } from "#sdk/bridge";
import type { DashboardNetwork } from "../platform/dashboard-platform";

export const SESSION_EPOCH_HEADER = "x-trovela-renderer-session-epoch";

const METHODS = ["DELETE", "GET", "PATCH", "POST", "PUT"];
const METHODS_WITHOUT_BODY = ["DELETE", "GET"];
/**
 * Only plain decimals without leading zeros pass: "0" and "17" do, while "01", "1e3" and "" do
 * not, although Number accepts all three.
 */
const epochForm = /^(?:0|[1-9]\d*)$/;

/** Call options for what must not outlive the session it began in. */
export function sessionEpochCallOptions(epoch: number | undefined): Pick<CallOptions, "headers"> | undefined {
  if (epoch === undefined) return undefined;
  if (!Number.isSafeInteger(epoch) || epoch < 0) throw new Error("Dashboard session epoch is invalid");
  return { headers: { [SESSION_EPOCH_HEADER]: String(epoch) } };
}

type HostFetchOptions = { destination: NetworkDestination; network: DashboardNetwork; sentinelOrigin: string };

/** A fetch function for one address that never resolves; its requests go through the host. */
export function createHostFetch({ destination, network, sentinelOrigin }: HostFetchOptions): typeof globalThis.fetch {
  return async (input, init = {}) => {
    const request = input instanceof Request ? input : undefined;
    const url = new URL(request ? request.url : String(input));
    // An origin contains neither credentials nor fragment, and the path built below would silently
    // drop them, so they are refused here.
    const isInside = url.origin === sentinelOrigin && !url.username && !url.password && !url.hash;
    if (!isInside) throw new Error("Dashboard request escaped its fixed host boundary");

    const method = (init.method ?? request?.method ?? "GET").toUpperCase();
    if (!METHODS.includes(method)) throw new Error(`Unsupported dashboard request method: ${method}`);

    const headers = new Headers(request?.headers);
    // Headers from init replace those of the Request name by name; the Request's other headers
    // stay. Standard fetch would discard them all.
    new Headers(init.headers).forEach((value, name) => {
      headers.set(name, value);
    });
    // Has to come before the headers are copied into the request, or the internal header would
    // travel on to the host.
    const expectedSessionEpoch = takeSessionEpoch(headers);
    const body = METHODS_WITHOUT_BODY.includes(method) ? undefined : await readBody(init.body, request);
    const signal = init.signal ?? request?.signal;
    return network.request({
      destination,
      method,
      path: url.pathname + url.search,
      headers: Object.fromEntries(headers),
      ...(body && { body }),
      ...(expectedSessionEpoch !== undefined && { expectedSessionEpoch }),
      ...(signal && { signal }),
    });
  };
}

function takeSessionEpoch(headers: Headers): number | undefined {
  const text = headers.get(SESSION_EPOCH_HEADER);
  headers.delete(SESSION_EPOCH_HEADER);
  if (text === null) return undefined;
  const epoch = Number(text);
  // The pattern alone would let 9007199254740993 through, which Number rounds to 9007199254740992,
  // a different epoch.
  if (!epochForm.test(text) || !Number.isSafeInteger(epoch)) {
    throw new Error("Dashboard session epoch header is invalid");
  }
  return epoch;
}

async function readBody(
  body: BodyInit | null | undefined,
  request: Request | undefined,
): Promise<ArrayBuffer | undefined> {
  // A null body counts as none given, so the Request's own body is used. Reading a clone leaves
  // the caller's Request unread.
  if (body === undefined || body === null) return request?.body ? request.clone().arrayBuffer() : undefined;
  if (typeof body === "string" || body instanceof URLSearchParams) {
    return new TextEncoder().encode(String(body)).slice().buffer;
  }
  if (body instanceof ArrayBuffer) return body;
  if (ArrayBuffer.isView(body)) {
    // Copies just the viewed range, because a view may cover only part of a larger buffer.
    return new Uint8Array(body.buffer, body.byteOffset, body.byteLength).slice().buffer as ArrayBuffer;
  }
  if (body instanceof Blob) return body.arrayBuffer();
  throw new Error("Streaming and multipart bodies require a dedicated dashboard host bridge");
}
