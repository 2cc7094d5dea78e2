import type { DeletionBlocker } from "#app/settings/deletion";
import { useLocale, useTranslations } from "#ui/environment";

const TEXTS = {
  system_tenant_membership: "blockedSystemTenant",
  last_owner_shared_organization: "blockedLastOwner",
  delete_workspace_first: "blockedDeleteWorkspaceFirst",
  retention_hold: "blockedRetentionHold",
  manual_closure_required: "blockedManualClosure",
} as const;

/** Names the data for which an organization is kept: "past orders and accounting records". */
export function useHoldsText(): (codes: DeletionBlocker["holdCodes"]) => string {
  const t = useTranslations("settingsPage.accountDeletion.holds");
  const list = new Intl.ListFormat(useLocale(), { type: "conjunction" });
  return (codes) => list.format(codes.map((code) => t(code)));
}

/** Says what stands in the way of a deletion. */
export function useBlockerText(): (blocker: DeletionBlocker) => string {
  const t = useTranslations("settingsPage.accountDeletion.impact");
  const holds = useHoldsText();
  return ({ code, organizationName, holdCodes }) =>
    t(TEXTS[code], { organization: organizationName, holds: holds(holdCodes) });
}
