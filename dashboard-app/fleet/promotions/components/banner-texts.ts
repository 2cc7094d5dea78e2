/*
 * Picks the translated texts for an audience and turns application and proof statuses into a text
 * key and a badge variant. Both status mappings return the same shape and fall back to one shared
 * "unknown" look, so callers need no check for a missing status.
 */
import { PromotionApplicationStatus, PromotionProofStatus } from "#sdk/gen/promotions/v1/promotions_pb";
import { useTranslations } from "#ui/environment";
import type { BadgeProps } from "#ui/foundation";

/** Which texts the workspace speaks with: to a company about its fleet, or to a driver about his vehicle. */
export type BannerCopyScope = "fleetOperations" | "driverOperations";

/** Both scopes have the same keys. */
export const useBannerTexts = (scope: BannerCopyScope) =>
  useTranslations(`promotionsDashboard.${scope}` as "promotionsDashboard.driverOperations");

/**
 * The key is the last part of a translation key, so a new one needs a text as well: "overdue" is
 * read as "proof.overdue" by the fleet driver's card.
 */
type Look<Key extends string> = { key: Key; variant: BadgeProps["variant"] };

/**
 * Without `as const` the key would widen to string and no longer fit the return types below.
 */
const unknown = { key: "unknown", variant: "secondary" } as const;

export function applicationLook(
  status: PromotionApplicationStatus | undefined,
): Look<"approved" | "pending" | "rejected" | "suspended" | "unknown"> {
  switch (status) {
    case PromotionApplicationStatus.APPROVED:
      return { key: "approved", variant: "success" };
    case PromotionApplicationStatus.PENDING:
      return { key: "pending", variant: "warning" };
    case PromotionApplicationStatus.REJECTED:
      return { key: "rejected", variant: "destructive" };
    case PromotionApplicationStatus.SUSPENDED:
      return { key: "suspended", variant: "secondary" };
    // Takes undefined, as when there is no application, and any status not named above.
    default:
      return unknown;
  }
}

export function proofLook(
  status: PromotionProofStatus | undefined,
): Look<"approved" | "pending" | "rejected" | "overdue" | "unknown"> {
  switch (status) {
    case PromotionProofStatus.APPROVED:
      return { key: "approved", variant: "success" };
    case PromotionProofStatus.PENDING:
      return { key: "pending", variant: "warning" };
    case PromotionProofStatus.REJECTED:
      return { key: "rejected", variant: "destructive" };
    case PromotionProofStatus.OVERDUE:
      // Shares its variant with rejected, so the text alone tells the two apart.
      return { key: "overdue", variant: "destructive" };
    default:
      return unknown;
  }
}
