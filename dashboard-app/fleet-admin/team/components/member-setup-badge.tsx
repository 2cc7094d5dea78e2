import { useTranslations } from "#ui/environment";
import type { MemberSetupEntry } from "../data/member-setup-client";

type MemberSetupBadgeProps = { entry: MemberSetupEntry | undefined; onClick: () => void };

/** Marks a member whose account is not finished, and leads to the reminder. */
export function MemberSetupBadge({ entry, onClick }: MemberSetupBadgeProps) {
  const t = useTranslations("fleetMemberSetup");
  if (!entry) return null;
  return (
    <button
      type="button"
      onClick={(event) => {
        // The row below opens the member.
        event.stopPropagation();
        onClick();
      }}
      className="flex shrink-0 flex-col rounded-md border border-amber-border bg-amber-surface px-2 py-0.5 text-start text-amber-strong text-xs leading-4 outline-none hover:bg-amber-bg focus-visible:ring-2 focus-visible:ring-trovela-blue"
    >
      <span className="font-semibold">{t("badge")}</span>
      <span className="underline">{t(entry.canRemind ? "remindNow" : "viewSetup")}</span>
    </button>
  );
}
