/*
 * Lists the people who came by a user's referral code, one card each, with status, dates, progress
 * and reward. The panel decides between loading, failure, an empty list and the cards. Each card
 * gets its status key, timings and delivery from the referral rules and only words and draws them.
 * Progress is a bar in percent if the rules give a summary for the use, and otherwise a row of
 * stages derived from the status key.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { Check } from "lucide-react";
import { dateFormats, formatMoney } from "#app/runtime";
import { type ReferralUse, ReferralUseStatus } from "#sdk/gen/referrals/v1/referrals_pb";
import { useLocale } from "#ui/environment";
import { Badge, type BadgeProps, cn, Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import type { useReferralProgram } from "../data/use-referral-program";
import {
  type ReferralProgressItem,
  type ReferralUseStatusKey,
  referralProgressSummary,
  referralUseChangedAt,
  referralUseStatusKey,
  referralUseTimings,
  rewardDelivery,
} from "../rules/referral-uses";
import type { ReferralTranslator } from "./referral-translator";

/**
 * The Record type demands an entry for each status key, so a new key does not compile until it has
 * a badge.
 */
const BADGES: Record<ReferralUseStatusKey, BadgeProps["variant"]> = {
  pending: "outline",
  registered: "info",
  qualified: "info",
  approved: "warning",
  rewarded: "success",
  rejected: "destructive",
  reversed: "destructive",
};

/** The way of everybody who was invited. */
const STAGES: readonly ReferralUseStatusKey[] = ["registered", "qualified", "approved", "rewarded"];

type ReferralUsesPanelProps = {
  t: ReferralTranslator;
  /**
   * Only the parts of the program that are read here, so that a caller need not pass all of it.
   */
  program: Pick<
    ReturnType<typeof useReferralProgram>,
    "uses" | "totalUses" | "summary" | "code" | "error" | "isLoading" | "areUsesLoading" | "refetchAll"
  >;
  /**
   * May be empty; the cards then leave out the line about the earned reward.
   */
  rewardLabel: string;
};

/** Who came by the user's code, and how far they are. */
export function ReferralUsesPanel({ t, program, rewardLabel }: ReferralUsesPanelProps) {
  const { uses, totalUses, summary, code, error } = program;

  function content() {
    // Comes first, since an empty list means nothing until both reads are done.
    if (program.isLoading || program.areUsesLoading) {
      return (
        <div aria-busy="true" className="flex flex-col gap-3">
          <Skeleton className="h-24 w-full" />
          <Skeleton className="h-24 w-full" />
        </div>
      );
    }
    // An error takes the place of the list only if there is nothing to show. Uses that are at hand
    // stay visible in spite of it.
    if (uses.length === 0 && error) {
      return <LoadFailure inline message={t("loadErrorTitle")} onRetry={program.refetchAll} />;
    }
    // No error is left at this point, so nobody has come yet. The hint tells the user to share the
    // code, or to create one if there is none.
    if (uses.length === 0) {
      return (
        <div>
          <p className="font-medium">{t("noUses")}</p>
          <p className="text-sm text-trovela-grey">{t(code ? "shareToStart" : "createToStart")}</p>
        </div>
      );
    }
    // The list may hold fewer uses than there are: with 20 cards and a total of 35, a line below
    // says that 20 of 35 are shown.
    return (
      <>
        <ul className="flex flex-col [&>*+*]:border-trovela-creme [&>*+*]:border-t">
          {uses.map((use) => (
            <ReferralUseCard key={use.id} t={t} use={use} rewardLabel={rewardLabel} />
          ))}
        </ul>
        {totalUses > uses.length && (
          <p className="text-sm text-trovela-grey">{t("partialHistory", { shown: uses.length, total: totalUses })}</p>
        )}
      </>
    );
  }

  return (
    <section className="flex flex-col gap-3 rounded-2xl border border-trovela-creme bg-white p-5">
      <header className="flex items-center justify-between gap-2">
        <h3 className="font-semibold text-lg">{t("statusTitle")}</h3>
        {summary.rejectedInvitees > 0 && (
          <Badge variant="destructive">{t("rejectedMetric", { count: summary.rejectedInvitees })}</Badge>
        )}
      </header>
      {content()}
    </section>
  );
}

type ReferralUseCardProps = { t: ReferralTranslator; use: ReferralUse; rewardLabel: string };

/**
 * A rejected use shows no progress at all, and the reward line waits until the reward is
 * delivered.
 */
