/*
 * Shows a strip that counts open invitations and members with unfinished accounts, with links that
 * open the two lists, and reports a failed load with a link to try again. It renders nothing when
 * there is nothing to count and no error.
 */
import { CircleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";

type MemberSetupNoticeProps = {
  count: number;
  invitationCount?: number;
  /**
   * The link to the invitations needs this handler as well as a count above zero.
   */
  onOpenInvitations?: () => void;
  onOpenReminders: () => void;
  error?: unknown;
  onRetry: () => void;
};

/**
 * Called as a function inside conditions, not rendered as a component, so it must stay free of
 * hooks.
 */
const link = (label: ReactNode, onClick: () => void) => (
  <button
    type="button"
    onClick={onClick}
    className="rounded-sm font-semibold underline underline-offset-2 outline-none hover:no-underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
  >
    {label}
  </button>
);

/** One line on who is still on the way into the fleet. */
export function MemberSetupNotice({
  count,
  invitationCount = 0,
  onOpenInvitations,
  onOpenReminders,
  error,
  onRetry,
}: MemberSetupNoticeProps) {
  const t = useTranslations("fleetMemberSetup");
  // An error keeps the strip up even with both counts at zero, or there would be no place to retry
  // from.
  if (count === 0 && invitationCount === 0 && !error) return null;
  return (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1 rounded-xl border border-amber-border bg-amber-surface px-4 py-2.5 text-amber-strong text-sm">
      <CircleAlert aria-hidden="true" className="size-4 shrink-0" />
      {invitationCount > 0 &&
        onOpenInvitations &&
        link(t("pendingInvitations", { count: invitationCount }), onOpenInvitations)}
      {count > 0 && invitationCount > 0 && <span aria-hidden="true">·</span>}
      {count > 0 && (
        <>
          <span>{t("pendingMembers", { count })}</span>
          {link(t("viewReminders"), onOpenReminders)}
        </>
      )}
      {Boolean(error) && (
        <>
          <span role="alert">{t("errors.load")}</span>
          {link(t("retry"), onRetry)}
        </>
      )}
    </div>
  );
}
