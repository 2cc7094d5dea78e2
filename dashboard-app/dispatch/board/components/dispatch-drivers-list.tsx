/*
 * Shows the drivers as a searchable list, grouped by presence. Each driver is resolved to a
 * presence at the current clock time, mapped to one of three groups and sorted; the chosen chip
 * and the search text then narrow that sorted list for display. Chip and search are local state,
 * while selection, job counts and plates belong to the caller. Loading, failure and an empty
 * result each have their own display.
 */
import { useMemo, useState } from "react";
import { type DriverPresence, resolveDriverPresence } from "#app/fleet/driver-presence";
import { type FleetDriver, NoFleetDrivers } from "#app/fleet/drivers";
import { assignmentCountFor, useNow } from "#app/runtime";
import { useSomeTranslations, useTranslations } from "#ui/environment";
import { LoadFailure, SearchField, VirtualizedCardList } from "#ui/tables";
import { DispatchDriverListItem } from "./dispatch-driver-list-item";
import { DispatchFilterChip } from "./dispatch-filter-chip";
import { ListFrame, ListNotice, ListPlaceholder } from "./list-frame";

export type DispatchDriversListProps = {
  drivers: readonly FleetDriver[];
  isLoading: boolean;
  /**
   * A failure replaces the list only when there are no drivers to show. If some are still at hand,
   * they stay visible and just the count in the title is dropped.
   */
  hasFailed: boolean;
  onRetry: () => void;
  selectedDriverId: string | null;
  jobCounts: ReadonlyMap<string, number>;
  /**
   * Keyed by the driver's userId, whereas selectedDriverId is compared with driver.id.
   */
  plates: ReadonlyMap<string, string>;
  onSelect: (driverId: string) => void;
  onOpenDetail?: ((driverId: string) => void) | undefined;
  onClose?: (() => void) | undefined;
};

/**
 * The order counts twice: it ranks the groups when sorting and lays out the chips.
 */
const GROUPS = ["online", "busy", "offline"] as const;
type DriverGroup = (typeof GROUPS)[number];

/**
 * A lost connection doesn't move a driver to offline: reconnecting stays under online, and
 * busy_connection_lost under busy. The Record type demands a group for each presence.
 */
const groupOf: Record<DriverPresence, DriverGroup> = {
  available_now: "online",
  reconnecting: "online",
  busy: "busy",
  busy_connection_lost: "busy",
  offline: "offline",
};
/**
 * In pixels, the estimate for the virtualized list. It matches the row's h-14 at the usual root
 * size of 16 pixels (14 × 4 = 56), so change both together.
 */
const ROW_HEIGHT = 56;

/** The fleet's drivers, those who are free first. */
export function DispatchDriversList({
  drivers,
  isLoading,
  hasFailed,
  onRetry,
  selectedDriverId,
  jobCounts,
  plates,
  onSelect,
  onOpenDetail,
  onClose,
}: DispatchDriversListProps) {
  const t = useTranslations("dispatchBoard");
  const tDispatch = useSomeTranslations("fleetDispatch", "drivers");
  const nowMs = useNow();
  const [group, setGroup] = useState<DriverGroup | "all">("all");
  const [search, setSearch] = useState("");
  const sorted = useMemo(() => {
    // The map makes a new array, so the sort below, which works in place, leaves the caller's
    // drivers untouched.
    const entries = drivers.map((driver) => ({ driver, group: groupOf[resolveDriverPresence(driver, nowMs)] }));
    const rank = (name: DriverGroup) => GROUPS.indexOf(name);
    // Group first, name second. An online Zoe (rank 0) stands before an offline Anna (rank 2),
    // since 0 - 2 is negative; names are compared just when the ranks are equal.
    return entries.sort((a, b) => rank(a.group) - rank(b.group) || a.driver.name.localeCompare(b.driver.name));
  }, [drivers, nowMs]);
  // A search of nothing but spaces becomes empty and so filters nothing.
  const wanted = search.trim().toLowerCase();
  const shown = sorted.filter(
    (entry) =>
      (group === "all" || entry.group === group) && (!wanted || entry.driver.name.toLowerCase().includes(wanted)),
  );
  // Counts from the sorted list, not the shown one, so the numbers on the chips don't move with
  // the search.
  const countOf = (name: DriverGroup) => sorted.filter((entry) => entry.group === name).length;

  return (
    <ListFrame
      title={tDispatch("drivers")}
      count={isLoading || hasFailed ? undefined : drivers.length}
      group={group}
      onGroupChange={setGroup}
      onClose={onClose}
      search={<SearchField label={t("searchDrivers")} value={search} onChange={setSearch} />}
      chips={
        <>
          <DispatchFilterChip value="all" label={t("driverGroups.all")} count={drivers.length} />
          {GROUPS.map((name) => (
            <DispatchFilterChip key={name} value={name} label={t(`driverGroups.${name}`)} count={countOf(name)} />
          ))}
        </>
      }
    >
      {isLoading ? (
        <ListPlaceholder rowClassName="h-12 shrink-0" />
      ) : hasFailed && drivers.length === 0 ? (
        <LoadFailure message={t("driversFailed")} onRetry={onRetry} />
      ) : (
        <VirtualizedCardList
          label={tDispatch("drivers")}
          items={shown}
          gap={0}
          estimateSize={ROW_HEIGHT}
          getKey={({ driver }) => driver.id}
          shownKey={selectedDriverId}
          footer={
            shown.length === 0 && (
              <ListNotice>{drivers.length === 0 ? <NoFleetDrivers /> : t("noDriversInGroup")}</ListNotice>
            )
          }
          renderItem={({ driver }) => (
            <DispatchDriverListItem
              driver={driver}
              isSelected={driver.id === selectedDriverId}
              activeJobCount={assignmentCountFor(driver, jobCounts)}
              plate={plates.get(driver.userId)}
              nowMs={nowMs}
              onSelect={onSelect}
              onOpenDetail={onOpenDetail}
            />
          )}
        />
      )}
    </ListFrame>
  );
}
