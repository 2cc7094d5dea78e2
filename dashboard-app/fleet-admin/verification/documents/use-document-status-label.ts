/*
 * Turns a paper's state and last day into one translated phrase. The hook binds the translations
 * and a UTC date format, then returns a plain function, so a caller can label several papers
 * without calling more hooks.
 */
import type { DocumentPageState } from "#app/fleet-admin/company";
import { useDateFormats } from "#app/runtime";
import { daysUntilValidUntil } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";

/** Says in a few words how far a paper is. */
export function useDocumentStatusLabel() {
  const t = useTranslations("fleetChecks.documents");
  const utcDates = useDateFormats("UTC");
  // Read as UTC midnight and formatted in UTC, so 2025-03-01 stays the first of March in every
  // time zone.
  const dayOf = (day: string | null) => (day ? utcDates.date(new Date(`${day}T00:00:00Z`)) : "");

  return (
    { state, validUntil }: Pick<DocumentPageState, "state" | "validUntil">,
    { optional = false }: { optional?: boolean } = {},
  ): string => {
    const date = dayOf(validUntil);
    // Added where the state alone does not tell whether the day has passed. Zero days left still
    // reads as valid; only a negative count reads as expired.
    const validity = () => {
      if (!validUntil) return "";
      return ` · ${daysUntilValidUntil(validUntil) < 0 ? t("status.expired", { date }) : t("status.valid", { date })}`;
    };
    switch (state) {
      case "missing":
        return optional ? t("optional") : t("status.missing");
      case "scanning":
        return t("status.scanning");
      case "scan_failed":
        return t("status.scanFailed");
      case "uploaded":
        return t("status.uploaded") + validity();
      case "declined":
        return t("status.declined");
      case "valid":
        return validUntil ? t("status.valid", { date }) : t("status.validOpen");
      case "expiring":
        return t("status.expiring", { date });
      case "expired":
        return t("status.expired", { date });
      case "renewal_in_review":
        return t("status.renewalInReview") + validity();
      case "renewal_declined":
        return t("status.renewalDeclined") + validity();
    }
  };
}
