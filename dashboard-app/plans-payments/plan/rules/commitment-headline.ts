/*
 * Chooses the texts of the plan header from the kind of a fleet's commitment. The caller passes in
 * finished texts, numbers and a date formatter, so the function works from its arguments alone.
 * Fields that a kind does not use are left out of the result, and an unlisted kind gives an empty
 * header.
 */
import type { TmsCommitmentStatus } from "#app/plans-payments/contract";
import type { useTranslations } from "#ui/environment";

type Translator = ReturnType<typeof useTranslations<"billingPage.fleetSubscription.tmsContract">>;

/** What the screen has prepared for the header. */
export type TmsHeaderValues = {
  /** What is left of the free start, and how long one lasts. */
  freeDays: number;
  trialDays: number;
  formatDay: (day: Date | undefined) => string;
  after: string;
  without: string;
  uncommitted: string;
  price: string;
  priceDetail?: string | undefined;
  billing: string;
  /**
   * Read for committed fleets. A free start takes its date from the status instead.
   */
  freeUntil?: Date | undefined;
};

export type TmsHeader = {
  chip?: string | undefined;
  headline?: string | undefined;
  /** In percent. */
  progress?: number | undefined;
  detail?: string | undefined;
  note?: string | undefined;
};

/** Says where a fleet stands with its contract. */
export function tmsCommitmentHeadline(status: TmsCommitmentStatus, t: Translator, values: TmsHeaderValues): TmsHeader {
  const { freeDays, trialDays, formatDay } = values;
  switch (status.kind) {
    case "free_start": {
      const date = formatDay(status.until);
      // Progress is the part already used: 12 of 30 days left give (30 - 12) / 30, so 60 percent.
      // Zero trial days would divide by zero and more days left than a trial lasts would go
      // negative, so neither gets a progress.
      const isShare = trialDays > 0 && freeDays <= trialDays;
      return {
        chip: t("freeStartChip"),
        headline: freeDays > 0 ? t("freeStartLeft", { days: freeDays, date }) : t("stateFreeStart", { date }),
        progress: isShare ? Math.round(((trialDays - freeDays) / trialDays) * 100) : undefined,
        detail: values.after,
        note: values.without,
      };
    }
    case "uncommitted":
      return { headline: values.uncommitted };
    case "committed":
      // A fleet may commit while free days remain; the chip then tells until when. Filtering
      // before the join avoids a leading space when there is no price detail.
      return {
        chip: freeDays > 0 ? t("stateFreeStart", { date: formatDay(values.freeUntil) }) : undefined,
        headline: values.price,
        detail: [values.priceDetail, values.billing].filter(Boolean).join(" "),
      };
    case "cancelling":
      return { headline: t("stateCancelling", { date: formatDay(status.until) }), detail: values.billing };
    case "ended":
      return { headline: t("stateEnded", { date: formatDay(status.on) }) };
    default:
      return {};
  }
}
