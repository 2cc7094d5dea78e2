/*
 * Shows a trial offer and starts the contract when the button is pressed, or falls back to the
 * fixed plans. Three things decide which: whether the address held a subscription parameter at
 * first render, how the price list query stands, and whether a start was answered with
 * "not_launched". A successful start refreshes the contract data through the query client. This
 * component does not navigate by itself after that.
 */
import { useQueryClient } from "@tanstack/react-query";
import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import {
  fleetBilling,
  formatTmsMoney,
  refreshTmsContract,
  startTmsContractAfterSignup,
  useTmsPriceList,
  withTmsSignupPath,
} from "#app/plans-payments/contract";
import { TMS_ALERT_CLASS } from "#app/plans-payments/contract-view";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { FleetSubscriptionPlans } from "#app/plans-payments/subscription";
import { hasFailedToLoad, useSearchParams } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { FleetTabHeader } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";

/** Offers a fleet without a contract to begin for nothing; where there are no contracts yet, the fixed plans. */
export function TmsFreeStartOffer() {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract");
  const locale = useLocale();
  const queryClient = useQueryClient();
  const query = useTmsPriceList();
  const { data: priceList } = query;
  // The organization id can still be absent here, so the button is disabled without it and the
  // click handler checks it again before it sends.
  const { organizationId, canManageBilling } = useResolvedFleetBillingOrganization();
  const search = useSearchParams();
  // The address forgets the return from the payment page at once; the plans still finish what was paid.
  const [isReturning] = useState(() => search.has("subscription"));
  // Assumed true until a start says otherwise. It lives in component state only, so a new mount
  // shows the offer again.
  const [isLaunched, setLaunched] = useState(true);
  // The organization id is the variable of the change, so send and onSuccess both work on the id
  // given at the click, even if the resolved organization differs by then.
  const start = useChange({
    send: (fleetId: string) =>
      startTmsContractAfterSignup(fleetId, withTmsSignupPath(null, "disposition") ?? { path: undefined, term: null }),
    // Looks the outcome up instead of sending again: an existing contract counts as "started", and
    // without one the result is falsy, so no success is claimed.
    ifUnanswered: async (organizationId) =>
      (await fleetBilling.getTmsContract({ organizationId })).contract && ("started" as const),
    onSuccess: async (outcome, fleetId) => {
      // Here "not_launched" is an answer and not an error: it swaps the offer for the fixed plans
      // and raises no alert. For other outcomes the refresh is awaited, which keeps the change
      // open until the refresh is through.
      if (outcome === "not_launched") setLaunched(false);
      else await refreshTmsContract(queryClient, fleetId)();
    },
  });

  // This check comes before those on the query, so a slow or failed price list can't hide the
  // plans from someone who returns. It stands below the hooks because React needs the same hooks
  // on each render.
  if (isReturning) return <FleetSubscriptionPlans />;
  if (hasFailedToLoad(query)) return <LoadFailure message={t("loadFailed")} onRetry={query.refetch} />;
  if (query.isPending) return <Skeleton className="min-h-50 w-full rounded-2xl" />;
  // Reached when the query has neither failed nor is pending, so a missing price list means there
  // is nothing to offer and is not shown as an error.
  if (!priceList || !isLaunched) return <FleetSubscriptionPlans />;
  return (
    <div className="flex flex-col parts-6">
      <FleetTabHeader title={t("title")} />
      <section
        aria-label={t("summaryLabel")}
        className="flex flex-col gap-6 rounded-2xl border border-trovela-creme bg-white p-6 md:flex-row md:items-center"
      >
        <div className="min-w-0 flex-1">
          <p className="text-sm text-trovela-grey">{t("pathDisposition")}</p>
          <p className="mt-1 font-semibold text-2xl">
            {t("freeStartOffer.headline", { days: priceList.disposition.trialDays })}
          </p>
          <p className="mt-2">{t("freeStartOffer.detail")}</p>
          <p className="mt-1 text-sm text-trovela-grey">{t("freeStartOffer.note")}</p>
          {start.isError && (
            <p role="alert" className={`mt-3 ${TMS_ALERT_CLASS}`}>
              <TriangleAlert aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
              {t("freeStartOffer.failed")}
            </p>
          )}
        </div>
        <div className="flex shrink-0 flex-col items-center gap-2">
          <Button
            size="lg"
            disabled={start.isPending || !organizationId || !canManageBilling}
            onClick={() => organizationId && start.mutate(organizationId)}
          >
            {start.isPending && <Spinner className="size-4" />}
            {start.isPending ? t("freeStartOffer.starting") : t("freeStartOffer.action")}
          </Button>
          <p className="text-trovela-grey text-xs">
            {t("todayDue", { amount: formatTmsMoney(0, priceList.currency, locale) })}
          </p>
        </div>
      </section>
    </div>
  );
}
