/*
 * Splits a dot-separated token, decodes its JSON segments and picks identity and expiry out of the
 * claims. Malformed input becomes null instead of an exception, and the readers accept that null,
 * so a decoder's result can go straight into them.
 */
import type { SessionIdentity } from "../bridge/session";

export type TokenClaims = Record<string, unknown>;

/** What a token says, unproven: its signature is for the API to check. */
export function decodeTokenClaims(token: string): TokenClaims | null {
  return decodeSegment(token.split(".")[1]);
}

export function decodeTokenHeader(token: string): TokenClaims | null {
  return decodeSegment(token.split(".")[0]);
}

function decodeSegment(segment = ""): TokenClaims | null {
  try {
    // atob knows only the standard alphabet, so the URL-safe "-" and "_" are turned back first. It
    // does accept missing padding.
    const value: unknown = JSON.parse(atob(segment.replaceAll("-", "+").replaceAll("_", "/")));
    return typeof value === "object" ? (value as TokenClaims | null) : null;
  } catch {
    return null;
  }
}

/** Whose data a token opens, or null when it does not say. */
export function readTokenIdentity(claims: TokenClaims | null): SessionIdentity | null {
  const organizationId = filledText(claims?.organization_id);
  const subject = filledText(claims?.sub);
  const supportContextOrganizationId = filledText(claims?.support_context_organization_id);
  if (!organizationId || !subject) return null;
  return { organizationId, subject, ...(supportContextOrganizationId && { supportContextOrganizationId }) };
}

export function readTokenExpiryMs(claims: TokenClaims | null): number | null {
  const seconds = claims?.exp;
  // JSON.parse turns 1e999 into Infinity, hence the finite check. An exp of 3600 becomes
  // 3,600,000.
  return typeof seconds === "number" && Number.isFinite(seconds) ? seconds * 1000 : null;
}

export function filledText(value: unknown): string | undefined {
  return typeof value === "string" && value !== "" ? value : undefined;
}
