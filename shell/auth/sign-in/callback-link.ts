import { DESKTOP_AUTH_CALLBACK } from "#sdk/addresses";
import { isRecord } from "#sdk/bridge";
import { parseJson } from "../parse-json";
import { PKCE_STATE_FORM } from "./pkce";

/** What the hosted sign-in hands back: a one-time token, and the state that names the sign-in it belongs to. */
export type AuthCallback = { identifier: string; state: string };

const MAX_RECORD_LENGTH = 1024;
const identifierForm = /^[A-Za-z0-9_-]{16,512}$/;

/** Reads the link by which the browser comes back from signing in, or null for any other link. */
export function parseAuthCallbackLink(link: string): AuthCallback | null {
  return link.startsWith(DESKTOP_AUTH_CALLBACK)
    ? parseAuthCallbackRecord(link.slice(DESKTOP_AUTH_CALLBACK.length))
    : null;
}

/** The sign-in link among command-line arguments, where some systems put it. */
export function findAuthCallbackLink(commandLine: readonly string[]): string | null {
  return commandLine.find((argument) => parseAuthCallbackLink(argument) !== null) ?? null;
}

export function parseAuthCallbackRecord(text: string): AuthCallback | null {
  if (text.length > MAX_RECORD_LENGTH || !/^[A-Za-z0-9_-]+=*$/.test(text)) return null;
  const encoded = text.replace(/=+$/, "");
  const bytes = Buffer.from(encoded, "base64url");
  // One record has one spelling.
  if (bytes.toString("base64url") !== encoded) return null;
  const record = parseJson(bytes.toString("utf8"));
  if (!isRecord(record) || Object.keys(record).length !== 2) return null;
  const { identifier, state } = record;
  if (typeof identifier !== "string" || !identifierForm.test(identifier)) return null;
  return typeof state === "string" && PKCE_STATE_FORM.test(state) ? { identifier, state } : null;
}
