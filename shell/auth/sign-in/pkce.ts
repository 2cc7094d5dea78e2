import { createHash, randomBytes } from "node:crypto";

export const PKCE_STATE_FORM = /^[A-Za-z0-9_-]{22}$/;
export const PKCE_VERIFIER_FORM = /^[A-Za-z0-9_-]{43}$/;

export type DesktopPkceAuthorization = { state: string; verifier: string; challenge: string };

/** The secret by which the host proves, when the browser comes back, that it was the one to begin. */
export function createDesktopPkceAuthorization(): DesktopPkceAuthorization {
  const state = randomBytes(16).toString("base64url");
  const verifier = randomBytes(32).toString("base64url");
  const challenge = createHash("sha256").update(verifier).digest("base64url");
  return { state, verifier, challenge };
}
