/** Under which keys the page keeps what belongs to one workspace. */
export const workspaceKeys = {
  allActiveMemberRoles: ["active-member-roles"] as const,
  // Begins with the same text as `allActiveMemberRoles`, so invalidating by that shorter key
  // reaches every organization's roles.
  activeMemberRoles: (organizationId: string | undefined) => ["active-member-roles", organizationId] as const,
  organizationMapCenter: (organizationId: string, locale: string) =>
    ["organization-map-center", organizationId, locale] as const,
  shipmentDetailsEnabled: (id = "active") => ["shipment-details-enabled", id] as const,
  serviceAreaConfig: (locale: string) => ["service-area-config", locale] as const,
  // Defaults keep the key's length fixed: no arguments give "none" and null in the last two
  // places.
  fleetPersonDetail: (personId = "none", orderId: string | null = null) =>
    ["fleet-person-detail", personId, orderId] as const,
};
