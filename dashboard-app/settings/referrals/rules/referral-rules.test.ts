/*
 * Checks the pure rules on referral uses and programme texts with small protobuf messages, without
 * rendering or network. The cases concentrate on precedence: reward status against use status,
 * server counts against listed uses, and a locale against its language and the programme's own
 * text. The helpers below build uses, so each test names only the fields it is about.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import {
  ReferralQualificationMetric as Metric,
  ReferralProgramExperienceSchema,
  ReferralUseSchema,
  ReferralRewardStatus as Reward,
  ReferralUseStatus as Status,
} from "#sdk/gen/referrals/v1/referrals_pb";
import { fillShareTemplate, localizeReferralExperience, referralInviteLabel } from "./referral-experience";
import { referralProgressSummary, referralSummary, referralUseStatusKey, referralUseTimings } from "./referral-uses";

/**
 * create fills the unset fields with protobuf defaults, so a use without a reward status has
 * UNSPECIFIED.
 */
const use = (fields: MessageInitShape<typeof ReferralUseSchema>) => create(ReferralUseSchema, fields);
/**
 * The rules ask whether a date is present, not how late it is, so one fixed moment will do for
 * all.
 */
const at = timestampFromDate(new Date(0));

// The status is looked at first: REJECTED stays rejected even with a paid reward. For approved and
// rewarded uses the reward decides, so a REWARDED use whose payment is pending is shown as
// approved.
it.each([
  [Status.REWARDED, Reward.PAID, "rewarded"],
  [Status.REWARDED, Reward.UNSPECIFIED, "rewarded"],
  [Status.REWARDED, Reward.CANCELLED, "reversed"],
  [Status.REWARDED, Reward.PENDING, "approved"],
  [Status.APPROVED, Reward.FAILED, "approved"],
  [Status.REJECTED, Reward.PAID, "rejected"],
  [Status.UNSPECIFIED, Reward.UNSPECIFIED, "pending"],
])("shows somebody of state %s with the reward %s as %s", (status, rewardStatus, key) => {
  expect(referralUseStatusKey(use({ status, rewardStatus }))).toBe(key);
});

it("counts the listed ones where the platform has not counted, and earns nothing with a reward taken back", () => {
  const uses = [
    use({ status: Status.REWARDED, rewardStatus: Reward.PAID }),
    use({ status: Status.REWARDED, rewardStatus: Reward.CANCELLED }),
    use({ status: Status.REGISTERED }),
  ];
  // The usage count of 120 beats the three listed uses. The cancelled reward is not delivered,
  // which leaves one rewarded use and 1 × 5_000n earned.
  expect(referralSummary({ uses, stats: undefined, code: { usageCount: 120 }, rewardCents: 5_000n })).toMatchObject({
    invitees: 120,
    inProgressInvitees: 1,
    rewardedInvitees: 1,
    earnedCents: 5_000n,
  });
});

it("measures progress by the slowest condition", () => {
  // Orders reach 3 of 5, or 60 percent. Volume is cut from 12 to 10, or 100 percent, and the
  // condition with target 0 is dropped. The lowest share, 60, remains.
  const progress = [
    { kind: Metric.PAID_COMPLETED_ORDER_COUNT, currentValue: 3n, targetValue: 5n, currency: "eur" },
    { kind: Metric.PAID_COMPLETED_ORDER_VOLUME_CENTS, currentValue: 12n, targetValue: 10n, currency: "eur" },
    { kind: Metric.DISTINCT_CUSTOMER_COUNT, currentValue: 0n, targetValue: 0n },
  ];
  expect(referralProgressSummary(use({ progress }))).toEqual({
    items: [
      { kind: "orders", current: 3n, target: 5n, currency: undefined },
      { kind: "orderVolume", current: 10n, target: 10n, currency: "EUR" },
    ],
    percent: 60,
    complete: false,
  });
});

it("names only the dates that still matter", () => {
  // All four dates are set, so that only the status can remove one.
  const dates = { qualificationDeadlineAt: at, expectedRewardDeliveryAt: at, rewardCompensatedAt: at, trialEndsAt: at };
  const kinds = (fields: object) => referralUseTimings(use({ ...dates, ...fields })).map(({ kind }) => kind);
  expect(kinds({ status: Status.REGISTERED })).toEqual(["qualificationDeadline", "trialEnds"]);
  expect(kinds({ status: Status.APPROVED, rewardStatus: Reward.PENDING })).toEqual(["rewardExpected", "trialEnds"]);
});

it("speaks the user's language as far as the programme does", () => {
  const experience = create(ReferralProgramExperienceSchema, {
    title: "Invite",
    description: " Earn ",
    steps: [{ title: "Share", description: "it" }],
    localizations: [
      { locale: "de-AT", title: "Lad ein" },
      { locale: "de", title: "Einladen", steps: [{ title: "Teilen", description: " " }] },
    ],
    inviteCtaLabels: [
      { locale: "en", text: "Invite" },
      { locale: "DE", text: "Einladen" },
    ],
  });
  // There is no entry for "de-CH", so the first German one, "de-AT", is taken. It lacks a
  // description, and the programme's own is used, trimmed.
  expect(localizeReferralExperience(experience, "de-CH")).toMatchObject({ title: "Lad ein", description: "Earn" });
  // An exact match goes before the earlier "de-AT". Its only step has a blank description and is
  // dropped, so the programme's steps return.
  expect(localizeReferralExperience(experience, "de")).toMatchObject({
    title: "Einladen",
    steps: [{ title: "Share" }],
  });
  // "de-CH" finds the label "DE" by its language; "fr" finds none and gets the English one.
  expect(["de-CH", "fr"].map((locale) => referralInviteLabel(experience, locale))).toEqual(["Einladen", "Invite"]);
  const values = { amount: "€50", code: "ANNA", link: "https://x.example" };
  // Single and double braces both work, and an unknown placeholder is left as it stands.
  expect(fillShareTemplate("{code} for {{ amount }}: {link} {other}", values)).toBe(
    "ANNA for €50: https://x.example {other}",
  );
});
