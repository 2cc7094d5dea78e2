/*
 * Turns the platform's answer about giving an order back into one of four views, with amounts and
 * times already written out for the locale. The cases are tried in a fixed order: a positive fee
 * wins whatever the outcome says, then a warning, then a free release, and what remains becomes
 * "none". Reasons and fee bases stay keys, to be translated where the view is shown.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { DISPLAY_TIME_ZONE, formatMoneyValue, formatZonedDateKey, platformDate, refusedFor } from "#app/runtime";
import {
  CancellationFeeOutcome,
  CancellationFeeReason,
  type ReleaseConsequence,
  ReleaseFeeBasis,
} from "#sdk/gen/orders/v1/order_pb";

/**
 * A reason without an entry here, such as NOT_COVERED, becomes "unknown" in the fee view.
 */
const reasonKeys = {
  [CancellationFeeReason.JUST_ACCEPTED]: "just_accepted",
  [CancellationFeeReason.BEFORE_WINDOW]: "before_window",
  [CancellationFeeReason.SHORT_NOTICE]: "short_notice",
  [CancellationFeeReason.VERY_SHORT_NOTICE]: "very_short_notice",
  [CancellationFeeReason.AT_PICKUP]: "at_pickup",
  [CancellationFeeReason.EVIDENCE_AT_PICKUP]: "evidence_at_pickup",
  [CancellationFeeReason.NO_SHOW]: "no_show",
} as const;

const basisKeys = {
  [ReleaseFeeBasis.UNSPECIFIED]: "unknown",
  [ReleaseFeeBasis.CUSTOMER_FARE]: "fare",
  [ReleaseFeeBasis.CARRIER_PRICE]: "earnings",
} as const;

export type ReleaseFeeView =
  | { kind: "none" }
  | {
      kind: "fee";
      fee: string;
      /**
       * Basis points as a percentage with at most two decimals: 1_250 / 10_000 is 0.125, which
       * en-GB writes as 12.5%.
       */
      share: string;
      basis: string;
      /** Keys of the texts that explain the fee. */
      reason: (typeof reasonKeys)[keyof typeof reasonKeys] | "unknown";
      /**
       * Indexing by the whole enum makes the type check fail when a basis is missing from
       * basisKeys.
       */
      feeBasis: (typeof basisKeys)[ReleaseFeeBasis];
      minimum: string;
      maximum: string;
    }
  | { kind: "warning"; nextTimeFee?: string }
  | { kind: "free"; freeUntil?: string; feeFrom?: string; feeWhenFreeEnds: boolean };

/** What it means for a fleet to give an order back, ready to be read. */
export function releaseFeeView(
  consequence: ReleaseConsequence | null | undefined,
  locale: string,
  now = platformDate(),
): ReleaseFeeView {
  if (!consequence) return { kind: "none" };
  const { outcome, reason, fee, nextTimeFee, freeUntil, feeFrom } = consequence;
  // Amounts are bigint cents, hence 0n. A fee of zero falls through, so that the outcome decides.
  if (fee && fee.amountCents > 0n) {
    // A missing limit is written as zero, and both limits take the currency of the fee.
    const limit = (money: ReleaseConsequence["fee"]) =>
      formatMoneyValue({ amountCents: money?.amountCents ?? 0n, currency: fee.currency }, locale);
    return {
      kind: "fee",
      fee: formatMoneyValue(fee, locale),
      share: new Intl.NumberFormat(locale, { style: "percent", maximumFractionDigits: 2 }).format(
        consequence.feeBps / 10_000,
      ),
      basis: formatMoneyValue(consequence.feeBasis, locale),
      reason: reasonKeys[reason as keyof typeof reasonKeys] ?? "unknown",
      feeBasis: basisKeys[consequence.feeBasisKind] ?? "unknown",
      minimum: limit(consequence.minimumFee),
      maximum: limit(consequence.maximumFee),
    };
  }
  if (outcome === CancellationFeeOutcome.WARNING) {
    // Without a positive price the spread adds nothing, so the key is absent and not an empty
    // text.
    const isKnown = nextTimeFee && nextTimeFee.amountCents > 0n;
    return { kind: "warning", ...(isKnown && { nextTimeFee: formatMoneyValue(nextTimeFee, locale) }) };
  }
  const isFree = outcome === CancellationFeeOutcome.FREE || outcome === CancellationFeeOutcome.WAIVED;
  // NOT_COVERED is looked at only after fee and warning: a waived release with this reason says
  // nothing, but a positive fee would still be shown.
  if (!isFree || reason === CancellationFeeReason.NOT_COVERED) return { kind: "none" };
  // The end of the free time and the start of the fee are separate messages, so they are compared
  // by seconds and nanos; object identity would never match.
  return {
    kind: "free",
    ...(freeUntil && { freeUntil: momentText(freeUntil, locale, now) }),
    ...(feeFrom && { feeFrom: momentText(feeFrom, locale, now) }),
    feeWhenFreeEnds: Boolean(
      freeUntil && feeFrom && freeUntil.seconds === feeFrom.seconds && freeUntil.nanos === feeFrom.nanos,
    ),
  };
}

/** The time, and the day unless that is today. */
function momentText(moment: Timestamp, locale: string, now: Date): string {
  const date = timestampDate(moment);
  // Both days are taken in the display zone, not in UTC: an hour ahead of UTC, 23:30Z on 2 March
  // already belongs to 3 March.
  const [day, today] = [date, now].map((instant) => formatZonedDateKey(instant, DISPLAY_TIME_ZONE));
  return date.toLocaleString(locale, {
    timeZone: DISPLAY_TIME_ZONE,
    ...(day !== today && { weekday: "short", day: "numeric", month: "short" }),
    hour: "2-digit",
    minute: "2-digit",
    hourCycle: "h23",
  });
}

/** The platform refused because the release has other consequences than the user has seen. */
export const isReleaseConsequenceChanged = (error: unknown): boolean =>
  Boolean(refusedFor(error, "RELEASE_CONSEQUENCE_CHANGED"));
