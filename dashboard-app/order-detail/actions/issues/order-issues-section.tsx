import { ChevronDown, MessageCircle } from "lucide-react";
import { useState } from "react";
import {
  issueUpdatedAt,
  ORDER_ISSUE_STATUS_KEYS,
  ORDER_ISSUE_STATUS_TONES,
  ORDER_ISSUE_TYPE_KEYS,
  useOrderIssues,
} from "#app/order-detail";
import { DISPLAY_TIME_ZONE } from "#app/runtime";
import { type OrderIssue, OrderIssueReporter } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, Spinner } from "#ui/foundation";
import { ReportIssueDialog } from "./report-issue-dialog";

type OrderIssuesSectionProps = {
  orderId: string;
  canReport: boolean;
  /** Each time it rises somebody wants to report something. */
  reportRequestNonce?: number;
};

const badgeVariants = { muted: "outline", blue: "info", amber: "warning", green: "success" } as const;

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
  const tCommon = useTranslations("common");
  const [isReporting, setReporting] = useState(false);
  const [isOpen, setOpen] = useState(false);
  const [answeredNonce, setAnsweredNonce] = useState(0);
  if (reportRequestNonce !== answeredNonce) {
    setAnsweredNonce(reportRequestNonce);
    if (reportRequestNonce > 0) {
      setOpen(true);
      setReporting(canReport);
    }
  }
  const { data, isLoading, isError, isFetching, refetch } = useOrderIssues(orderId, { enabled: isOpen || isReporting });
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
          className="size-3.5 -rotate-90 transition-transform group-open/issues:rotate-0"
        />
        {t("title")}
      </summary>
      <div className="flex flex-col items-start gap-3 pt-3">
        {isLoading && (
          <p role="status" className="flex items-center gap-2 text-trovela-grey">
            <Spinner className="size-4" />
            {t("loading")}
          </p>
        )}
        {isError && !data && (
          <div role="alert" className="flex flex-wrap items-center gap-3 text-destructive">
            {t("loadFailed")}
            <Button variant="outline" size="chat" disabled={isFetching} onClick={() => refetch()}>
              {tCommon("retry")}
            </Button>
          </div>
        )}
        {data && issues.length === 0 && <p className="text-trovela-grey">{t("empty")}</p>}
        {issues.length > 0 && (
          <ul className="w-full rounded-lg border [&>*+*]:border-t">
            {issues.map((issue) => (
              <IssueEntry key={issue.id} issue={issue} />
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
        onReported={() => setOpen(true)}
      />
    </details>
  );
}

function IssueEntry({ issue }: { issue: OrderIssue }) {
  const t = useTranslations("orderSheet.issues");
  const locale = useLocale();
  const date = issueUpdatedAt(issue)?.toLocaleDateString(locale, {
    timeZone: DISPLAY_TIME_ZONE,
    day: "2-digit",
    month: "2-digit",
    year: "numeric",
  });
  return (
    <li className="flex flex-col gap-1 px-3 py-2.5">
      <div className="flex items-center gap-2">
        <span className="font-medium">{t(`type.${ORDER_ISSUE_TYPE_KEYS[issue.issueType] ?? "other"}`)}</span>
        {issue.linkedConversationId && (
          <MessageCircle role="img" aria-label={t("hasConversation")} className="size-4 text-trovela-grey" />
        )}
        <Badge variant={badgeVariants[ORDER_ISSUE_STATUS_TONES[issue.supportStatus] ?? "muted"]} className="ms-auto">
          {t(`status.${ORDER_ISSUE_STATUS_KEYS[issue.supportStatus] ?? "submitted"}`)}
        </Badge>
      </div>
      {issue.note && <p className="line-clamp-2 break-words">{issue.note}</p>}
      <p className="text-trovela-grey text-xs">
        {[t(`reporter.${reporterKeys[issue.reporter] ?? "unknown"}`), date].filter(Boolean).join(" · ")}
      </p>
    </li>
  );
}
