import type { FleetProfile } from "#app/fleet/settings";
import { isOrganizationCreated, newOrganization } from "#app/onboarding/customers";
import {
  authClient,
  fetchOnboardingStatus,
  getDashboardPlatform,
  parseJsonObject,
  readAuthSession,
  WordedError,
} from "#app/runtime";
import { shows } from "#app/runtime/changes";
import { keepPageDuring, switchActiveOrganization } from "#app/session";

/** The record as it is stored: it may hold more than this version of the program knows, which has to stay. */
export type StoredFleetProfile = Partial<FleetProfile> & Record<string, unknown>;

export type FleetRecord = { id: string; name: string; metadata: Record<string, unknown> };

/** A company as its owner has entered it. */
export type FleetCompany = {
  name: string;
  street: string;
  postalCode: string;
  city: string;
  country: string;
  vat: string;
  /** Of an address that the map knows. */
  placeId: string;
  /** The logo's address; empty for none. */
  logo: string;
};

/** Somebody has founded the fleet already, in another window for example. */
export class FleetExistsError extends Error {}

const EXISTS_CODES = ["FLEET_ALREADY_OWNED", "ORGANIZATION_CREATION_IN_PROGRESS"];

/** The platform's own words for a refusal. What a failure says is of no use to anybody; the screen has a text for it. */
const refusal = ({ status, message }: { status: number; message?: string | undefined }) =>
  new WordedError(status < 500 ? message : "");

type NewFleet = { company: FleetCompany; contactName: string; fleetProfile: StoredFleetProfile; failedText: string };

/** Founds the fleet's workspace. The open page stays. */
export async function createFleet({ company, contactName, fleetProfile, failedText }: NewFleet): Promise<FleetRecord> {
  const { name, vat, placeId, logo, ...address } = company;
  const organization = newOrganization({ type: "fleet", name, address, placeId, vat });
  const contact = contactName.trim();
  const metadata = { ...organization.metadata, ...(contact && { contactName: contact }), fleetProfile };
  const { data, error } = await keepPageDuring(() =>
    authClient.organization.create({ ...organization, ...(logo && { logo }), metadata }),
  );
  if (error && (EXISTS_CODES.includes(error.code ?? "") || (await isOrganizationCreated(organization)))) {
    throw new FleetExistsError();
  }
  if (error) throw refusal(error);
  if (!data?.id) throw new WordedError(failedText);
  return { id: data.id, name: data.name, metadata: { ...parseJsonObject(data.metadata), ...metadata } };
}

/** Opens the fleet, so that everything asked of the platform is asked in its name. The page stays. */
export async function openFleet(organizationId: string): Promise<void> {
  const { auth } = getDashboardPlatform();
  const [session, identity] = await Promise.all([readAuthSession(), auth.getSessionIdentity()]);
  const isOpen =
    session.data?.session.activeOrganizationId === organizationId && identity?.organizationId === organizationId;
  if (!isOpen) await keepPageDuring(() => switchActiveOrganization({ organizationId, expectedType: "fleet" }));
}

type FleetChange = {
  name?: string;
  logo?: string;
  metadata: (latest: Record<string, unknown>) => Record<string, unknown>;
};

/** Changes a fleet's record. It is written as a whole, so what others have changed meanwhile is read first. */
export async function updateFleet(organizationId: string, change: FleetChange): Promise<FleetRecord> {
  const read = async () => (await fetchOnboardingStatus()).organizations.find(({ id }) => id === organizationId);
  const held = await read();
  if (!held) throw new Error("The fleet is not among the user's workspaces");
  const name = change.name ?? held.name ?? "";
  const metadata = change.metadata(parseJsonObject(held.metadata));
  const { error } = await authClient.organization.update({
    organizationId,
    data: { name, ...(change.logo && { logo: change.logo }), metadata },
  });
  if (error) {
    // Perhaps only the answer was lost. A stored logo can't be compared.
    const now = await read().catch(() => undefined);
    if (change.logo || now?.name !== name || !shows(parseJsonObject(now.metadata), metadata)) throw refusal(error);
  }
  return { id: organizationId, name, metadata };
}

export const updateFleetProfile = (
  organizationId: string,
  change: (stored: StoredFleetProfile) => StoredFleetProfile,
): Promise<FleetRecord> =>
  updateFleet(organizationId, {
    metadata: (latest) => ({ ...latest, fleetProfile: change(parseJsonObject(latest.fleetProfile)) }),
  });

/** Writes company details that were corrected after the fleet was founded. */
export function updateFleetCompany(organizationId: string, company: FleetCompany): Promise<FleetRecord> {
  const { name, vat, placeId, logo, ...address } = company;
  const { metadata } = newOrganization({ type: "fleet", name, address, placeId, vat });
  return updateFleet(organizationId, {
    name,
    logo,
    metadata: ({ vat: _, ...latest }) => ({ ...latest, ...metadata }),
  });
}
