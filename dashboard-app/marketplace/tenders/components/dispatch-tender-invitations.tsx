/*
 * Shows the open tender invitations of one organization as a group that starts folded. Without
 * data NotRead stands in, an empty list renders nothing, and otherwise a heading button shows the
 * count and unfolds the list. Opening an entry leaves for the platform page with the tender id in
 * its query.
 */
import { useQuery } from "@tanstack/react-query";
import { ChevronDown } from "lucide-react";
import { useState } from "react";
import { useDashboardRouter } from "#app/runtime";
import { NotRead, useOrNone } from "#app/runtime/reading";
import { TenderInvitationScope } from "#sdk/gen/orders/v1/tender_pb";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { tenderInvitationsQueryOptions } from "../data/tender-invitation-queries";
import { TenderInvitationList } from "./tender-list";

/** The tenders that run, among the day's orders. They are answered on the marketplace board. */
export function DispatchTenderInvitations({ organizationId }: { organizationId: string }) {
  const t = useTranslations("tenders.invitation");
  const tPage = useTranslations("tenderInvitationPage");
  const router = useDashboardRouter();
  // The day's orders come first.
  const [isOpen, setIsOpen] = useState(false);
  // Asked for even while the group is folded, because the count in the heading needs the list.
  const query = useQuery(tenderInvitationsQueryOptions(organizationId, TenderInvitationScope.OPEN));
  const reading = useOrNone(query, []);
  const { data } = reading;
  // Missing data must be handled before the length is read: it is not the same as an empty list,
  // which removes the heading as well.
  if (!data) return <NotRead of={reading} inline className="pb-3" failed={tPage("offline")} waiting={null} />;
  if (data.length === 0) return null;
  // The tender id is encoded for the query, so an id containing & or # stays one value.
  return (
    <section
      aria-label={t("filter")}
      // A line ends the group: the fleet's own orders follow.
      className="flex flex-col gap-2 pb-3 after:border-trovela-creme-dark after:border-b"
    >
      <h3>
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setIsOpen(!isOpen)}
          className="flex min-h-8 w-full items-center gap-2 rounded-md px-1 font-semibold text-sm outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
        >
          {t("filter")}
          <span className="font-medium text-trovela-grey text-xs tabular-nums">{data.length}</span>
          <ChevronDown aria-hidden="true" className={cn("ms-auto size-4", isOpen && "rotate-180")} />
        </button>
      </h3>
      {isOpen && (
        <TenderInvitationList
          invitations={data}
          onOpen={(tenderId) => router.push(`/fleet/platform?tender=${encodeURIComponent(tenderId)}`)}
        />
      )}
    </section>
  );
}
