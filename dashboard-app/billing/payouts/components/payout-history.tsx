/*
 * Renders the payout list of the active organization behind two gates: the member roles must have
 * loaded, and they must allow managing fleet billing. Then the inner list mounts with a client
 * bound to that organization. The list owns the chosen status filter, hands it with the client to
 * usePayouts and flattens the loaded pages into rows. The same client goes down to the rows for
 * reading details.
 */
import { useMemo, useState } from "react";
import { useSession } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS } from "#ui/tables";
import { usePayouts } from "../data/use-payouts";
import { createWorkspacePayoutsClient, type WorkspacePayoutsClient } from "../data/workspace-payouts";
import { DEFAULT_PAYOUT_FILTER } from "../rules/payout-view";
import { PayoutRow } from "./payout-row";
import { PayoutStatusFilterSelect } from "./payout-status-filter-select";

/** What the platform has paid out to the organization. */
export function PayoutHistory() {
  const t = useTranslations("payoutBank");
  const organizationId = useSession().data?.session.activeOrganizationId;
  const { roles, isLoading } = useActiveMemberRoles();
  // Rebuilt when the organization changes. Without an active organization there is no client,
  // because createWorkspacePayoutsClient throws on a blank id.
  const client = useMemo(
    () => (organizationId ? createWorkspacePayoutsClient(organizationId) : undefined),
    [organizationId],
  );
  if (isLoading) {
    return (
      <p role="status" className="text-sm text-trovela-grey">
        {t("history.loading")}
      </p>
    );
  }
  // A missing organization and a missing role end in the same message. The check follows the
  // loading branch, so roles still on their way are not reported as a refusal.
  if (!client || !canManageFleetBillingFromRoles(roles)) {
    return (
      <p role="alert" className="text-sm">
        {t("history.permission")}
      </p>
    );
  }
  // The key remounts the list when the organization changes, so a filter chosen for one does not
  // carry over to the next.
  return <PayoutHistoryList key={organizationId} client={client} />;
}

function PayoutHistoryList({ client }: { client: WorkspacePayoutsClient }) {
  const t = useTranslations("payoutBank.history");
  const [filter, setFilter] = useState(DEFAULT_PAYOUT_FILTER);
  const query = usePayouts(client, filter);
  // Pages of 25 and 3 payouts become one array of 28. Before the first answer it is empty too,
  // which is why the empty text below also asks for query.data.
  const payouts = query.data?.pages.flatMap((page) => page.payouts) ?? [];
  // Placed beneath the rows, not instead of them: when a later page or a refresh fails, what was
  // loaded stays readable.
  const error = (
    <p role="alert" className="px-4 text-destructive text-sm">
      {t("error")}
    </p>
  );
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader
        title={t("title")}
        actions={
          <Button variant="outline" size="sm" disabled={query.isFetching} onClick={() => void query.refetch()}>
            {t("refresh")}
          </Button>
        }
      />
      <div className="flex flex-col gap-4 rounded-2xl bg-white py-4">
        <div className="px-4">
          <PayoutStatusFilterSelect value={filter} onChange={setFilter} />
        </div>
        {query.isPending && (
          <p role="status" className="px-4 text-sm text-trovela-grey">
            {t("loading")}
          </p>
        )}
        {query.data && payouts.length === 0 && (
          <p className="px-4 text-sm text-trovela-grey">{filter === "all" ? t("empty") : t("noMatches")}</p>
        )}
        {payouts.length > 0 && (
          <ul className="divide-y divide-trovela-creme border-trovela-creme border-t last:-mb-4">
            {payouts.map((payout) => (
              <PayoutRow key={payout.id} client={client} payout={payout} />
            ))}
          </ul>
        )}
        {query.error && error}
        {query.hasNextPage && (
          <Button
            variant="outline"
            size="sm"
            className="mx-4 self-start"
            disabled={query.isFetchingNextPage}
            onClick={() => void query.fetchNextPage()}
          >
            {t("more")}
          </Button>
        )}
      </div>
    </div>
  );
}
