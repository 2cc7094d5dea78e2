/*
 * Renders the route row of the order drawer: the list of stops beside a live map, with the arrival
 * notices woven in. The waypoint executions from tracking feed the stop rows and two sets of
 * waypoint indexes, one for stops that were completed and one for stops where nothing more will
 * happen. The first draws the ticks; the second locks the time editor and goes to useStopNotices,
 * which returns the chips for the list and a dialog that is mounted here. The map prefers live
 * values and falls back to tracking field by field.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useMemo } from "react";
import { useStopNotices } from "#app/order-detail/actions";
import { useStopSettings, WaypointTimeWindowEditor } from "#app/order-detail/editing";
import { type MissingContact, useOrderRouteStops } from "#app/orders";
import { DISPLAY_TIME_ZONE } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { type Order, type WaypointExecution, WaypointStatus } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import type { OrderViewer } from "../use-order-viewer";
import { LiveTrackingMap } from "./live-tracking-map";
import { OrderRouteStops } from "./order-route-stops";
import { OrderSheetRow } from "./order-sheet-parts";
import type { useArrivalNotices } from "./use-arrival-notices";
import type { useOrderDrawer } from "./use-order-drawer";

/**
 * tracking and live take their types from the drawer hook, so a change to what it returns shows up
 * here at compile time.
 */
type OrderRouteSectionProps = Pick<ReturnType<typeof useOrderDrawer>, "tracking" | "live"> & {
  order: Order;
  isTracked: boolean;
  notices: ReturnType<typeof useArrivalNotices>;
  viewer: OrderViewer;
  /** The times of the stops can be changed. */
  editable: boolean;
  onChanged: () => void;
  /** The viewer's company decides what the people at the stops are told. */
  arePlanned: boolean;
  onAddContact: ((missing: MissingContact) => void) | undefined;
};

const { COMPLETED, FAILED, CANCELLED } = WaypointStatus;

/**
 * Collects the waypoint indexes of the executions in one of the given statuses. Executions without
 * a waypoint are skipped, and undefined executions give an empty set. If stop 0 is COMPLETED and
 * stop 1 is FAILED, doneIndexes becomes {0} and closedIndexes {0, 1}.
 */
const indexesOf = (executions: readonly WaypointExecution[] | undefined, statuses: readonly WaypointStatus[]) =>
  new Set(
    executions?.flatMap(({ waypoint, status }) => (waypoint && statuses.includes(status) ? [waypoint.index] : [])),
  );

/** Where the order goes and when, and where its driver is. */
export function OrderRouteSection({
  order,
  tracking,
  live,
  isTracked,
  notices,
  viewer,
  editable,
  onChanged,
  arePlanned,
  onAddContact,
}: OrderRouteSectionProps) {
  // Until the settings are there, no time editor is offered even if editable is true, because the
  // editor needs slotMinutes from them.
  const { data: stopSettings } = useStopSettings(order.organizationId, editable);
  const t = useTranslations("orderSheet");
  const executions = tracking?.routeProgress?.waypoints;
  const stops = useOrderRouteStops(order, DISPLAY_TIME_ZONE, executions);
  // Memoised on executions, so the set keeps its identity between renders until tracking brings a
  // new list.
  const doneIndexes = useMemo(() => indexesOf(executions, [COMPLETED]), [executions]);
  // Nobody is expected any more where a delivery was given up.
  const closedIndexes = useMemo(() => indexesOf(executions, [COMPLETED, FAILED, CANCELLED]), [executions]);
  // doneIndexes is given the closed set on purpose, so that failed and cancelled stops count as
  // finished for notices, though the list does not tick them. Sending also needs an assignment on
  // the order.
  const { chips, dialog } = useStopNotices(order, {
    stops,
    doneIndexes: closedIndexes,
    notices: notices.data,
    arePlanned,
    senderName: viewer.organizationName,
    canSend: editable && order.assignment !== undefined,
    onAddContact,
  });
  // A protobuf timestamp, turned into an ISO string for the map only when live has no time of its
  // own.
  const recordedAt = tracking?.driverLocationUpdatedAt;
  // Each map value falls back separately, so a live position can stand beside an arrival time from
  // tracking. `??` also lets a live etaMinutes of 0 count. On a closed stop the time editor is
  // still rendered, but with editable set to false.
  return (
    <OrderSheetRow label={t("section.route")}>
      <div className="grid gap-4 md:grid-cols-[minmax(0,1fr)_13rem]">
        <OrderRouteStops
          stops={stops}
          doneIndexes={doneIndexes}
          chips={chips}
          renderTimeAction={
            editable && stopSettings
              ? (waypointIndex) => (
                  <WaypointTimeWindowEditor
                    order={order}
                    waypointIndex={waypointIndex}
                    timeZone={DISPLAY_TIME_ZONE}
                    slotMinutes={stopSettings.slotMinutes}
                    editable={!closedIndexes.has(waypointIndex)}
                    onSaved={onChanged}
                  />
                )
              : undefined
          }
        />
        <LiveTrackingMap
          driverLocation={live?.driverLocation ?? tracking?.driverLocation}
          driverLocationUpdatedAt={
            live?.driverLocationUpdatedAt ?? (recordedAt && timestampDate(recordedAt).toISOString())
          }
          etaMinutes={live?.etaMinutes ?? tracking?.etaMinutes}
          etaTargetKey={tracking?.etaWaypoint?.waypointId}
          trackingOrder={order}
          pickup={order.pickup}
          stops={order.stops}
          dropoff={order.dropoff}
          routePolyline={live?.routePolyline ?? tracking?.routePolyline}
          isTracked={isTracked}
        />
      </div>
      {!notices.data && (
        <NotRead of={notices} inline className="mt-3" failed={t("arrivalNotice.loadFailed")} waiting={null} />
      )}
      {dialog}
    </OrderSheetRow>
  );
}
