/*
 * Reads and replaces the rules a fleet sets for its dispatch: blocked drivers and carriers,
 * preferred drivers, loading windows and a default vehicle type. One versioned record per
 * organization lies under companyRulesKey, which the partners code owns. A PUT replaces the whole
 * set, provided that it names the current version, and gives undated blocks a date. No earlier
 * version is kept.
 */
import {
  type CompanyRules,
  type CompanyRulesWrite,
  companyRulesWriteSchema,
  type VersionedCompanyRules,
} from "#sdk/forms";
import type { Backend } from "../backend";
import { companyRulesKey } from "../partners/company-blocks";
import { memberWith, RestRefusal, type RestRoute, route, routeWithBody } from "./rest-route";

/**
 * Stands in for a fleet that has stored nothing; its version 0 is what the first PUT has to
 * expect.
 */
const NO_RULES: VersionedCompanyRules = {
  rules: {
    blockedDrivers: [],
    blockedCarriers: [],
    preferredDrivers: [],
    loadingWindows: [],
    defaultVehicleTypeId: null,
  },
  version: 0,
  updatedAt: null,
};

/** A fleet's standing instructions for dispatch. */
export function companyRulesRoutes({ store, clock }: Backend): RestRoute[] {
  const read = (organizationId: string) =>
    (store.values.get(companyRulesKey(organizationId)) as VersionedCompanyRules | undefined) ?? NO_RULES;

  return [
    route("GET", "/api/fleet/company-rules", (request) => read(memberWith(request, "fleetControl").organizationId)),

    routeWithBody("PUT", "/api/fleet/company-rules", companyRulesWriteSchema, (request) => {
      const { organizationId } = memberWith(request, "fleetAdministration");
      const { version } = read(organizationId);
      if (request.body.expectedVersion !== version) {
        throw new RestRefusal(409, "version_conflict", "the company rules have changed");
      }
      const updatedAt = clock.now().toISOString();
      // The first ten characters of the ISO time are the UTC day: 2025-03-04T23:30:00.000Z gives
      // 2025-03-04.
      const rules = withDates(request.body.rules, updatedAt.slice(0, 10));
      const saved: VersionedCompanyRules = { rules, version: version + 1, updatedAt };
      store.values.set(companyRulesKey(organizationId), saved);
      return saved;
    }),
  ];
}

/**
 * A date that comes with a block is kept; only a missing or null one becomes today.
 */
const withDates = (rules: CompanyRulesWrite["rules"], today: string): CompanyRules => ({
  ...rules,
  blockedDrivers: rules.blockedDrivers.map((rule) => ({ ...rule, since: rule.since ?? today })),
  blockedCarriers: rules.blockedCarriers.map((rule) => ({ ...rule, since: rule.since ?? today })),
});
