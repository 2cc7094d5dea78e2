/*
 * Draws the fixed first cell of a lane: an avatar, the lane's label and one line below it. With a
 * driver the avatar carries his presence; without one a dashed circle takes its place. The line
 * below shows the block if the lane has one, otherwise the load, and nothing when there are no
 * orders.
 */
import { UserRound } from "lucide-react";
import { resolveDriverPresence } from "#app/fleet/driver-presence";
import { DriverAvatar, type FleetDriver, useDriverPresenceLabel } from "#app/fleet/drivers";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import type { SchedulerLane } from "../rules/scheduler-lanes";
import { LANE_HEADER_CLASS } from "./scheduler-view";

type SchedulerLaneHeaderProps = {
  lane: SchedulerLane;
  driver: FleetDriver | undefined;
  orderCount: number;
  plannedMinutes: number;
};

/** Whose row it is, and how much he has to do. */
export function SchedulerLaneHeader({ lane, driver, orderCount, plannedMinutes }: SchedulerLaneHeaderProps) {
  const t = useTranslations("fleetScheduler");
  const locale = useLocale();
  const presenceLabel = useDriverPresenceLabel();
  // Stays undefined without a driver, and then no presence label is made either.
  const presence = driver && resolveDriverPresence(driver);
  // Minutes become hours with at most one decimal, written as the locale does: 90 gives 1.5 and
  // 100 gives 1.7 in English.
  const hours = new Intl.NumberFormat(locale, { maximumFractionDigits: 1 }).format(plannedMinutes / 60);
  // Only undefined means that the lane is not blocked. An empty reason still counts as a block and
  // hides the load.
  const { blockedReason } = lane;
  const block = joinFacts([t("driverStatus.blocked"), blockedReason]);
  // The offset of top-10 is 40 pixels, which keeps the label below the day view's 36 pixel bar of
  // hours while a high lane scrolls by.
  return (
    <div className={LANE_HEADER_CLASS}>
      {/* A lane may be higher than the window. */}
      <div className="sticky top-10 flex items-center gap-2.5 px-3 py-1.5">
        {driver ? (
          <DriverAvatar
            name={driver.name}
            photoUrl={driver.profilePhotoUrl}
            presence={presence}
            presenceLabel={presence && presenceLabel(presence)}
            alt=""
          />
        ) : (
          <span className="flex size-8 shrink-0 items-center justify-center rounded-full border border-trovela-grey-muted border-dashed text-trovela-grey">
            <UserRound aria-hidden="true" className="size-4" />
          </span>
        )}
        <div className="min-w-0">
          <h2 className="truncate font-medium text-sm" title={lane.label}>
            {lane.label}
          </h2>
          {blockedReason !== undefined ? (
            <p className="truncate text-destructive text-xs" title={blockedReason}>
              {block}
            </p>
          ) : (
            orderCount > 0 && (
              <p className="truncate text-trovela-grey text-xs">{t("load.summary", { count: orderCount, hours })}</p>
            )
          )}
        </div>
      </div>
    </div>
  );
}
