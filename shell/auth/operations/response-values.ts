import { isAllowedAuthKey } from "#sdk/auth";
import { isRecord } from "#sdk/bridge";

const MAX_DEPTH = 8;
const MAX_LIST_ITEMS = 1000;
const MAX_METADATA_ENTRIES = 128;
const MAX_TEXT_LENGTH = 196_608;

/** What pages read of users, sessions, organizations, members, invitations, accounts and passkeys. */
const readableKeys = new Set(
  `accountId accounts activeOrganizationId backedUp code createdAt deviceType email emailVerified expiresAt firstName id
   image impersonatedBy invitation invitations inviterEmail inviterId isAnonymous language lastName locale logo member
   members message metadata name organization organizationId organizationName organizationSlug phone phoneNumber
   phoneNumberVerified providerId role scopes session slug status success supportContextOrganizationId total transports
   type updatedAt user userId`.split(/\s+/),
);

/** Passes on what pages read of an answer. Everything else is left out, above all credentials. */
export function sanitizeAuthResponseValue(value: unknown, depth = 0): unknown {
  if (depth > MAX_DEPTH) return null;
  if (typeof value === "string") return value.slice(0, MAX_TEXT_LENGTH);
  if (Array.isArray(value)) {
    return value.slice(0, MAX_LIST_ITEMS).map((item) => sanitizeAuthResponseValue(item, depth + 1));
  }
  if (!isRecord(value)) return scalarOrNull(value);
  const kept = Object.entries(value).filter(([key]) => readableKeys.has(key) && isAllowedAuthKey(key));
  return Object.fromEntries(
    kept.map(([key, item]) => [
      key,
      key === "metadata" ? sanitizeAuthMetadataValue(item, depth + 1) : sanitizeAuthResponseValue(item, depth + 1),
    ]),
  );
}

/** The free data of an organization has names of its own. */
export function sanitizeAuthMetadataValue(value: unknown, depth = 0): unknown {
  if (depth > MAX_DEPTH) return null;
  if (typeof value === "string") return value;
  if (Array.isArray(value)) {
    return value.slice(0, MAX_METADATA_ENTRIES).map((item) => sanitizeAuthMetadataValue(item, depth + 1));
  }
  if (!isRecord(value)) return scalarOrNull(value);
  const kept = Object.entries(value)
    .slice(0, MAX_METADATA_ENTRIES)
    .filter(([key]) => isAllowedAuthKey(key));
  return Object.fromEntries(kept.map(([key, item]) => [key, sanitizeAuthMetadataValue(item, depth + 1)]));
}

/** The current session and its user, or null when nobody is signed in. */
export function sanitizeAuthSession(value: unknown): unknown {
  if (!isRecord(value) || !isRecord(value.session) || !isRecord(value.user)) return null;
  return sanitizeAuthResponseValue({ session: value.session, user: value.user });
}

function scalarOrNull(value: unknown): boolean | number | null {
  return typeof value === "boolean" || (typeof value === "number" && Number.isFinite(value)) ? value : null;
}
