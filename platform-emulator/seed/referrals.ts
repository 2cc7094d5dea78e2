/*
 * Stores one active referral code for org-rheinland and four uses of it, each at a different stage
 * from registered to rewarded or rejected. Reward amount and conditions come from the referral
 * program, so they follow its definition. The uses are filed under the id of the code, which is
 * therefore created first.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  ReferralCodeSchema,
  ReferralCodeStatus,
  ReferralRewardStatus,
  ReferralUseSchema,
  ReferralUseStatus as Status,
} from "#sdk/gen/referrals/v1/referrals_pb";
import { findProgram } from "../referrals/referral-programs";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";

/**
 * The init shape also admits a finished message. Excluding that leaves plain fields, which can be
 * spread into create below.
 */
type UseFields = Exclude<MessageInitShape<typeof ReferralUseSchema>, { $typeName: string }>;
const PROGRAM = "referral-org-first-payment";

/** Whom the fleet's owner has brought to the platform, and how far they have come. */
export function seedReferrals({ store, now }: SeedWorld): void {
  // Negative days lie in the past, positive ones ahead: registered at -9 with a deadline at 81
  // gives 90 days to qualify.
  const day = (days: number) => timestampFromDate(dayAt(now, days, 10));
  const program = findProgram(PROGRAM);
  const code = create(ReferralCodeSchema, {
    id: "referral-code-rheinland",
    programKey: PROGRAM,
    code: "SABINE.KESSLER",
    status: ReferralCodeStatus.ACTIVE,
    rewardAmountCents: program?.experience.rewardAmountCents,
    rewardCurrency: "EUR",
    createdAt: day(-120),
  });
  store.referralCodes.put(code.id, code, "org-rheinland");

  // The first condition of the program takes the number of orders, any further one the cents.
  // Reordering the conditions would swap the meaning of these values. Without a program the
  // progress stays undefined.
  const reached = (orders: bigint, cents: bigint) =>
    program?.conditions.map((condition, index) => ({ ...condition, currentValue: index === 0 ? orders : cents }));
  const uses: UseFields[] = [
    {
      inviteeDisplayName: "Möbelhof Tannwald",
      status: Status.REGISTERED,
      createdAt: day(-9),
      registeredAt: day(-9),
      qualificationDeadlineAt: day(81),
      progress: reached(3n, 61_250n),
    },
    {
      inviteeDisplayName: "Weinhandel Ahrquell",
      status: Status.APPROVED,
      rewardStatus: ReferralRewardStatus.PENDING,
      createdAt: day(-48),
      registeredAt: day(-48),
      qualifiedAt: day(-6),
      approvedAt: day(-4),
      expectedRewardDeliveryAt: day(10),
      progress: reached(7n, 143_900n),
    },
    {
      inviteeDisplayName: "Holzwerk Grauenstein",
      status: Status.REWARDED,
      rewardStatus: ReferralRewardStatus.PAID,
      createdAt: day(-104),
      registeredAt: day(-104),
      qualifiedAt: day(-70),
      approvedAt: day(-66),
      rewardedAt: day(-52),
      progress: reached(21n, 512_000n),
    },
    {
      inviteeDisplayName: "Druckhaus Wellbrock",
      status: Status.REJECTED,
      createdAt: day(-90),
      registeredAt: day(-90),
      rejectedAt: day(-88),
    },
  ];
  for (const [index, fields] of uses.entries()) {
    // Ids follow the position in the list, from referral-use-1 to referral-use-4, so inserting a
    // use in the middle renumbers those after it.
    const use = create(ReferralUseSchema, {
      ...fields,
      id: `referral-use-${index + 1}`,
      codeId: code.id,
      programKey: PROGRAM,
    });
    store.referralUses.put(use.id, use, code.id);
  }
}
