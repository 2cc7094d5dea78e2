/*
 * Checks the reports against a running platform, through the same clients that an application
 * would use. Most checks compare two answers that must agree, such as a summary and its list, so
 * they hold without knowing the exact data. The tests share one platform, started once and stopped
 * at the end, so whatever a test writes stays there for those after it.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { type Platform, startPlatform, transportFor } from "#platform";
import { FacilityPunctuality, FacilityService } from "#sdk/gen/facilities/v1/facilities_pb";
import { OrderService, WaypointArrivalPunctuality } from "#sdk/gen/orders/v1/order_pb";
import { FleetReliabilityService } from "#sdk/gen/payments/v1/reliability_pb";
import { ReferralService } from "#sdk/gen/referrals/v1/referrals_pb";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

const clientFor = async (name: string) => transportFor(platform, `${name}@trovela.example`);
/**
 * A date in UTC, counted in days from today; negative numbers lie in the past.
 */
const day = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);
/**
 * The end date is not part of a period, so tomorrow has to be named for today to count. From 29
 * days ago through today makes the 30 days expected below.
 */
const period = { fromDate: day(-29), toDate: day(1), timezone: "Europe/Berlin" };

it("counts the same arrivals in a summary and in its list", async () => {
  const orders = createClient(OrderService, await clientFor("tobias.arndt"));
  const { summary } = await orders.getWaypointPunctualitySummary(period);
  // The page size has to hold all late arrivals at once, because the length of this one page is
  // compared with the count of the summary.
  const { arrivals } = await orders.listWaypointArrivals({
    ...period,
    punctuality: WaypointArrivalPunctuality.LATE,
    pageSize: 500,
  });
  expect(summary?.counts?.late).toBe(BigInt(arrivals.length));
  // Without this the test would also pass on a platform with no late arrivals, where both sides
  // are 0.
  expect(arrivals.length).toBeGreaterThan(0);
  const byCustomer = summary?.customers.reduce((sum, { counts }) => sum + (counts?.late ?? 0n), 0n);
  expect([byCustomer, summary?.days.length]).toEqual([summary?.counts?.late, 30]);
});

it("tells a fleet and its customers their own numbers, and drivers none", async () => {
  const [fleet, business, driver] = await Promise.all(
    ["tobias.arndt", "karsten.bergmann", "anton.weber"].map(async (name) =>
      createClient(OrderService, await clientFor(name)),
    ),
  );
  const answers = await Promise.all([fleet?.getOrderAnalytics(period), business?.getOrderAnalytics(period)]);
  for (const answer of answers) {
    // Each order is created on exactly one day, so the days must add up to the total of the
    // period.
    const perDay = answer?.days.reduce((sum, { total }) => sum + total, 0n);
    expect(perDay).toBe(answer?.current?.total);
    // Also catches a missing answer, for which the comparison above would find undefined on both
    // sides and pass.
    expect(answer?.total).toBeGreaterThan(0);
  }
  await expect(driver?.getOrderAnalytics(period)).rejects.toMatchObject({ code: Code.PermissionDenied });
});

it("knows who came late to a site, and who gave orders back", async () => {
  const sites = createClient(FacilityService, await clientFor("karsten.bergmann"));
  const facilityId = "facility-bergmann-1";
  const dates = { fromDate: day(-89), toDate: day(1) };
  const { summary } = await sites.getFacilityPunctuality({ facilityId, ...dates });
  // No page size is given, so the comparison below relies on all late visits fitting on the first
  // page.
  const { visits } = await sites.listFacilityVisits({ facilityId, ...dates, punctuality: FacilityPunctuality.LATE });
  expect(BigInt(visits.length)).toBe(summary?.counts?.late);
  const reliability = createClient(FleetReliabilityService, await clientFor("tobias.arndt"));
  // Midnight in UTC is one or two o'clock in Berlin on the same date, so the zone does not shift
  // either end of the period.
  const { current } = await reliability.getFleetReliabilityAnalytics({
    periodStart: timestampFromDate(new Date(`${day(-60)}T00:00:00Z`)),
    periodEnd: timestampFromDate(new Date(`${day(1)}T00:00:00Z`)),
    timeZone: "Europe/Berlin",
  });
  // These exact numbers depend on the releases that the platform starts with, as no test here
  // gives an order back. Changing that data means changing them too.
  expect(current).toMatchObject({ freeReleaseCount: 2, paidReleaseCount: 1, noShowCount: 1 });
  expect(current?.keptCount).toBeGreaterThan(0);
});

it("counts who came by a code, and gives out only so many", async () => {
  const programKey = "referral-default";
  const emre = createClient(ReferralService, await clientFor("emre.yildiz"));
  const { code } = await emre.createInvite({ programKey });
  const jana = createClient(ReferralService, await clientFor("jana.hoffmann"));
  await jana.registerReferral({ programKey, code: code?.code });
  expect(await emre.getReferralCodeDetails({ codeId: code?.id })).toMatchObject({ stats: { registeredUses: 1 } });
  // Somebody else's code is reported as not found rather than forbidden, even to the person who
  // registered with it.
  await expect(jana.getReferralCodeDetails({ codeId: code?.id })).rejects.toMatchObject({ code: Code.NotFound });
  // Four more invites after the one above make five; the sixth must be refused.
  for (let count = 1; count < 5; count += 1) await emre.createInvite({ programKey });
  await expect(emre.createInvite({ programKey })).rejects.toMatchObject({ code: Code.ResourceExhausted });
});