function ReferralUseCard({ t, use, rewardLabel }: ReferralUseCardProps) {
  const locale = useLocale();
  // A name of blanks only gets the fallback too, so the circle has a letter to show. Its initial
  // is taken by code point, which keeps an emoji or a rare letter from being cut in half.
  const name = use.inviteeDisplayName.trim() || t("inviteeFallback");
  const key = referralUseStatusKey(use);
  // Turns the protobuf timestamp into a Date for the user's locale; a missing one becomes "-".
  const date = (at: Timestamp | undefined) => (at ? dateFormats(locale).date(timestampDate(at)) : "-");
  return (
    <li className="flex gap-3 py-3">
      <span
        aria-hidden="true"
        className="flex size-9 shrink-0 items-center justify-center rounded-full bg-trovela-creme font-semibold"
      >
        {[...name][0]?.toUpperCase()}
      </span>
      <div className="flex min-w-0 flex-1 flex-col gap-1.5">
        <div className="flex items-center justify-between gap-2">
          <p className="truncate font-medium">{name}</p>
          <Badge variant={BADGES[key]}>{t(`useStatus.${key}`)}</Badge>
        </div>
        <p className="text-trovela-grey text-xs">{date(referralUseChangedAt(use))}</p>
        {use.status !== ReferralUseStatus.REJECTED && <UseProgress t={t} use={use} />}
        {referralUseTimings(use).map(({ kind, at }) => (
          <p key={kind} className="text-sm text-trovela-grey">
            {t(`timing.${kind}`, { date: date(at) })}
          </p>
        ))}
        {rewardDelivery(use) === "delivered" && rewardLabel && (
          <p className="text-green-text text-sm">{t("rewardEarnedLine", { amount: rewardLabel })}</p>
        )}
      </div>
    </li>
  );
}

function UseProgress({ t, use }: { t: ReferralTranslator; use: ReferralUse }) {
  const locale = useLocale();
  const progress = referralProgressSummary(use);
  // Without a summary there are no amounts to compare, so the stages stand in for the bar.
  if (!progress) return <UseStages t={t} use={use} />;
  // An item with a currency is written as money, one without as a plain count in the user's
  // locale.
  const amount = (value: bigint, { currency }: ReferralProgressItem) =>
    currency ? formatMoney(value, currency, locale, { digits: "auto" }) : value.toLocaleString(locale);
  // Each item reads as its name, current and target amount, such as "3 / 10" after the name, and
  // several are joined by a dot.
  const label = progress.items
    .map((item) => `${t(`progress.${item.kind}`)} ${amount(item.current, item)} / ${amount(item.target, item)}`)
    .join(" · ");
  // The label serves twice: as the value that a screen reader speaks for the bar, and as the
  // visible line, which is hidden from screen readers so that it is not read again.
  return (
    <div>
      <div
        role="progressbar"
        aria-label={t("progress.ariaLabel")}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={progress.percent}
        aria-valuetext={label}
        className="h-1.5 overflow-hidden rounded-full bg-trovela-creme"
      >
        <div
          className={cn("h-full", progress.complete ? "bg-green-progress" : "bg-trovela-blue")}
          style={{ width: `${progress.percent}%` }}
        />
      </div>
      <p aria-hidden="true" className="mt-1 text-trovela-grey text-xs tabular-nums">
        {label}
      </p>
    </div>
  );
}

/**
 * Shows the way as four segments, filled up to the stage that the use has reached.
 */
function UseStages({ t, use }: { t: ReferralTranslator; use: ReferralUse }) {
  const key = referralUseStatusKey(use);
  // "qualified" is at index 1 and fills two segments. A key outside the stages, such as "pending",
  // has index -1 and fills none. "reversed" is outside as well but fills all four, hence its own
  // case.
  const reached = key === "reversed" ? STAGES.length : STAGES.indexOf(key) + 1;
  return (
    <div
      role="progressbar"
      aria-label={t("progress.ariaLabel")}
      aria-valuemin={0}
      aria-valuemax={STAGES.length}
      aria-valuenow={reached}
      aria-valuetext={t(`useStatus.${key}`)}
      className="flex items-center gap-1"
    >
      {STAGES.map((stage, index) => (
        <span
          key={stage}
          className={cn(
            "flex h-4 flex-1 items-center justify-center rounded-full",
            index < reached ? "bg-trovela-blue text-white" : "bg-trovela-creme",
          )}
        >
          {index < reached && <Check aria-hidden="true" className="size-3" />}
        </span>
      ))}
    </div>
  );
}
