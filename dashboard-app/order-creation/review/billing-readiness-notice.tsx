/*
 * Turns a billing-readiness value into an amber notice, or into nothing when the rule has nothing
 * to say. The rule picks the sentence and the missing fields; the component translates the field
 * names, joins them and puts them into that sentence. The button needs both the right to manage
 * and a handler.
 */
import { joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { billingReadinessNotice } from "../rules/billing-readiness";

type BillingReadinessNoticeProps = {
  canManage: boolean;
  /**
   * Taken from the rule's own first parameter, so a change to the rule shows up here as a type
   * error.
   */
  readiness: Parameters<typeof billingReadinessNotice>[0];
  onReview?: (() => void) | undefined;
};

/**
 * A fixed id, so a page can hold one such notice at a time.
 */
const TITLE_ID = "buyer-billing-readiness-title";

/** Says what a business has to add before it can get invoices. */
export function BillingReadinessNotice({ canManage, readiness, onReview }: BillingReadinessNoticeProps) {
  const t = useTranslations("dashboardOrderConfirm.billingReadiness");
  const notice = billingReadinessNotice(readiness, { canManage });
  if (!notice) return null;
  const fields = joinWords(notice.fieldKeys.map((key) => t(key)));
  return (
    <aside
      aria-labelledby={TITLE_ID}
      className="rounded-2xl border border-amber-border bg-amber-surface p-4 text-amber-strong text-sm"
    >
      <h3 id={TITLE_ID} className="font-semibold">
        {t("title")}
      </h3>
      <p className="mt-1">{t(notice.textKey, { fields })}</p>
      {canManage && onReview && (
        <Button variant="outline" size="chat" className="mt-3" onClick={onReview}>
          {t("action")}
        </Button>
      )}
    </aside>
  );
}
