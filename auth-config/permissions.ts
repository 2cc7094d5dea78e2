import type { OrganizationRole } from "./roles";

export const ORGANIZATION_TYPES = ["personal", "business", "fleet", "driver"] as const;
export type OrganizationType = (typeof ORGANIZATION_TYPES)[number];

/**
 * Which roles open which part of the dashboard. They steer what is shown; the platform decides in the end.
 * Dispatchers, managers and owners run the control centre, drivers only drive.
 */
export const PERMISSION_ROLES = {
  fleetControl: ["owner", "admin", "fleet_manager", "fleet_dispatcher"],
  fleetDriving: ["driver"],
  fleetAdministration: ["owner", "admin", "fleet_manager"],
  fleetBilling: ["owner", "admin"],
  businessManagement: ["owner", "admin", "business_manager"],
  businessOrders: ["owner", "admin", "business_manager", "operator", "member"],
  facilityOperations: ["owner", "admin", "business_manager", "facility_operator"],
} as const satisfies Record<string, readonly OrganizationRole[]>;

export type Permission = keyof typeof PERMISSION_ROLES;
