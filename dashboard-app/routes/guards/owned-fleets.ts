import { accountTypeAlias, type OnboardingStatus, parseJsonObject } from "#app/runtime";
import { normalizeRoleList } from "#auth-config";

type Organization = OnboardingStatus["organizations"][number];
type FleetMetadata = { accountType?: string; fleetProfile?: { setupStatus?: string; setupProgress?: object } };

const metadataOf = ({ metadata }: Organization) => parseJsonObject(metadata) as FleetMetadata;

export const ownedFleets = ({ organizations }: OnboardingStatus): Organization[] =>
  organizations.filter((organization) => {
    const type = accountTypeAlias(organization.type ?? metadataOf(organization).accountType);
    return type === "fleet" && normalizeRoleList(organization.role).includes("owner");
  });

/** Fleets whose owner has begun to set them up and has not finished. */
export const ownedFleetsInOnboarding = (status: OnboardingStatus): Organization[] =>
  ownedFleets(status).filter(
    (organization) => metadataOf(organization).fleetProfile?.setupStatus === "pending_owner_setup",
  );

/** The fleet was set up step by step. */
export const hasSetupProgress = (organization: Organization): boolean =>
  metadataOf(organization).fleetProfile?.setupProgress !== undefined;
