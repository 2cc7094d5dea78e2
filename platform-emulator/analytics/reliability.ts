/*
 * Measures how many marketplace orders a fleet kept out of those it accepted. Completed orders and
 * recorded releases are brought into one common shape, grouped by day, and counted for the period,
 * the one before, each carrier and each day. An order that is claimed but neither completed nor
 * released does not appear yet, so it cannot lower the rate.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { AssignmentKind } from "#sdk/gen/orders/v1/order_pb";
import type { FleetReliabilityService } from "#sdk/gen/payments/v1/reliability_pb";
import type { Backend } from "../backend";
import { groupBy } from "../group-by";
import { type Release, releasesKey } from "../orders/release";
import { callerWith } from "../rpc/caller-context";
import { invalid } from "../rpc/refusal";
import { readPeriod } from "./period";

/**
 * In hundredths of a percent, the scale of `keptRateBasisPoints`: 9,500 is 95 percent.
 */
const TARGET_BASIS_POINTS = 9_500;

/** An accepted order of the marketplace, and how it ended. */
type Commitment = {
  /**
   * Decides the day that a commitment counts for: the scheduled time of a kept order, but the
   * moment of release for one given back.
   */
  at: Date;
  end: "kept" | "free" | "paid" | "noShow";
  feeCents: number;
  /**
   * The id is empty when a completed order has no driver assigned. Such a commitment still counts
   * in the totals but gets no row among the carriers.
   */
  carrier: { id: string; name: string; subcontractor: boolean };
};

/**
 * 18 kept out of 20 accepted give 18 * 10,000 / 20 = 9,000 basis points. With nothing accepted the
 * rate is 0, which avoids a division by zero, so read it together with `acceptedCount`.
 */
function figuresOf(commitments: readonly Commitment[]) {
  const count = (wanted: Commitment["end"]) => commitments.filter(({ end }) => end === wanted).length;
  const keptCount = count("kept");
  const acceptedCount = commitments.length;
  return {
    acceptedCount,
    keptCount,
    freeReleaseCount: count("free"),
    paidReleaseCount: count("paid"),
    noShowCount: count("noShow"),
    cancellationFeeCents: BigInt(commitments.reduce((sum, { feeCents }) => sum + feeCents, 0)),
    currency: "EUR",
    keptRateBasisPoints: acceptedCount ? Math.round((keptCount * 10_000) / acceptedCount) : 0,
  };
}

/** Whether a fleet drives what it has accepted on the marketplace. */
export function reliabilityMethods({ store }: Backend): Partial<ServiceImpl<typeof FleetReliabilityService>> {
  function commitmentsOf(fleetId: string): Commitment[] {
    const kept = store.orders
      .list()
      .filter(
        ({ marketplaceClaim, status }) =>
          marketplaceClaim?.organizationId === fleetId && status === OrderStatus.COMPLETED,
      )
      .map(({ scheduledTime, assignment }): Commitment => {
        const subcontractor = assignment?.kind === AssignmentKind.EXTERNAL_DRIVER;
        const carrier = { id: assignment?.driverUserId ?? "", name: assignment?.snapshotName ?? "", subcontractor };
        return { at: new Date(scheduledTime), end: "kept", feeCents: 0, carrier };
      });
    // A fleet that has never released an order has no entry here, which means an empty list.
    const releases = (store.values.get(releasesKey(fleetId)) as Release[] | undefined) ?? [];
    const released = releases.map(({ releasedAt, feeCents, driverId, driverName, isNoShow }): Commitment => {
      const carrier = { id: driverId, name: driverName, subcontractor: false };
      // The no-show is checked before the fee, so a no-show that cost money is not also a paid
      // release. Its fee still goes into `cancellationFeeCents`.
      return { at: new Date(releasedAt), end: isNoShow ? "noShow" : feeCents > 0 ? "paid" : "free", feeCents, carrier };
    });
    return [...kept, ...released];
  }

  return {
    getFleetReliabilityAnalytics: ({ organizationId, periodStart, periodEnd, timeZone }, context) => {
      const caller = callerWith(context, "fleetControl", organizationId);
      if (!periodStart || !periodEnd) throw invalid("a period is needed");
      // This locale writes dates as year-month-day, the only form that `readPeriod` accepts.
      const dayFormat = new Intl.DateTimeFormat("en-CA", { timeZone, dateStyle: "short" });
      // The moments become calendar dates in the requested zone, and the end date itself is not
      // counted. An end of 1 March 00:00 UTC is 1 March in Berlin too, so the last day reported is
      // the end of February.
      const dates = {
        fromDate: dayFormat.format(timestampDate(periodStart)),
        toDate: dayFormat.format(timestampDate(periodEnd)),
      };
      const { days, dayOf, isCurrent, isPrevious } = readPeriod(dates, timeZone);
      const byDay = groupBy(commitmentsOf(caller.organizationId), ({ at }) => dayOf(at));
      const endedIn = (belongs: (day: string) => boolean) =>
        [...byDay].flatMap(([day, commitments]) => (belongs(day) ? commitments : []));
      const current = endedIn(isCurrent);
      const carriers = groupBy(
        current.filter(({ carrier }) => carrier.id),
        ({ carrier }) => carrier.id,
      );
      return {
        current: figuresOf(current),
        previous: figuresOf(endedIn(isPrevious)),
        carriers: [...carriers.values()]
          .sort((one, other) => other.length - one.length)
          .map((commitments) => ({ ...commitments[0]?.carrier, figures: figuresOf(commitments) })),
        days: days.map((date) => {
          // Splits "2024-03-05" into 2024, 3 and 5; months count from 1 here, unlike in a
          // JavaScript `Date`.
          const [year, month, day] = date.split("-").map(Number);
          return { day: { year, month, day }, ...figuresOf(byDay.get(date) ?? []) };
        }),
        targetBasisPoints: TARGET_BASIS_POINTS,
      };
    },
  };
}
