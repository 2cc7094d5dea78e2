import { accountTypeAlias, type OnboardingStatus, parseJsonObject } from "#app/runtime";
import { normalizeRoleList } from "#auth-config";

type Organization = OnboardingStatus["organizations"][number];
type FleetMetadata = { accountType?: string; fleetProfile?: { setupStatus?: string; setupProgress?: object } };

const metadataOf = ({ metadata }: Organization) => parseJsonObject(metadata) as FleetMetadata;

const isOwnedFleet = (organization: Organization): boolean => {
  const type = accountTypeAlias(organization.type ?? metadataOf(organization).accountType);
  return type === "fleet" && normalizeRoleList(organization.role).includes("owner");
};

/** Its owner has begun to set it up and has not finished. */
const isPendingOwnerSetup = (organization: Organization): boolean =>
  isOwnedFleet(organization) && metadataOf(organization).fleetProfile?.setupStatus === "pending_owner_setup";

/** Its owner has set it up step by step, perhaps not to the end. */
export const isOwnerSetupInProgress = (organization: Organization): boolean =>
  isOwnedFleet(organization) && metadataOf(organization).fleetProfile?.setupProgress !== undefined;

export const ownedFleets = ({ organizations }: OnboardingStatus): Organization[] => organizations.filter(isOwnedFleet);

export const ownedFleetsInOnboarding = ({ organizations }: OnboardingStatus): Organization[] =>
  organizations.filter(isPendingOwnerSetup);
