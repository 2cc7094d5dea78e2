/*
 * Shows the status and type of a reported issue in the user's language. Both look up a translation
 * key in the tables of the orders module and fall back to a general one for values the tables
 * lack.
 */
import { ORDER_ISSUE_STATUS_KEYS, ORDER_ISSUE_STATUS_TONES, ORDER_ISSUE_TYPE_KEYS } from "#app/orders";
import type { OrderIssueSupportStatus, OrderIssueType } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";

const badgeVariants = { muted: "outline", blue: "info", amber: "warning", green: "success" } as const;

/** How far support has come with a case. */
export function CaseStatusBadge({ status, className }: { status: OrderIssueSupportStatus; className?: string }) {
  // An unknown status reads as "submitted" in the muted tone, hence as an outline badge.
  const t = useTranslations("orderSheet.issues.status");
  return (
    <Badge variant={badgeVariants[ORDER_ISSUE_STATUS_TONES[status] ?? "muted"]} className={className}>
      {t(ORDER_ISSUE_STATUS_KEYS[status] ?? "submitted")}
    </Badge>
  );
}

export function useIssueTypeLabel(): (type: OrderIssueType) => string {
  const t = useTranslations("orderSheet.issues.type");
  return (type) => t(ORDER_ISSUE_TYPE_KEYS[type] ?? "other");
}
