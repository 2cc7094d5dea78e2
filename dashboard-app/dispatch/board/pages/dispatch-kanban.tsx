/*
 * Draws the orders as columns and turns a dropped card into an assignment. Orders pass through the
 * search, are grouped by driver or by status, and go to a strip that renders the columns near the
 * visible part. While a card is carried, the `dragged` order decides how each column is marked,
 * and the same check runs again on release. A valid drop either assigns at once or opens the
 * assignment panel, depending on how many vehicles suit. The grouping lives in the address, while
 * the search text and the dragged order are local state.
 */
import { useDirection } from "@base-ui/react/direction-provider";
import {
  DndContext,
  type DragEndEvent,
  DragOverlay,
  type KeyboardCoordinateGetter,
  KeyboardSensor,
  MeasuringStrategy,
  PointerSensor,
  pointerWithin,
  rectIntersection,
  useSensor,
  useSensors,
} from "@dnd-kit/core";
import { useVirtualizer } from "@tanstack/react-virtual";
import { useMemo, useRef, useState } from "react";
import { driverVehiclesFit, sortAssignVehicles } from "#app/dispatch/assignment";
import { useEffectiveFleetCompanyRules } from "#app/fleet/company-rules";
import { isAssignableDriverState, resolveDriverPresence } from "#app/fleet/driver-presence";
import { DriverAvatar, type FleetDriver, useDriverPresenceLabel } from "#app/fleet/drivers";
import { useDispatchVehicles } from "#app/fleet/vehicles";
import { formatOrderReference, isDispatchedBy } from "#app/orders";
import { hasFailedToLoad, useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { NotRead, readTogether } from "#app/runtime/reading";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { DispatchKanbanToolbar } from "../components/dispatch-kanban-toolbar";
import { DispatchOrderCard, type OrderCardActions } from "../components/dispatch-order-card";
import { useOrderCardTexts } from "../components/dispatch-orders-list";
import { DraggableOrder } from "../components/draggable-order";
import { KanbanColumn, type KanbanDropState } from "../components/kanban-column";
import { ListPlaceholder } from "../components/list-frame";
import type { DispatchBoard } from "../data/use-dispatch-board";
import { useGiveOrder } from "../data/use-give-order";
import { boardOrderGroup, matchesBoardSearch } from "../rules/board-orders";
import type { DispatchView } from "../rules/dispatch-views";
import {
  buildKanbanColumns,
  buildStatusColumns,
  isReassignable,
  KANBAN_GROUP_MODES,
  type KanbanColumnModel,
  type KanbanGroupMode,
  resolveKanbanDrop,
} from "../rules/kanban";

/**
 * `onSelect` is left out because the board supplies it: choosing a card here opens its detail.
 */
type DispatchKanbanProps = {
  board: DispatchBoard;
  defaultView: DispatchView;
  assigningOrderIds: ReadonlySet<string>;
  orderActions: Omit<OrderCardActions, "onSelect">;
};

/**
 * Serves both as the distance of one arrow key press and as the size of a column in the strip.
 * Columns are not measured once drawn, so it has to equal their real width, gap included;
 * otherwise they overlap or drift apart, and the keys miss their target.
 */
const COLUMN_STEP = 300;
/** A press that moves less is a press. */
const DRAG_DISTANCE_PX = 6;

/** Arrows carry a card from column to column. */
const stepThroughColumns: KeyboardCoordinateGetter = (event, { currentCoordinates: { x, y } }) => {
  // A card at x 120 moves to 420, or to -180 with the left arrow. The coordinates are those of the
  // screen, so the arrows mean the same in right-to-left layouts.
  if (event.code === "ArrowRight") return { x: x + COLUMN_STEP, y };
  if (event.code === "ArrowLeft") return { x: x - COLUMN_STEP, y };
  // Other keys leave the card where it is.
  return undefined;
};

/** The orders as columns, one for each driver or for each state. An order is given away by dropping it. */
export function DispatchKanban({ board, defaultView, assigningOrderIds, orderActions }: DispatchKanbanProps) {
  const { organizationId, orders, drivers } = board;
  const t = useTranslations("dispatchBoard");
  const { localizedPathname: path, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  // A missing or unknown value in the address falls back to grouping by driver.
  const groupMode = KANBAN_GROUP_MODES.find((mode) => mode === searchParams.get("group")) ?? "driver";
  const [query, setQuery] = useState("");
  // Keeps the record from the start of the drag, so the carried card stays drawn even if the list
  // changes meanwhile.
  const [dragged, setDragged] = useState<Order>();
  const texts = useOrderCardTexts();
  const availability = useColumnAvailability(organizationId);
  const { vehicles, readiness } = useDispatchVehicles(organizationId);
  const giveOrder = useGiveOrder();
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: DRAG_DISTANCE_PX } }),
    // Gliding, the board would stop on the way, and no key would reach the columns out of sight.
    useSensor(KeyboardSensor, { coordinateGetter: stepThroughColumns, scrollBehavior: "auto" }),
  );

  // Without one of them, somebody would be missing, or look free.
  const reading = readTogether({ orders, drivers: groupMode === "driver" && drivers });
  // The search applies before the grouping, so the columns and their counts cover matching orders
  // alone. `drivers.data` matters just for the driver columns; by status the board is complete
  // without it.
  const columns = useMemo((): KanbanColumnModel<FleetDriver>[] => {
    const shown = orders.orders.filter((order) => matchesBoardSearch(order, query));
    return groupMode === "status"
      ? buildStatusColumns(shown, (status) => t(`status.${status}`), orders.stuckIds)
      : buildKanbanColumns(shown, drivers.data ?? [], t("orderGroups.open"), orders.stuckIds);
  }, [orders.orders, orders.stuckIds, drivers.data, query, groupMode, t]);

  // The one judge of a drop, used for the marks during the drag and again on release, so a column
  // shown as invalid does not accept the card. The organization must dispatch the order itself,
  // and the order must still be reassignable. A column without a driver never counts as an
  // assignable target.
  const dropOf = (order: Order, column: KanbanColumnModel<FleetDriver>) => {
    const action = resolveKanbanDrop(order, column.id, {
      dispatchable: isDispatchedBy(order, organizationId) && isReassignable(order),
      targetAssignable: column.driver !== undefined && availability(column.driver) === undefined,
    });
    // Drivers report the progress themselves; the platform takes it from nobody else.
    return action?.kind === "assign" ? action : undefined;
  };
  // With nothing in the air, columns are idle, and no rule is evaluated for them.
  const dropState = (column: KanbanColumnModel<FleetDriver>): KanbanDropState => {
    if (!dragged) return "idle";
    return dropOf(dragged, column) ? "valid" : "invalid";
  };
  // Clears the drag first, so that each early exit below also ends it. Order and column are looked
  // up by id in the present data, because either may have gone while the card was carried.
  // Released outside the columns, `over` is null, no column is found and nothing happens.
  const drop = ({ active, over }: DragEndEvent) => {
    setDragged(undefined);
    const order = orders.orders.find(({ id }) => id === active.id);
    const column = columns.find(({ id }) => id === over?.id);
    if (!order || !column || !dropOf(order, column)) return;
    const { driver } = column;
    // Without a driver in the column, the panel opens with nobody chosen.
    if (!driver) return orderActions.onOpenAssign(order.id);
    // The same ids go into the sorting and into the fit check below, so both judge the same
    // driver.
    const driverIds = [driver.userId, driver.memberId, driver.id];
    const wanted = { wantedTypeId: order.vehicleTypeId, readiness };
    const own = sortAssignVehicles(vehicles, { ...wanted, driverIds }).driverVehicles;
    // Two entries are enough to tell none, one and several apart. One vehicle that also passes the
    // fit check is assigned at once; none, several or one that does not fit opens the panel with
    // this driver chosen.
    const [only, second] = own;
    // With one vehicle that suits the order there is nothing to choose.
    if (only && !second && driverVehiclesFit(vehicles, wanted)(driverIds)) giveOrder(order, driver, only.id);
    else orderActions.onOpenAssign(order.id, driver.id);
  };
  // Copies the parameters so that the others survive, and replaces the entry so that "back" does
  // not step through the groupings.
  const setGroupMode = (mode: KanbanGroupMode) => {
    const search = new URLSearchParams(searchParams);
    search.set("group", mode);
    router.replace(`${path}?${search}`, { scroll: false });
  };
  const titleOf = (id: unknown) => columns.find((column) => column.id === id)?.title;
  // Gives the reference and the column title joined by a colon, or the reference alone when the
  // card is over no column.
  const describe = (orderId: unknown, columnId?: unknown) =>
    [formatOrderReference(orderId), titleOf(columnId)].filter(Boolean).join(": ");

  // `onSelect` follows the spread, so a tap on a card leads to the same place as the action for
  // its detail.
  const actions: OrderCardActions = { ...orderActions, onSelect: orderActions.onOpenDetail };
  // Draws the card both in its column and under the pointer. The carried copy gets no `leading`,
  // so it has no second drag handle.
  const card = (order: Order, leading?: React.ReactNode) => (
    <DispatchOrderCard
      order={order}
      group={boardOrderGroup(order, organizationId)}
      isStuck={orders.stuckIds.has(order.id)}
      organizationId={organizationId}
      isSelected={false}
      isAssigning={assigningOrderIds.has(order.id)}
      {...texts(order)}
      actions={actions}
      leading={leading}
    />
  );

  // The toolbar stays in place while the readings are pending or have failed, so the search and
  // the grouping remain within reach. If both readings failed, the message about the orders wins.
  // Dragging exists only once everything needed has been read.
  return (
    <div className="@container flex h-[calc(100dvh-var(--dashboard-header-height))] flex-col bg-trovela-creme lg:h-full">
      <DispatchKanbanToolbar
        defaultView={defaultView}
        groupMode={groupMode}
        onGroupModeChange={setGroupMode}
        query={query}
        onQueryChange={setQuery}
      />
      {!reading.data ? (
        <NotRead
          of={reading}
          failed={t(hasFailedToLoad(orders) ? "ordersFailed" : "driversFailed")}
          waiting={<ListPlaceholder rowClassName="h-24 shrink-0 bg-white" />}
        />
      ) : (
        <DndContext
          sensors={sensors}
          collisionDetection={(args) => {
            // The column under the pointer wins, even if the wide card overlaps its neighbour
            // more. A drag by keyboard has no pointer, so this list is then empty and the overlap
            // of the rectangles decides; without that fallback, the arrow keys could never reach a
            // target.
            const underPointer = pointerWithin(args);
            return underPointer.length > 0 ? underPointer : rectIntersection(args);
          }}
          measuring={{ droppable: { strategy: MeasuringStrategy.Always } }}
          onDragStart={({ active }) => setDragged(orders.orders.find(({ id }) => id === active.id))}
          onDragCancel={() => setDragged(undefined)}
          onDragEnd={drop}
          accessibility={{
            announcements: {
              // These texts are read out by screen readers. At the start there is no target yet,
              // so the reference stands alone.
              onDragStart: ({ active }) => describe(active.id),
              onDragOver: ({ active, over }) => describe(active.id, over?.id),
              onDragEnd: ({ active, over }) => describe(active.id, over?.id),
              // Names no column, since the card goes back to where it was.
              onDragCancel: ({ active }) => describe(active.id),
            },
            screenReaderInstructions: { draggable: t("moveInstructions") },
          }}
        >
          <ColumnStrip columns={columns}>
            {(column) => (
              <KanbanColumn
                id={column.id}
                title={column.title}
                leading={column.driver && <ColumnDriver driver={column.driver} />}
                count={column.orders.length}
                emptyLabel={t("emptyColumn")}
                dropState={dropState(column)}
                unavailableReason={dragged && column.driver && availability(column.driver)}
                items={column.orders}
                renderItem={(order) => (
                  <DraggableOrder
                    order={order}
                    disabled={!isDispatchedBy(order, organizationId) || !isReassignable(order)}
                  >
                    {(handle) => card(order, handle)}
                  </DraggableOrder>
                )}
              />
            )}
          </ColumnStrip>
          <DragOverlay dropAnimation={null}>
            {dragged && <div className="rotate-1 rounded-lg shadow-panel">{card(dragged)}</div>}
          </DragOverlay>
        </DndContext>
      )}
    </div>
  );
}

