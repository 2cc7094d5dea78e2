/*
 * Checks how missions are turned into views, ranked and measured. The helper `view` builds a
 * mission from a few overrides and runs it through missionView, so each test states just the
 * values it is about.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { RewardType } from "#sdk/gen/admin/v1/admin_pb";
import { type MissionCampaignSchema, MissionSchema } from "#sdk/gen/promotions/v1/missions_pb";
import { type MissionView, missionView, rankedMissions, tierFills } from "./mission-view";

/**
 * Out of order, so the expectations on tiers hold only if missionView sorts them. Each order is
 * worth 100 cents, which makes the tier of 10 pay €10.
 */
const tiers = [20, 5, 10].map((orderCount) => ({
  id: `t${orderCount}`,
  orderCount,
  amountCents: BigInt(orderCount * 100),
}));

function view(
  qualifiedOrderCount: number,
  campaign: MessageInitShape<typeof MissionCampaignSchema> = {},
  { locale = "en", type }: { locale?: string; type?: string } = {},
  status = "active",
) {
  const mission = create(MissionSchema, {
    status,
    qualifiedOrderCount,
    campaign: { titleEn: "Drive", titleDe: "Fahren", rewardType: RewardType.CASH_PAYOUT, tiers, ...campaign },
  });
  // The cast holds because a campaign is set above; undefined comes back only without one.
  return missionView(mission, locale, type) as MissionView;
}

it("names the next reward, and the last one when all are earned", () => {
  expect(view(7)).toMatchObject({ target: 10, nextReward: "€10", percent: 70, title: "Drive" });
  expect(view(7).tiers.map(({ reached }) => reached)).toEqual([true, false, false]);
  // The first 5 orders fill one step, then 2 of the next 5 give 0.4. The third would be negative
  // and is held at 0.
  expect(tierFills(view(7).tiers, 7)).toEqual([1, 0.4, 0]);
  // Nothing lies beyond 20, so the last tier remains the target.
  expect(view(20)).toMatchObject({ target: 20, percent: 100 });
  // Without tiers the percentage must be 0 and not the result of 0 / 0, and the reward comes from
  // the welcome discount of 2550 cents.
  expect(view(0, { tiers: [], welcomePercent: 20, welcomeMaximumDiscountCents: 2550n })).toMatchObject({
    target: 0,
    percent: 0,
    nextReward: "€25.50",
    welcome: true,
  });
  expect(missionView(create(MissionSchema, {}), "en")).toBeUndefined();
});

it("speaks German where there is a German title", () => {
  expect(view(0, {}, { locale: "de-DE" }).title).toBe("Fahren");
  expect(view(0, { titleDe: "" }, { locale: "de" }).title).toBe("Drive");
});

// With a type, that workspace decides. Without one, the campaign has to address fleets and nobody
// else.
it.each([
  { addressed: ["fleet", "business"], type: "fleet", isFleetReward: true },
  { addressed: ["fleet", "business"], type: "business", isFleetReward: false },
  { addressed: ["fleet", "business"], type: undefined, isFleetReward: false },
  { addressed: ["fleet"], type: undefined, isFleetReward: true },
])("a campaign for $addressed is a fleet's for $type: $isFleetReward", ({ addressed, type, isFleetReward }) => {
  expect(view(0, { organizationTypes: addressed }, type ? { type } : {}).fleetReward).toBe(isFleetReward);
});

it("lists the welcome first and what is over last", () => {
  const named = (title: string, status: string, welcomePercent = 0) =>
    view(0, { titleEn: title, welcomePercent }, {}, status);
  const listed = [
    named("over", "completed"),
    named("first", "active"),
    named("full", "budget_exhausted"),
    named("second", "available"),
    named("welcome", "available", 20),
  ];
  // "over" and "full" share the last rank and keep the order in which they were listed, as do
  // "first" and "second".
  expect(rankedMissions(listed).map(({ title }) => title)).toEqual(["welcome", "first", "second", "over", "full"]);
});
