/*
 * Rebuilds an unknown record field by field, so that nothing beyond the listed fields reaches the
 * pages. A missing or mistyped id, email, name or `emailVerified` rejects the whole record, while
 * faulty optional fields are left out or become null or false.
 */
import { type DesktopAuthUser, isRecord } from "#sdk/bridge";

/** The signed-in person as pages may see them, or null when the service's record is not one of a person. */
export function sanitizeDesktopAuthUser(value: unknown): DesktopAuthUser | null {
  if (!isRecord(value) || value.isAnonymous === true) return null;
  const { id, email, name, emailVerified } = value;
  if (typeof id !== "string" || typeof email !== "string" || typeof name !== "string") return null;
  if (typeof emailVerified !== "boolean") return null;
  const locale = readLocale(value.locale ?? value.language);
  const firstName = trimmed(value.firstName);
  const lastName = trimmed(value.lastName);
  const phoneNumber = value.phoneNumber ?? value.phone;
  return {
    id,
    email,
    emailVerified,
    name,
    ...(locale && { locale }),
    ...(firstName && { firstName }),
    ...(lastName && { lastName }),
    phoneNumber: typeof phoneNumber === "string" ? phoneNumber : null,
    phoneNumberVerified: value.phoneNumberVerified === true,
  };
}

function readLocale(value: unknown): "de" | "en" | undefined {
  // `de-AT` gives `de` and `en_US` gives `en`; `fr` gives undefined, and the caller then leaves
  // `locale` out.
  const language = trimmed(value).toLowerCase().split(/[-_]/)[0];
  return language === "de" || language === "en" ? language : undefined;
}

function trimmed(value: unknown): string {
  return typeof value === "string" ? value.trim() : "";
}