/**
 * Resolves the presence once, so the mark on the picture and its label cannot disagree.
 */
function ColumnDriver({ driver }: { driver: FleetDriver }) {
  const label = useDriverPresenceLabel();
  const presence = resolveDriverPresence(driver);
  return (
    <DriverAvatar
      name={driver.name}
      photoUrl={driver.profilePhotoUrl}
      presence={presence}
      presenceLabel={label(presence)}
      alt=""
    />
  );
}

/** Tells why a driver cannot be given an order now; nothing when he can. */
function useColumnAvailability(organizationId: string): (driver: FleetDriver) => string | undefined {
  // The hooks run once here, and the returned function is plain. It can therefore be called for
  // any number of columns, inside loops and event handlers, where a hook could not be.
  const t = useTranslations("dispatchBoard.unavailable");
  const presenceLabel = useDriverPresenceLabel();
  const rules = useEffectiveFleetCompanyRules(organizationId);
  return (driver) => {
    // Company rules come before presence: a driver who is both blocked and unassignable by his
    // state is reported as blocked, with the reason.
    const reason = rules.driver(driver.id);
    if (reason) return t("blocked", { reason });
    const presence = resolveDriverPresence(driver);
    // The presence label doubles as the reason. Callers test for undefined, which is the sign that
    // the driver can take the order.
    return isAssignableDriverState(presence) ? undefined : presenceLabel(presence);
  };
}

