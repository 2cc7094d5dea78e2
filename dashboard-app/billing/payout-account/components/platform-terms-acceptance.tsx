/*
 * Renders the request to accept the payout terms from a version and a state that its caller owns;
 * it sends nothing itself and hands a click on to `onAccept`. The trimmed version steers the
 * section: with one, the text and its link to that version appear, and with a blank one an error
 * stands in their place and the button stays disabled. `copy` picks the wording.
 */
import type { PlatformTermsIssue } from "#app/billing/payout-destinations";
import { ReadinessFieldError } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { platformTermsLinkRenderer } from "./platform-terms-link";

type PlatformTermsAcceptanceProps = {
  version: string;
  issue: PlatformTermsIssue | null;
  pending: boolean;
  disabled?: boolean;
  onAccept: () => void;
  /** On its own, or inside another form. */
  copy: "sheet" | "update";
};

/** Asks to accept the terms under which the platform pays out. */
export function PlatformTermsAcceptance({
  version: given,
  issue,
  pending,
  disabled = false,
  onAccept,
  copy,
}: PlatformTermsAcceptanceProps) {
  // The sheet has wording of its own only for the `failed` issue; other issues come from
  // `termsUpdate` in both copies.
  const t = useTranslations("payoutBank");
  const tTerms = useTranslations("payoutTerms");
  // A version of " " becomes "", which is falsy and so counts as missing below.
  const version = given.trim();
  const isUpdate = copy === "update";
  const values = { version, terms: platformTermsLinkRenderer(version) };
  return (
    <section className="flex flex-col items-start gap-3 rounded-xl border border-trovela-creme-dark bg-white p-4 text-sm">
      {isUpdate && <h3 className="font-semibold text-base">{t("termsUpdate.title")}</h3>}
      {version && <p>{isUpdate ? t.rich("termsUpdate.body", values) : tTerms.rich("sheet.body", values)}</p>}
      {issue && (
        <ReadinessFieldError>
          {issue === "failed" && !isUpdate ? tTerms("sheet.failed") : t(`termsUpdate.${issue}`)}
        </ReadinessFieldError>
      )}
      {!version && <ReadinessFieldError>{t("termsUpdate.unavailable")}</ReadinessFieldError>}
      <Button size="chat" className="h-10" disabled={pending || disabled || !version} onClick={onAccept}>
        {isUpdate ? t("termsUpdate.accept") : tTerms("sheet.accept")}
      </Button>
    </section>
  );
}
