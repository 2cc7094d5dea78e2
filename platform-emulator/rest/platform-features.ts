/*
 * Reads and switches a fleet's part in the marketplace, kept as one stored value per organization.
 * Reading needs fleet control, changing needs fleet administration, and both answer through
 * describe.
 */
import { REST_BODY_SCHEMAS } from "#sdk/forms";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { entitlementsOf, PLATFORM_MODULES, platformFeaturesKey, usesPlatform } from "./entitlements";
import { memberWith, type RestRoute, route, routeWithBody } from "./rest-route";

/** Whether a fleet takes part in the platform's marketplace. */
export function platformFeatureRoutes(backend: Backend): RestRoute[] {
  // Only entitlements for the platform's modules are passed on, each with an empty config.
  const describe = (caller: Caller) => ({
    enabled: usesPlatform(backend, caller.organizationId),
    lockedByPlatform: false,
    entitlements: entitlementsOf(backend, caller)
      .filter(({ module }) => PLATFORM_MODULES.includes(module))
      .map((entitlement) => ({ ...entitlement, config: {} })),
    success: true,
  });

  return [
    route("GET", "/api/fleet/platform-features", (request) => describe(memberWith(request, "fleetControl"))),
    routeWithBody("PATCH", "/api/fleet/platform-features", REST_BODY_SCHEMAS.fleetPlatformFeatures, (request) => {
      const caller = memberWith(request, "fleetAdministration");
      // Stored before describe runs, so the answer already shows the new setting and the
      // entitlements that follow from it.
      backend.store.values.set(platformFeaturesKey(caller.organizationId), request.body.enabled);
      return describe(caller);
    }),
  ];
}
