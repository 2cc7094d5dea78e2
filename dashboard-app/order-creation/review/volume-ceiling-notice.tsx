/*
 * Warns that a fleet is close to, or at, the monthly order ceiling of its contract. Two queries
 * run in sequence: the contract is requested if the viewer's roles allow managing billing, and the
 * usage once that contract turns out to stop at a ceiling. Until both have answered, nothing is
 * shown.
 */
import { useQuery } from "@connectrpc/connect-query";
import { DashboardLink, paymentsTransport } from "#app/runtime";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import { FleetBillingService } from "#sdk/gen/payments/v1/fleet_billing_pb";
import { TmsOverageChoice } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";

/** From this part of the ceiling on, a fleet is warned. */
const NEAR = 0.9;

/** Tells those who may change a fleet's plan in time that it takes no more orders this month. */
export function VolumeCeilingNotice({ organizationId }: { organizationId: string }) {
  const t = useTranslations("dashboardOrderConfirm.volumeCeiling");
  const locale = useLocale();
  // Both requests fail without a retry, and a failed one simply leaves the notice out.
  const options = { transport: paymentsTransport, meta: { silent: true }, retry: false };
  const enabled = canManageFleetBillingFromRoles(useActiveMemberRoles().roles);
  const { data } = useQuery(FleetBillingService.method.getTmsContract, { organizationId }, { ...options, enabled });
  const { volumeCeilingUnits = 0n, volumeCeilingOverage } = data?.contract ?? {};
  const ceiling = Number(volumeCeilingUnits);
  // A ceiling of 0, which is also the default before the contract arrives, means there is nothing
  // to warn about.
  const applies = volumeCeilingOverage === TmsOverageChoice.STOP && ceiling > 0;
  const usage = useQuery(FleetBillingService.method.getTmsUsage, { organizationId }, { ...options, enabled: applies });
  const units = Number(usage.data?.units ?? 0n);
  // With a ceiling of 200 the notice appears at 180 units and changes to "reached" at 200.
  if (!applies || !usage.data || units < ceiling * NEAR) return null;
  const number = (value: number) => value.toLocaleString(locale);
  return (
    <p role="status" className="rounded-2xl border border-amber-border bg-amber-surface p-4 text-amber-strong text-sm">
      {t(units >= ceiling ? "reached" : "near", { units: number(units), ceiling: number(ceiling) })}{" "}
      <DashboardLink href="/fleet/billing/plans" className="font-medium underline underline-offset-2">
        {t("link")}
      </DashboardLink>
    </p>
  );
}
