/*
 * Fills the auth tables in memory: organizations first, then for each person a user, a password
 * account and one member row per membership. Ids are built from the ids of person and
 * organization, so rows refer to each other without a lookup. admitDesktop is separate because the
 * OAuth clients depend on the origin, which seedAccounts doesn't know.
 */
import { hashPassword } from "better-auth/crypto";
import { API_ACCESS_SCOPE, OAUTH_CALLBACK_PATH, OAUTH_CLIENT_IDS } from "#auth-config";
import type { AuthTables } from "../auth/auth-tables";
import { manyColleagues, manyDrivers, SEED_ORGANIZATIONS, SEED_PASSWORD, SEED_PEOPLE, seedEmail } from "./accounts";
import type { SeedSize } from "./seed-store";

/** Slow on purpose, and the same for everyone here. */
let passwordHash: Promise<string> | undefined;

/** Fills the auth service's tables with the people and organizations that the README lists. */
export async function seedAccounts(tables: AuthTables, now: Date, size: SeedSize): Promise<void> {
  const dates = { createdAt: now, updatedAt: now };
  // The promise itself is kept, not its result, so a second call that starts while the first still
  // waits shares the same hash.
  passwordHash ??= hashPassword(SEED_PASSWORD);
  const password = await passwordHash;
  for (const organization of SEED_ORGANIZATIONS) {
    tables.organization.push({ ...organization, logo: null, metadata: metadataOf(organization.id), createdAt: now });
  }
  // The usual people are part of the large size too; drivers and colleagues are added after them.
  for (const person of size === "large" ? [...SEED_PEOPLE, ...manyDrivers(), ...manyColleagues()] : SEED_PEOPLE) {
    // A person without a locale gets German.
    const { id, firstName, lastName, phoneNumber, locale = "de", memberships } = person;
    tables.user.push({
      id,
      name: `${firstName} ${lastName}`,
      firstName,
      lastName,
      locale,
      email: seedEmail(person),
      emailVerified: true,
      image: null,
      phoneNumber,
      phoneNumberVerified: true,
      ...dates,
    });
    // The account is tied to its user through userId, and accountId repeats the same id.
    tables.account.push({
      id: `${id}-password`,
      accountId: id,
      providerId: "credential",
      userId: id,
      password,
      ...dates,
    });
    for (const [organizationId, role] of memberships) {
      // Person and organization together make the id, so somebody may belong to several
      // organizations but should be listed once for each.
      tables.member.push({ id: `${id}-${organizationId}`, organizationId, userId: id, role, createdAt: now });
    }
  }
}

/** Makes the dashboard's pages known as clients of this address, which may be another one at the next start. */
export function admitDesktop(tables: AuthTables, origin: string, now: Date): void {
  const dates = { createdAt: now, updatedAt: now };
  // Empties the array in place, so whoever holds it sees the change. Clients with the redirect
  // address of an earlier origin go, and a repeated call leaves two rows, not four.
  tables.oauthClient.length = 0;
  for (const clientId of [OAUTH_CLIENT_IDS.desktopDashboard, OAUTH_CLIENT_IDS.dashboard]) {
    tables.oauthClient.push({
      id: `client-${clientId}`,
      clientId,
      name: "Trovela Dashboard",
      applicationType: "native",
      tokenEndpointAuthMethod: "none",
      public: true,
      requirePKCE: true,
      skipConsent: true,
      disabled: false,
      grantTypes: ["authorization_code", "refresh_token"],
      responseTypes: ["code"],
      scopes: ["offline_access", API_ACCESS_SCOPE],
      redirectUris: [`${origin}${OAUTH_CALLBACK_PATH}`],
      ...dates,
    });
  }
}

/** The larger fleet writes its invoices here. */
const METADATA: Record<string, object> = {
  "org-rheinland": {
    phone: "+4922155501000",
    vat: "DE811223345",
    address: { street: "Robert-Perthel-Straße 24", postalCode: "50739", city: "Köln", country: "DE" },
    fleetProfile: { version: 1, invoicing: "enabled" },
  },
  "org-bergmann": {
    phone: "+4922155501020",
    vat: "DE299999995",
    address: { street: "Emdener Straße 9", postalCode: "50735", city: "Köln", country: "DE" },
  },
};

/**
 * Metadata is stored as JSON text; an organization without an entry gets null.
 */
const metadataOf = (organizationId: string) =>
  METADATA[organizationId] ? JSON.stringify(METADATA[organizationId]) : null;
