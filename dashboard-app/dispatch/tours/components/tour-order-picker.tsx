/*
 * Lists orders with checkboxes so that a caller can gather them for a tour. The selection, the
 * driver and vehicle to compare with and the order data come from the caller; only the search text
 * is kept here. Each render filters the orders by that text, and each visible row checks its order
 * for an assignment conflict, which blocks ticking but not unticking. Loading, failure and
 * emptiness are settled before the list is drawn.
 */
import { useId, useState } from "react";
import type { FleetDriver } from "#app/fleet/drivers";
import { destinationLabel, formatOrderReference, orderHeadline, waypointLabel } from "#app/orders";
import { hasFailedToLoad } from "#app/runtime/queries";
import { findDriverByMemberId, type TourResources } from "#app/tours";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { cn, Skeleton } from "#ui/foundation";
import { SearchField, VirtualizedCardList } from "#ui/tables";

type TourOrderPickerProps = {
  orders: readonly Order[];
  /** How far reading them has come. */
  reading: Parameters<typeof hasFailedToLoad>[0];
  selectedIds: ReadonlySet<string>;
  resources: Pick<TourResources, "memberId" | "vehicleId">;
  drivers: readonly FleetDriver[];
  /** When the order is wanted, as the caller writes times. */
  timeOf: (order: Order) => string;
  onToggle: (orderId: string) => void;
};

/** Up to so many orders can be taken in at a glance. */
const MANY_ORDERS = 5;
/**
 * Only a starting estimate for the virtualized list: a row with a conflict message has one line
 * more than the others.
 */
const ROW_HEIGHT = 53;

/** "Markthalle Nord → Fliesenhaus Ostermoor", as far as the places have names. */
function namesOf(order: Order): string {
  // Where the headline already consists of these names the result is empty, so a row doesn't print
  // the same text on both of its lines.
  const names = `${waypointLabel(order, 0, order.pickup?.address)} → ${destinationLabel(order)}`;
  return names === orderHeadline(order) ? "" : names;
}

/**
 * Orders that already have somebody else, or another vehicle, cannot come along without a word. Those that are on the tour
 * itself go with whoever drives it.
 */
export function assignmentConflict(
  { assignment, tourId }: Pick<Order, "assignment" | "tourId">,
  { memberId, vehicleId }: TourOrderPickerProps["resources"],
): "driver" | "vehicle" | undefined {
  // This has to come before the comparisons: an order with a tour id never conflicts, whatever its
  // own assignment says.
  if (tourId) return undefined;
  // Both sides must be filled in to conflict. With "m1" chosen and "m2" on the order the answer is
  // "driver"; with no driver chosen, or none on the order, the check moves on to the vehicle. An
  // order that differs in both reports "driver", since that is tested first.
  if (memberId && assignment?.memberId && assignment.memberId !== memberId) return "driver";
  const isOther = vehicleId && assignment?.fleetVehicleId && assignment.fleetVehicleId !== vehicleId;
  return isOther ? "vehicle" : undefined;
}

/** The orders that a tour can take. */
export function TourOrderPicker({
  orders,
  reading,
  selectedIds,
  resources,
  drivers,
  timeOf,
  onToggle,
}: TourOrderPickerProps) {
  const t = useTranslations("fleetScheduler.tourPlanner");
  const id = useId();
  const [query, setQuery] = useState("");
  // An empty or blank search becomes "", which every text includes, so nothing is filtered out.
  const wanted = query.trim().toLowerCase();
  // Joins reference, both addresses and place names into one lowercase text, leaving out what is
  // missing. The search must be lowercase as well, and it matches one unbroken run of characters,
  // not separate words in any order.
  const textOf = (order: Order) =>
    [formatOrderReference(order.id), order.pickup?.address, order.dropoff?.address, namesOf(order)]
      .filter(Boolean)
      .join(" ")
      .toLowerCase();

  // Looks for the driver by member id first and by user id second. The check that a driver has a
  // user id keeps two missing values from counting as a match. An assignment whose driver isn't
  // found, or has no name, still gets a general wording, so the row doesn't look unassigned.
  function assigneeOf({ assignment }: Order): string | undefined {
    if (!assignment) return undefined;
    const { memberId, driverUserId } = assignment;
    const driver =
      findDriverByMemberId(drivers, memberId) ?? drivers.find(({ userId }) => userId && userId === driverUserId);
    return t("assignedTo", { driver: driver?.name || t("anotherDriver") });
  }

  // Failure and loading are handled before the empty case, because an empty array during either
  // would otherwise read as "there are no orders".
  if (hasFailedToLoad(reading)) {
    return (
      <p role="alert" className="text-destructive text-sm">
        {t("loadFailed")}
      </p>
    );
  }
  if (reading.isPending) return <Skeleton className="h-32 w-full" />;
  if (orders.length === 0) return <p className="text-sm text-trovela-grey">{t("emptyOrders")}</p>;
  return (
    <div className="flex flex-col gap-2">
      {orders.length > MANY_ORDERS && (
        <SearchField label={t("fields.searchOrders")} value={query} onChange={setQuery} />
      )}
      <VirtualizedCardList
        className="max-h-80 flex-none rounded-lg border border-trovela-creme [&_li:not(:last-child)]:border-b"
        label={t("orders")}
        items={orders.filter((order) => textOf(order).includes(wanted))}
        estimateSize={ROW_HEIGHT}
        gap={0}
        getKey={({ id: orderId }) => orderId}
        renderItem={(order) => {
          const isSelected = selectedIds.has(order.id);
          const conflict = assignmentConflict(order, resources);
          // An order that is already ticked stays enabled despite a conflict. Otherwise, choosing
          // another driver after ticking it would leave it stuck in the selection; the conflict
          // message is shown in both cases.
          const isOff = conflict !== undefined && !isSelected;
          return (
            <label
              htmlFor={`${id}-${order.id}`}
              className={cn("flex items-start gap-3 px-3 py-2 text-sm hover:bg-trovela-surface", isOff && "opacity-60")}
            >
              <Checkbox
                id={`${id}-${order.id}`}
                className="mt-0.5"
                checked={isSelected}
                disabled={isOff}
                onCheckedChange={() => onToggle(order.id)}
              />
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium">{orderHeadline(order)}</span>
                <span className="block truncate text-trovela-grey text-xs">
                  {joinFacts([formatOrderReference(order.id), namesOf(order), assigneeOf(order)])}
                </span>
                {conflict && (
                  <span className="block text-destructive text-xs">{t(`assignmentConflict.${conflict}`)}</span>
                )}
              </span>
              <span className="shrink-0 tabular-nums">{timeOf(order)}</span>
            </label>
          );
        }}
      />
    </div>
  );
}
