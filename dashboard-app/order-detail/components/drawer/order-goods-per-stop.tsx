/*
 * Shows the editor for goods per stop where shouldShowGoodsAllocations allows it, and tells it
 * which waypoints have been reached.
 */
import { GoodsAllocationsEditor } from "#app/order-detail/editing";
import { shouldShowGoodsAllocations } from "#app/orders/goods";
import type { Order, OrderRouteProgress } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { OrderSheetRow } from "./order-sheet-parts";

type OrderGoodsPerStopProps = {
  order: Order;
  editable: boolean;
  routeProgress: OrderRouteProgress | undefined;
  onSaved: () => void;
};

/** Which goods are loaded and unloaded where, on routes with stops between. */
export function OrderGoodsPerStop({ routeProgress, ...editor }: OrderGoodsPerStopProps) {
  const t = useTranslations("goodsAllocations");
  if (!shouldShowGoodsAllocations(editor.order, editor.editable)) return null;
  // A waypoint counts as reached once it has an arrival time: of two with only the first arrived
  // at, the set holds the first id. Without route progress this is undefined, which makes an empty
  // set.
  const reached = routeProgress?.waypoints.flatMap(({ waypoint, arrivedAt }) =>
    waypoint && arrivedAt ? waypoint.waypointId : [],
  );
  return (
    <OrderSheetRow label={t("title")}>
      <GoodsAllocationsEditor {...editor} reachedWaypointIds={new Set(reached)} />
    </OrderSheetRow>
  );
}
