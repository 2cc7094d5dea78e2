/*
 * Lists the organization's open tender invitations under a heading with their number, and takes up
 * no room when there are none. Opening one routes to the marketplace page with the tender's id in
 * the query string.
 */
import { useQuery } from "@tanstack/react-query";
import { TenderInvitationList, tenderInvitationsQueryOptions } from "#app/marketplace/tenders";
import { useDashboardRouter } from "#app/runtime";
import { TenderInvitationScope } from "#sdk/gen/orders/v1/tender_pb";
import { useTranslations } from "#ui/environment";

/** The tenders that run, among the day's orders. They are answered on the marketplace board. */
export function DispatchTenderInvitations({ organizationId }: { organizationId: string }) {
  const t = useTranslations("tenders.invitation");
  const router = useDashboardRouter();
  const { data = [] } = useQuery(tenderInvitationsQueryOptions(organizationId, TenderInvitationScope.OPEN));
  // The empty default above also covers a query that is still loading or has failed without data,
  // so neither shows a heading with zero.
  if (data.length === 0) return null;
  return (
    <section aria-label={t("filter")} className="flex flex-col gap-2 pb-3">
      <h3 className="flex items-center gap-2 px-1 font-semibold text-sm">
        {t("filter")}
        <span className="font-medium text-trovela-grey text-xs tabular-nums">{data.length}</span>
      </h3>
      <TenderInvitationList
        invitations={data}
        onOpen={(tenderId) => router.push(`/fleet/platform?tender=${encodeURIComponent(tenderId)}`)}
      />
    </section>
  );
}
