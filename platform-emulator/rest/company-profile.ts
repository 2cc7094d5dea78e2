/*
 * Serves the text a fleet writes about itself, together with its earlier versions. Each
 * organization has one list in store.values, newest entry first, and the current profile is read
 * from the head of that list. A write names the version it was based on: if that is still the
 * current one, a new entry goes in front, otherwise the write is refused with 409 and nothing is
 * stored.
 */
import { type CompanyProfile, type CompanyProfileVersion, companyProfileWriteSchema } from "#sdk/forms";
import type { Backend } from "../backend";
import { memberWith, RestRefusal, type RestRoute, route, routeWithBody } from "./rest-route";

const PATH = "/api/fleet/company-profile";

/** What a fleet writes about itself, with everything it wrote before. */
export function companyProfileRoutes({ store, clock }: Backend): RestRoute[] {
  const keyOf = (organizationId: string) => `company-profile/${organizationId}`;
  const versionsOf = (organizationId: string) =>
    (store.values.get(keyOf(organizationId)) as CompanyProfileVersion[] | undefined) ?? [];
  // An empty list leaves `latest` undefined and yields version 0, so the first write must send
  // expectedVersion 0.
  const current = ([latest]: CompanyProfileVersion[]): CompanyProfile => ({
    profile: latest?.profile ?? "",
    version: latest?.version ?? 0,
    updatedAt: latest?.updatedAt ?? null,
  });

  return [
    route("GET", PATH, (request) => current(versionsOf(memberWith(request, "fleetControl").organizationId))),

    route("GET", `${PATH}/history`, (request) => ({
      versions: versionsOf(memberWith(request, "fleetControl").organizationId),
    })),

    routeWithBody("PUT", PATH, companyProfileWriteSchema, (request) => {
      const { organizationId, name } = memberWith(request, "fleetAdministration");
      const versions = versionsOf(organizationId);
      const { version } = current(versions);
      if (request.body.expectedVersion !== version) {
        throw new RestRefusal(409, "company_profile_version_conflict", "the company profile has changed");
      }
      const saved = {
        version: version + 1,
        profile: request.body.profile,
        updatedAt: clock.now().toISOString(),
        updatedByName: name,
      };
      // The new entry has to come first, because `current` looks at nothing but the first element.
      const next = [saved, ...versions];
      store.values.set(keyOf(organizationId), next);
      return current(next);
    }),
  ];
}
