/*
 * Reads the recent order issues, sorts them and lists them in a card, one button per issue. The
 * card keeps no state of its own: a click hands the whole issue to onOpen, and the parent decides
 * what happens. While there is no data yet, or reading failed, NotRead takes the card's place.
 */
import { ChevronRight } from "lucide-react";
import { issueUpdatedAt, useRecentOrderIssues } from "#app/orders";
import { DISPLAY_TIME_ZONE } from "#app/runtime";
import { NotRead, useOrNone } from "#app/runtime/reading";
import { CaseStatusBadge, sortSupportCases, useIssueTypeLabel } from "#app/support-chat/cases";
import type { OrderIssue } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { HelpCard } from "./help-card";

type OpenCase = (issue: OrderIssue) => void;

/** What support is looking after. Where that is nothing, there is nothing to show. */
export function SupportCasesCard({ onOpen }: { onOpen: OpenCase }) {
  const t = useTranslations("helpSupport");
  const tIssues = useTranslations("orderSheet.issues");
  const reading = useOrNone(useRecentOrderIssues(), null);
  // Three outcomes must stay apart. Undefined data stays undefined and leads to NotRead; null
  // passes through as null and, like an empty list, shows nothing; otherwise there is a sorted
  // list. Testing for falsy values in the next line would mix up the first two.
  const cases = reading.data && sortSupportCases(reading.data.issues);
  if (cases === undefined) return <NotRead of={reading} panel failed={tIssues("loadFailed")} waiting={null} />;
  if (!cases?.length) return null;
  return (
    <HelpCard title={t("supportCases")}>
      <ul className="divide-y">
        {cases.map((issue) => (
          <SupportCaseRow key={issue.id} issue={issue} onOpen={onOpen} />
        ))}
      </ul>
    </HelpCard>
  );
}

/**
 * The date is shown in the dashboard's fixed time zone, so it does not depend on the device's
 * setting. An issue without an update time gets no date, and one without a note gets no second
 * line.
 */
function SupportCaseRow({ issue, onOpen }: { issue: OrderIssue; onOpen: OpenCase }) {
  const typeLabel = useIssueTypeLabel();
  const date = issueUpdatedAt(issue)?.toLocaleDateString(useLocale(), {
    timeZone: DISPLAY_TIME_ZONE,
    day: "2-digit",
    month: "2-digit",
    year: "numeric",
  });
  return (
    <li>
      <button
        type="button"
        onClick={() => onOpen(issue)}
        className="flex min-h-15 w-full items-center gap-3 px-5 py-3 text-start outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset"
      >
        <span className="flex min-w-0 flex-1 flex-col gap-0.5">
          <span className="flex flex-wrap items-center gap-2">
            <CaseStatusBadge status={issue.supportStatus} />
            <span className="font-medium">{typeLabel(issue.issueType)}</span>
          </span>
          {issue.note && <span className="truncate text-trovela-grey">{issue.note}</span>}
        </span>
        {date && <time className="shrink-0 text-trovela-grey text-xs tabular-nums">{date}</time>}
        <ChevronRight aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
      </button>
    </li>
  );
}
