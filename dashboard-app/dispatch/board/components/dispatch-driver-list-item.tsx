/*
 * Renders one driver as a button row, with everything about reachability derived from a single
 * presence value. That value is resolved from the driver and the caller's clock, then picks the
 * label, the colour of the second line and whether a last-seen time follows it. The row holds no
 * state: selection, job count and plate come in as props, and a click goes back out through the
 * callbacks.
 */
import { memo } from "react";
import { type DriverPresence, resolveDriverPresence } from "#app/fleet/driver-presence";
import { DriverAvatar, type FleetDriver } from "#app/fleet/drivers";
import { relativeTime } from "#app/order-detail/components";
import { useLocale, useSomeTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

/**
 * Translation keys below driverStatus. The satisfies clause makes the compiler demand a key for
 * each presence, so a new presence can't be left without a label.
 */
const LABEL_KEYS = {
  available_now: "online",
  busy: "busy",
  busy_connection_lost: "busyReconnecting",
  reconnecting: "reconnecting",
  offline: "offline",
} as const satisfies Record<DriverPresence, string>;

type DispatchDriverListItemProps = {
  driver: FleetDriver;
  isSelected: boolean;
  /**
   * Left out, it counts as 0, and at 0 the badge is not drawn.
   */
  activeJobCount?: number;
  /** The plate of his vehicle, ready to be read. */
  plate?: string | undefined;
  /**
   * Comes from the list's clock, so that all rows judge presence by the same moment. Each new
   * value renders the row again despite memo.
   */
  nowMs: number;
  onSelect: (driverId: string) => void;
  onOpenDetail?: ((driverId: string) => void) | undefined;
};

/** A driver in the dispatcher's list: can he be reached, and how much does he have to do? */
export const DispatchDriverListItem = memo(function DispatchDriverListItem({
  driver,
  isSelected,
  activeJobCount = 0,
  plate,
  nowMs,
  onSelect,
  onOpenDetail,
}: DispatchDriverListItemProps) {
  const t = useSomeTranslations("fleetDispatch", "driverStatus", "driverCard", "detail");
  const locale = useLocale();
  const presence = resolveDriverPresence(driver, nowMs);
  // Both lost states turn the second line amber and may add the last-seen time. A driver in
  // busy_connection_lost thus reads as busyReconnecting, in amber, while a plain busy one stays
  // grey.
  const isLost = presence === "reconnecting" || presence === "busy_connection_lost";
  const lastSeen = new Date(driver.lastSeenAt ?? "");
  // A time that can't be parsed gives NaN here, and the row then falls back to the label alone
  // instead of formatting an invalid date.
  const showsLastSeen = (isLost || presence === "offline") && !Number.isNaN(lastSeen.getTime());
  const label = t(`driverStatus.${LABEL_KEYS[presence]}`);
  // An empty name gives way to the id as well, hence || and not ??.
  const name = driver.name || driver.id;
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      onClick={() => {
        // Selection is reported first, then the optional detail view; both get driver.id, not the
        // userId.
        onSelect(driver.id);
        onOpenDetail?.(driver.id);
      }}
      className={cn(
        "flex h-14 w-full items-center gap-3 border-trovela-creme border-b px-4 text-start outline-none",
        "hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset",
        isSelected && "bg-trovela-surface shadow-[inset_3px_0_var(--color-trovela-navy)]",
      )}
    >
      <DriverAvatar name={name} photoUrl={driver.profilePhotoUrl} presence={presence} alt="" />
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="flex items-center gap-2">
          <span className="min-w-0 flex-1 truncate font-semibold text-sm">{name}</span>
          {activeJobCount > 0 && (
            <span
              title={t("driverCard.activeJobs", { count: activeJobCount })}
              className="flex h-5 min-w-5 shrink-0 items-center justify-center rounded-full bg-trovela-creme px-1.5 font-semibold text-xs tabular-nums"
            >
              {activeJobCount}
            </span>
          )}
          {plate && <LicensePlate>{plate}</LicensePlate>}
        </span>
        <span className={cn("truncate text-xs", isLost ? "text-amber-text" : "text-trovela-grey")}>
          {showsLastSeen
            ? `${label} · ${t("detail.lastSeen")} ${relativeTime(lastSeen, locale, new Date(nowMs))}`
            : label}
        </span>
      </span>
    </button>
  );
});

/** A plate as it looks on a vehicle. */
const LicensePlate = ({ children }: { children: string }) => (
  <span className="flex h-5 shrink-0 items-center overflow-hidden rounded-sm border border-trovela-navy/50 bg-white font-semibold text-[11px] tabular-nums">
    <span aria-hidden="true" className="h-full w-2 bg-trovela-blue" />
    <span className="px-1.5">{children}</span>
  </span>
);
