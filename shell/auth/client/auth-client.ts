import { isRecord } from "#sdk/bridge";
import type { CredentialFetch } from "#shell/credentials";
import { parseJson } from "../parse-json";
import type { SessionCookies } from "./session-cookies";

export type AuthRequest = {
  method: "GET" | "POST";
  path: string;
  query?: Record<string, string>;
  body?: Record<string, unknown>;
  headers?: Record<string, string>;
  signal?: AbortSignal;
  /** The answer's cookies begin another session and replace those of the current one. */
  beginsSession?: boolean;
};

export type AuthServiceError = { code?: string; message?: string; status: number; statusText: string };

export type AuthAnswer = { data: unknown; error: null } | { data: null; error: AuthServiceError };

/** Sends one request to the auth service, with the session's cookie. Fails only when there is no answer. */
export type AuthClient = (request: AuthRequest) => Promise<AuthAnswer>;

type Options = { authBaseUrl: string; fetch: CredentialFetch; cookies: SessionCookies };

export function createAuthClient({ authBaseUrl, fetch, cookies }: Options): AuthClient {
  return async ({ method, path, query = {}, body, headers, signal, beginsSession = false }) => {
    const url = new URL(authBaseUrl + path);
    for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value);
    const cookie = beginsSession ? undefined : cookies.header();
    const generation = cookies.generation();
    const response = await fetch(url, {
      method,
      headers: {
        ...headers,
        accept: "application/json",
        ...(cookie && { cookie }),
        ...(body && { "content-type": "application/json" }),
      },
      ...(body && { body: JSON.stringify(body) }),
      ...(signal && { signal }),
    });
    const data = parseJson(await response.text());
    // A newer session action may have taken over while the answer was on its way.
    signal?.throwIfAborted();
    cookies.accept(response.headers.getSetCookie(), generation, beginsSession && response.ok);
    if (response.ok) return { data, error: null };
    const { code, message } = isRecord(data) ? data : {};
    return {
      data: null,
      error: {
        ...(typeof code === "string" && { code }),
        ...(typeof message === "string" && { message }),
        status: response.status,
        statusText: response.statusText,
      },
    };
  };
}
