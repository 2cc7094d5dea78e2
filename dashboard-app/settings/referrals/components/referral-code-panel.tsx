/*
 * Shows a user's referral code and share link as two buttons that copy their text. The panel picks
 * between loading, no code and code, and adds the fitting confirmation to each copy. The field
 * below it knows only its text and whether the copy worked, and keeps its own short-lived check
 * mark.
 */
import { Check, Copy } from "lucide-react";
import { useEffect, useState } from "react";
import { type ReferralCode, ReferralCodeStatus } from "#sdk/gen/referrals/v1/referrals_pb";
import { Badge, cn, Skeleton } from "#ui/foundation";
import type { ReferralTranslator } from "./referral-translator";

const COPIED_MS = 1200;

/**
 * Only states with a text of their own are listed. An active code gets no badge, and any other
 * state falls back to "unknown".
 */
const statusKeys = new Map([
  [ReferralCodeStatus.EXPIRED, "expired"],
  [ReferralCodeStatus.DEACTIVATED, "inactive"],
] as const);

/**
 * Resolves to true if the text was copied; the check mark depends on it.
 */
type CopyText = (text: string, confirmation: string) => Promise<boolean>;

type ReferralCodePanelProps = {
  t: ReferralTranslator;
  code: ReferralCode | undefined;
  /**
   * While undefined, the field shows "-" and a click copies nothing.
   */
  link: string | undefined;
  isLoading: boolean;
  onCopy: CopyText;
};

/** The user's code and link, to be copied by themselves. */
export function ReferralCodePanel({ t, code, link, isLoading, onCopy }: ReferralCodePanelProps) {
  function content() {
    // Has to come before the test for a code, or a code that is still loading would be shown as
    // none.
    if (isLoading) {
      return (
        <>
          <Skeleton className="h-14 w-full" />
          <Skeleton className="h-14 w-full" />
        </>
      );
    }
    if (!code) {
      return (
        <div>
          <h3 className="font-medium text-label">{t("codeLabel")}</h3>
          <p className="text-trovela-grey">{t("none")}</p>
        </div>
      );
    }
    return (
      <>
        <CopyField
          label={t("codeLabel")}
          value={code.code}
          isLarge
          onCopy={(text) => onCopy(text, t("toast.codeCopied"))}
        >
          {code.status !== ReferralCodeStatus.ACTIVE && (
            <Badge variant="outline">{t(`codeStatus.${statusKeys.get(code.status as never) ?? "unknown"}`)}</Badge>
          )}
        </CopyField>
        <CopyField label={t("shareLinkLabel")} value={link} onCopy={(text) => onCopy(text, t("toast.linkCopied"))} />
        <p className="text-sm text-trovela-grey">{t("reusableHint")}</p>
      </>
    );
  }
  return (
    <section className="flex flex-col gap-4 rounded-2xl border border-trovela-creme bg-white p-5">{content()}</section>
  );
}

type CopyFieldProps = {
  label: string;
  value: string | undefined;
  isLarge?: boolean;
  onCopy: (text: string) => Promise<boolean>;
  children?: React.ReactNode;
};

function CopyField({ label, value, isLarge = false, onCopy, children }: CopyFieldProps) {
  // The time of the last copy, or 0 when the check mark is not shown. A time rather than a flag
  // lets a second copy start the wait again.
  const [copiedAt, setCopiedAt] = useState(0);
  useEffect(() => {
    if (!copiedAt) return;
    const timer = setTimeout(() => setCopiedAt(0), COPIED_MS);
    // Clears the timer of an earlier copy, and the one still running on unmount. After copies at
    // 5000 and 5800 ms the check mark goes at about 7000, not at 6200.
    return () => clearTimeout(timer);
  }, [copiedAt]);
  const Icon = copiedAt ? Check : Copy;
  return (
    <div>
      <p className="mb-1 flex items-center gap-2 font-medium text-label">
        {label}
        {children}
      </p>
      <button
        type="button"
        aria-label={`${label}: ${value || "-"}`}
        onClick={async () => {
          // The mark appears only after the copy has succeeded; an empty value never reaches
          // onCopy.
          if (value && (await onCopy(value))) setCopiedAt(performance.now());
        }}
        className={cn(
          "flex w-full items-center gap-2 rounded-lg border-2 border-trovela-creme px-3 py-2 text-start",
          "outline-none hover:border-trovela-navy focus-visible:border-trovela-navy",
          isLarge ? "font-mono font-semibold text-xl" : "text-sm",
        )}
      >
        <span className="min-w-0 flex-1 truncate">{value || "-"}</span>
        <Icon aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
      </button>
    </div>
  );
}
