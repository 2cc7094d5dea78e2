/*
 * Shows above a support conversation which case it concerns, with the type and status of the issue
 * and a chip for the order. Order and issue are read separately, so each part fills in when its
 * own data arrives, and a general title stands in for the type until then.
 */
import { Package } from "lucide-react";
import { useOrderDetail, useOrderIssue } from "#app/orders";
import { DashboardLink, useDashboardLocation } from "#app/runtime";
import { CaseStatusBadge, useIssueTypeLabel } from "#app/support-chat/cases";
import { OrderContextHeading } from "#app/support-chat/messages/components";
import { useTranslations } from "#ui/environment";
import type { SupportCaseContext } from "../session";

const ordersPathOf = (pathname: string): string => {
  // Keeps the user in the workspace he is in: a path below `/fleet` leads to `/fleet/orders`, and
  // one outside both workspaces to `/orders`.
  const workspace = ["/fleet", "/business"].find((prefix) => pathname.startsWith(prefix)) ?? "";
  return `${workspace}/orders`;
};

/** Which case of which order a conversation with support is about. */
export function SupportCaseContextCard({ issueId, orderId }: SupportCaseContext) {
  const t = useTranslations("helpSupport");
  const tChat = useTranslations("supportChat");
  const typeLabel = useIssueTypeLabel();
  const { pathname } = useDashboardLocation();
  const order = useOrderDetail(orderId).data?.order;
  const issue = useOrderIssue(orderId, issueId).data?.issue;
  // A missing address drops out together with its arrow, so a lone pickup shows just itself and an
  // unread order gives an empty label.
  const route = [order?.pickup?.address, order?.dropoff?.address].filter(Boolean).join(" → ");
  // An empty order id leaves no chip, and then no box is drawn for it either.
  const chip = orderId && (
    <span className="flex min-w-0 items-center gap-2.5">
      <Package aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
      <span className="min-w-0">
        <OrderContextHeading heading={tChat("orderContextChip")} orderId={orderId} label={route} statusLabel="" />
      </span>
    </span>
  );
  // Shared by the link and the plain box, so the chip keeps its shape when the order arrives and
  // the box becomes a link. Until then the chip needs nothing but the id.
  const chipClass = "block rounded-lg bg-trovela-surface px-3 py-2";
  return (
    <aside aria-label={t("caseSheet.title")} className="flex flex-col gap-2 border-b bg-white p-4 text-sm">
      <p className="flex items-center gap-2 font-medium">
        {issue ? typeLabel(issue.issueType) : t("caseSheet.title")}
        {issue && <CaseStatusBadge status={issue.supportStatus} />}
      </p>
      {order ? (
        <DashboardLink
          href={`${ordersPathOf(pathname)}?orderId=${encodeURIComponent(orderId)}`}
          aria-label={t("orderHelpViewOrder")}
          className={`${chipClass} outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue`}
        >
          {chip}
        </DashboardLink>
      ) : (
        chip && <div className={chipClass}>{chip}</div>
      )}
    </aside>
  );
}