/**
 * `children` is a function, so content is created just for the columns that the strip actually
 * mounts.
 */
type ColumnStripProps = {
  columns: readonly KanbanColumnModel<FleetDriver>[];
  children: (column: KanbanColumnModel<FleetDriver>) => React.ReactNode;
};

/** A fleet may have hundreds of columns: only those in sight exist. */
function ColumnStrip({ columns, children }: ColumnStripProps) {
  // The element that scrolls sideways; the virtualizer reads from it which columns are in view.
  const scroller = useRef<HTMLDivElement>(null);
  const isRtl = useDirection() === "rtl";
  // Positions follow from arithmetic: after 16 px of padding, the columns start at 16, 316 and
  // 616, and ten of them make a strip 3016 px wide. Three more on either side of the view are
  // mounted, so that a short scroll shows no gap.
  const virtualizer = useVirtualizer({
    horizontal: true,
    isRtl,
    count: columns.length,
    // A function, because the element does not exist yet during the first render.
    getScrollElement: () => scroller.current,
    estimateSize: () => COLUMN_STEP,
    overscan: 3,
    // Keyed by column id, so a column keeps its own state when columns before it appear or vanish.
    // The index stands in if there is no such column.
    getItemKey: (index) => columns[index]?.id ?? index,
    paddingStart: 16,
  });
  return (
    <div ref={scroller} className="thin-scrollbar min-h-0 flex-1 overflow-x-auto overflow-y-hidden pb-4">
      <div className="relative h-full" style={{ width: virtualizer.getTotalSize() }}>
        {virtualizer.getVirtualItems().map(({ key, index, start }) => {
          // May be undefined if the index lies beyond the present columns, hence the check before
          // drawing.
          const column = columns[index];
          // From right to left, columns are anchored at the right edge and must move the other
          // way: a start of 316 becomes a shift of -316 px.
          return (
            <div
              key={key}
              className="absolute inset-y-0 start-0"
              style={{ transform: `translateX(${isRtl ? -start : start}px)` }}
            >
              {column && children(column)}
            </div>
          );
        })}
      </div>
    </div>
  );
}
