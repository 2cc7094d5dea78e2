/*
 * Renders a warning about the turnover limit, with wording chosen by the notice's status and
 * colour by its tone. The notice also decides which extras appear: a field for the date the
 * business started, a hint about missing receipts, and a button to switch to standard taxation.
 * Saving and switching are left to the parent, whose flags disable the buttons meanwhile.
 * Switching first passes through a confirmation dialog.
 */
import { useState } from "react";
import { useFormatter, useTranslations } from "#ui/environment";
import { DateField } from "#ui/fields";
import { Button, cn } from "#ui/foundation";
import { ConfirmDialog } from "#ui/overlays";
import type { SmallBusinessNotice } from "../rules/small-business-notice";

/**
 * Tests the shape alone, which keeps the save button disabled while the field is empty or
 * incomplete.
 */
const CALENDAR_DAY = /^\d{4}-\d{2}-\d{2}$/;

/**
 * Maps each status to its group of translations. The satisfies clause makes a status without an
 * entry a type error, and as const keeps the literal keys for the translator.
 */
export const SMALL_BUSINESS_NOTICE_KEYS = {
  details_required: "detailsRequired",
  document_review: "documentReview",
  approaching_limit: "approaching",
  ends_next_year: "endsNextYear",
  exceeded: "exceeded",
} as const satisfies Record<SmallBusinessNotice["status"], string>;

type SmallBusinessTurnoverNoticeProps = {
  notice: SmallBusinessNotice;
  switching: boolean;
  onSwitch: () => void;
  savingDetails: boolean;
  /**
   * Without this handler the date field is not shown, even if the notice asks for the date.
   */
  onSaveDetails?: (businessStartedOn: string) => void;
};

/** Tells a small business where it stands against the limit of its tax exemption. */
export function SmallBusinessTurnoverNotice({
  notice,
  switching,
  onSwitch,
  savingDetails,
  onSaveDetails,
}: SmallBusinessTurnoverNoticeProps) {
  const t = useTranslations("fleetMarketplaceReadiness.taxProfile.smallBusinessTurnover");
  const tCommon = useTranslations("common");
  const format = useFormatter();
  // Read from the notice at mounting; a later notice does not overwrite what has been typed.
  const [startedOn, setStartedOn] = useState(notice.businessStartedOn);
  const [isAsking, setAsking] = useState(false);
  // The founding year has its own wording for the approaching limit; with other statuses the flag
  // makes no difference.
  const isFoundingYear = notice.status === "approaching_limit" && notice.foundingYear;
  const key = isFoundingYear ? "approachingFoundingYear" : SMALL_BUSINESS_NOTICE_KEYS[notice.status];
  // Cuts the cents off instead of rounding, so an amount just below a limit is not shown as having
  // reached it: 1,999,999 cents become 19,999 euros, not 20,000.
  const euros = (cents: number) =>
    format.number(Math.trunc(cents / 100), { style: "currency", currency: "EUR", maximumFractionDigits: 0 });
  const values = {
    // A year is no amount: it has no thousands separator.
    year: String(notice.year),
    nextYear: String(notice.year + 1),
    amount: euros(notice.netCents),
    limit: euros(notice.limitCents),
    currentLimit: euros(notice.currentYearLimitCents),
  };

  return (
    <section
      data-testid="small-business-turnover-notice"
      className={cn(
        "flex flex-col items-start gap-2 rounded-xl border p-4 text-sm",
        notice.tone === "critical" ? "border-red-border bg-red-surface" : "border-amber-border bg-amber-surface",
      )}
    >
      <p className="font-semibold">{t(`${key}.title`, values)}</p>
      <p>{t(`${key}.body`, values)}</p>
      <p className="text-trovela-grey text-xs">{t("lowerBound")}</p>
      {notice.needsBusinessStartDate && onSaveDetails && (
        <div className="flex flex-wrap items-end gap-3">
          <DateField size="sm" label={t("businessStartedOn")} value={startedOn} onChange={setStartedOn} />
          <Button
            size="chat"
            className="h-10"
            disabled={savingDetails || !CALENDAR_DAY.test(startedOn)}
            onClick={() => onSaveDetails(startedOn)}
          >
            {t("saveDetails")}
          </Button>
        </div>
      )}
      {notice.unresolvedDocumentCount > 0 && <p>{t("missingReceipts")}</p>}
      {notice.canSwitchToStandard && (
        <Button size="chat" disabled={switching} onClick={() => setAsking(true)}>
          {t("switch")}
        </Button>
      )}
      <ConfirmDialog
        open={isAsking}
        title={t("confirmTitle")}
        description={t("confirmBody")}
        cancelLabel={tCommon("cancel")}
        confirmLabel={t("confirm")}
        isPending={switching}
        onConfirm={() => {
          // Starts the switch and closes the dialog without waiting for the result. From then on
          // the switching flag keeps the button disabled.
          onSwitch();
          setAsking(false);
        }}
        onClose={() => setAsking(false)}
      />
    </section>
  );
}
