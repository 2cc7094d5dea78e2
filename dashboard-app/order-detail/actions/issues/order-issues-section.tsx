/*
 * Renders a collapsible list of an order's issues, a dialog to report a new one and a sheet that
 * shows a single case. The list is queried only while the section is open or the dialog is
 * showing. A parent can open the section from outside by raising reportRequestNonce, which is
 * compared during render with the last value handled. A finished report opens the section and then
 * the sheet of the new issue.
 */
import { ChevronDown, MessageCircle } from "lucide-react";
import { useState } from "react";
import { issueUpdatedAt, useOrderIssues } from "#app/orders";
import { createLazyClientComponent, DISPLAY_TIME_ZONE } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { CaseStatusBadge, useIssueTypeLabel } from "#app/support-chat/cases";
import { type OrderIssue, OrderIssueReporter } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { ReportIssueDialog } from "./report-issue-dialog";

/**
 * The sheet's code sits behind a dynamic import, and the component is rendered only after a case
 * has been picked.
 */
const SupportCaseSheet = createLazyClientComponent(
  async () => (await import("#app/support-chat/cases/overlays")).SupportCaseSheet,
);

type OrderIssuesSectionProps = {
  orderId: string;
  canReport: boolean;
  /** Each time it rises somebody wants to report something. */
  reportRequestNonce?: number;
};

/**
 * The last part of a translation key for each reporter. A number that is not in this map falls
 * back to "unknown" where it is read.
 */
const reporterKeys = {
  [OrderIssueReporter.UNSPECIFIED]: "unknown",
  [OrderIssueReporter.CUSTOMER]: "customer",
  [OrderIssueReporter.DRIVER]: "driver",
  [OrderIssueReporter.DISPATCHER]: "fleet",
  [OrderIssueReporter.SYSTEM]: "system",
} as const;

/** What has gone wrong with an order, and the way to tell support. */
export function OrderIssuesSection({ orderId, canReport, reportRequestNonce = 0 }: OrderIssuesSectionProps) {
  const t = useTranslations("orderSheet.issues");
  const [isReporting, setReporting] = useState(false);
  const [isOpen, setOpen] = useState(false);
  /** Stays known while its sheet closes. */
  const [shownCase, setShownCase] = useState({ id: "", isOpen: false });
  // The id is also the sheet's key, so another case mounts a fresh sheet, while closing changes
  // isOpen alone and keeps the id.
  const showCase = (id: string) => setShownCase({ id, isOpen: true });
  const [answeredNonce, setAnsweredNonce] = useState(0);
  // State is set during render, so React renders again at once with the new values. The nonce has
  // to be stored here, or the test would stay true and the component would render without end.
  // When it goes from 0 to 1, 1 is stored and the section opens, and the next pass finds both
  // equal. A component mounted with 1 opens straight away, because the stored value starts at 0.
  if (reportRequestNonce !== answeredNonce) {
    setAnsweredNonce(reportRequestNonce);
    if (reportRequestNonce > 0) {
      setOpen(true);
      // Without the right to report, the section still opens but the dialog stays shut.
      setReporting(canReport);
    }
  }
  const query = useOrderIssues(orderId, { enabled: isOpen || isReporting });
  const { data } = query;
  const hasFailed = hasFailedToLoad(query);
  const issues = data?.issues ?? [];

  return (
    <details
      open={isOpen}
      onToggle={({ currentTarget }) => setOpen(currentTarget.open)}
      className="group/issues border-t px-6 py-4 text-sm"
    >
      <summary className="flex cursor-pointer list-none items-center gap-1.5 rounded-sm font-semibold text-caps text-trovela-grey uppercase outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue [&::-webkit-details-marker]:hidden">
        <ChevronDown
          aria-hidden="true"
          className="size-3.5 -rotate-90 transition-transform group-open/issues:rotate-0 rtl:not-group-open/issues:rotate-90"
        />
        {t("title")}
      </summary>
      <div className="flex flex-col items-start gap-3 pt-3">
        {query.isLoading && !hasFailed && (
          <p role="status" className="flex items-center gap-2 text-trovela-grey">
            <Spinner className="size-4" />
            {t("loading")}
          </p>
        )}
        {hasFailed && <LoadFailure inline message={t("loadFailed")} onRetry={query.refetch} />}
        {data && issues.length === 0 && <p className="text-trovela-grey">{t("empty")}</p>}
        {issues.length > 0 && (
          <ul className="w-full rounded-lg border [&>*+*]:border-t">
            {issues.map((issue) => (
              <IssueEntry key={issue.id} issue={issue} onOpen={() => showCase(issue.id)} />
            ))}
          </ul>
        )}
        {canReport && (
          <Button variant="outline" size="chat" onClick={() => setReporting(true)}>
            {t("reportCta")}
          </Button>
        )}
      </div>
      <ReportIssueDialog
        open={isReporting}
        onOpenChange={setReporting}
        orderId={orderId}
        onReported={(issueId) => {
          // The form has closed its dialog by now, so the open section is what keeps the list's
          // query enabled.
          setOpen(true);
          showCase(issueId);
        }}
      />
      {shownCase.id && (
        <SupportCaseSheet
          key={shownCase.id}
          orderId={orderId}
          issueId={shownCase.id}
          open={shownCase.isOpen}
          onOpenChange={(open) => setShownCase({ ...shownCase, isOpen: open })}
        />
      )}
    </details>
  );
}

/**
 * The button is empty and stretched over the whole entry, so a click anywhere opens the case. The
 * text lies outside it, which is why the button needs its own aria-label.
 */
function IssueEntry({ issue, onOpen }: { issue: OrderIssue; onOpen: () => void }) {
  const t = useTranslations("orderSheet.issues");
  const typeLabel = useIssueTypeLabel();
  const locale = useLocale();
  // The fixed time zone keeps the day the same whatever zone the viewer's device is in. An issue
  // without a time gives undefined.
  const date = issueUpdatedAt(issue)?.toLocaleDateString(locale, {
    timeZone: DISPLAY_TIME_ZONE,
    day: "2-digit",
    month: "2-digit",
    year: "numeric",
  });
  return (
    <li className="relative flex flex-col gap-1 px-3 py-2.5 first:rounded-t-lg last:rounded-b-lg hover:bg-trovela-surface">
      <button
        type="button"
        aria-label={t("openCase")}
        onClick={onOpen}
        className="absolute inset-0 rounded-[inherit] outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
      />
      <div className="flex items-center gap-2">
        <span className="font-medium">{typeLabel(issue.issueType)}</span>
        {issue.linkedConversationId && (
          <MessageCircle role="img" aria-label={t("hasConversation")} className="size-4 text-trovela-grey" />
        )}
        <CaseStatusBadge status={issue.supportStatus} className="ms-auto" />
      </div>
      {issue.note && <p className="line-clamp-2 break-words">{issue.note}</p>}
      <p className="text-trovela-grey text-xs">
        {joinFacts([t(`reporter.${reporterKeys[issue.reporter] ?? "unknown"}`), date])}
      </p>
    </li>
  );
}
