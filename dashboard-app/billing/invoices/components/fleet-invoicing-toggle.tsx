/*
 * Shows the switch for the fleet's invoicing, with a hint or, if the plan does not include it, a
 * link to the plans. State and permission come from useFleetInvoicing, and the outcome of a change
 * is reported as a toast.
 */
import { useId } from "react";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { Skeleton } from "#ui/foundation";
import { toast } from "#ui/toast";
import { useFleetInvoicing } from "../data/use-fleet-invoicing";

/** Turns the fleet's own invoicing on and off. */
export function FleetInvoicingToggle() {
  const t = useTranslations("fleetInvoices.preference");
  const id = useId();
  const { isLoading, isUpdating, included, enabled, canManage, setEnabled } = useFleetInvoicing();
  if (isLoading) return <Skeleton className="h-12 w-full" />;

  // Both handlers go to one then, so a failed update ends in the error toast and not as an
  // unhandled rejection.
  const turn = (isOn: boolean) =>
    setEnabled(isOn).then(
      () => toast.success(t(isOn ? "enabledToast" : "disabledToast")),
      () => toast.error(t("updateFailed")),
    );
  // A plan without invoicing only blocks turning it on. With included false and enabled true the
  // switch still works, and it locks once it is off.
  return (
    <div className="flex items-center gap-4">
      <div className="min-w-0 flex-1 text-sm">
        <label htmlFor={id} className="font-medium">
          {t("toggleLabel")}
        </label>
        <p className="text-trovela-grey">
          {included ? t("toggleHint") : `${t("notIncluded")} `}
          {!included && (
            <DashboardLink href="/fleet/billing/plans" className="underline">
              {t("viewPlans")}
            </DashboardLink>
          )}
        </p>
      </div>
      <Switch
        id={id}
        checked={enabled}
        disabled={isUpdating || !canManage || (!included && !enabled)}
        onCheckedChange={turn}
      />
    </div>
  );
}
