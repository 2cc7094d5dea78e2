/*
 * Works out which modules an organization has switched on. A list stored as its plan wins;
 * otherwise the usual modules of its kind apply, less those that are sold separately and missing
 * from its contract. A fleet that has left the platform loses the platform modules in either case.
 * The keys are exported so that other code can write the same entries in store.values.
 */
import type { OrganizationType } from "#auth-config";
import { TmsSubscriptionState } from "#sdk/gen/payments/v1/tms_contract_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { PRICES } from "../tms/tms-costs";

/** What an organization can have switched on. */
const MODULES = [
  "platform_orders",
  "marketplace_dispatch",
  "internal_orders",
  "customer_portal",
  "customer_accounts",
  "customer_tracking",
  "fleet_tariffs",
  "native_pod",
  "proof_requirements",
  "fleet_operations",
  "fleet_management",
  "facility_operations",
  "ai_agent",
  "payments",
  "invoicing",
] as const;

export type EntitlementModule = (typeof MODULES)[number];

/**
 * These two go off together when a fleet leaves the platform.
 */
export const PLATFORM_MODULES: readonly EntitlementModule[] = ["platform_orders", "marketplace_dispatch"];

/**
 * As a Record over OrganizationType, this fails to compile when a new kind of organization has no
 * entry.
 */
const USUAL_MODULES: Record<OrganizationType, readonly EntitlementModule[]> = {
  personal: ["platform_orders", "payments"],
  business: ["platform_orders", "facility_operations", "payments"],
  driver: [...PLATFORM_MODULES, "native_pod", "payments"],
  fleet: MODULES,
};

export const entitlementsKey = (organizationId: string) => `entitlements/${organizationId}`;

/**
 * Only a stored `false` means that a fleet has left; with nothing stored it takes part.
 */
export const platformFeaturesKey = (organizationId: string) => `platform-features/${organizationId}`;

/** Whether a fleet takes part in the platform's marketplace. */
export const usesPlatform = ({ store }: Pick<Backend, "store">, organizationId: string) =>
  store.values.get(platformFeaturesKey(organizationId)) !== false;

/** Without what a contract could hold but does not. */
function agreedModules(
  { store }: Pick<Backend, "store">,
  organizationId: string,
  usual: readonly EntitlementModule[],
): readonly EntitlementModule[] {
  const contract = store.tmsContracts.get(organizationId);
  // Without a contract nothing is held back, priced or not.
  if (!contract) return usual;
  const unlockedBy = (isMeant: (id: string) => boolean) =>
    PRICES.modules.filter(({ id }) => isMeant(id)).flatMap(({ entitlementModules }) => entitlementModules);
  const priced = unlockedBy(() => true);
  // A paused module counts as not agreed, so what it unlocks is withheld.
  const agreed = unlockedBy((id) =>
    contract.modules.some(({ moduleId, state }) => moduleId === id && state !== TmsSubscriptionState.PAUSED),
  );
  // Modules without a price always stay. If invoicing is priced and the contract lacks it,
  // invoicing drops out; if two priced items unlock it, one agreed item is enough.
  return usual.filter((module) => !priced.includes(module) || agreed.includes(module));
}

/** The modules of the caller's organization: those of its plan, else those that its kind usually has. */
export function entitlementsOf(backend: Pick<Backend, "store">, { organizationId, organizationType }: Caller) {
  const planned = backend.store.values.get(entitlementsKey(organizationId)) as EntitlementModule[] | undefined;
  // An empty plan is still a plan and switches everything off; only a missing one falls back to
  // the usual modules.
  const modules = planned ?? agreedModules(backend, organizationId, USUAL_MODULES[organizationType]);
  const isOffPlatform = organizationType === "fleet" && !usesPlatform(backend, organizationId);
  // Lists the disabled modules too, so a client finds an entry for each name and reads `enabled`.
  return MODULES.map((module) => ({
    module,
    enabled: modules.includes(module) && !(isOffPlatform && PLATFORM_MODULES.includes(module)),
  }));
}
