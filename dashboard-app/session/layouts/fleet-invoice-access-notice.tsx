/*
 * Explains to a member without billing rights who could grant them, by picking the people with
 * such rights from the active fleet, and links back to the fleet's start page.
 */
import { DashboardLink, useActiveOrganization, useDashboardLocation } from "#app/runtime";
import { normalizeMemberDisplayList } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { canManageFleetBillingFromRoles } from "../access/permissions";

/** For members who run the fleet but not its billing: says who can give them the right. */
export function FleetInvoiceAccessNotice() {
  const t = useTranslations("fleetInvoiceAccess");
  const { locale } = useDashboardLocation();
  const { data: fleet } = useActiveOrganization();
  // A fleet not yet read counts as one without members. `flatMap` drops people with a missing or
  // blank name: a name of spaces trims to nothing and yields an empty list.
  const names = normalizeMemberDisplayList(fleet?.members ?? [])
    .filter(({ role }) => canManageFleetBillingFromRoles(role))
    .flatMap(({ user }) => user?.name.trim() || []);

  // The names are joined with "or", as any one of them will do: in English, `Ann` and `Ben` become
  // "Ann or Ben". With no names left, the general sentence about the owner stands in.
  return (
    <section className="mx-auto flex min-h-[calc(100dvh-10rem)] w-full max-w-xl flex-col items-start justify-center gap-4">
      <h1 className="font-semibold text-2xl">{t("title")}</h1>
      {fleet && <p className="text-trovela-grey">{t("body", { fleet: fleet.name })}</p>}
      <p>
        {names.length > 0
          ? t("grantedBy", { names: new Intl.ListFormat(locale, { type: "disjunction" }).format(names) })
          : t("grantedByOwner")}
      </p>
      <Button size="sm" variant="outline" asChild>
        <DashboardLink href="/fleet">{t("back")}</DashboardLink>
      </Button>
    </section>
  );
}
