/*
 * Lists a tour's orders, one row each, with state, reference, headline and position on the tour.
 * The order ids come from the tour and the details from a separate lookup, so a row can still be
 * drawn from the tour's stops when its order isn't in that lookup. Orders with a stop that awaits
 * a decision are collected once for the list and passed down as a flag, which replaces the usual
 * state badge.
 */
import { OrderTourPosition, orderState, useOrderStateLabel } from "#app/order-detail/components";
import { formatOrderReference, internalOrderStatusPresentation, orderHeadline } from "#app/orders";
import {
  decisionNeededStops,
  inSequence,
  type OrdersById,
  orderTourPosition,
  tourOrderIds,
  tourStopName,
} from "#app/tours";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";

type TourOrdersListProps = {
  tour: Tour;
  ordersById: OrdersById;
  /**
   * Without this callback the rows are plain blocks instead of buttons, so they take no focus and
   * offer nothing to click.
   */
  onOpenOrder?: ((orderId: string) => void) | undefined;
};

/** The orders of a tour, in the order in which the driver comes to them. */
export function TourOrdersList({ tour, ordersById, onOpenOrder }: TourOrdersListProps) {
  const t = useTranslations("tourSheet.orders");
  const orderIds = tourOrderIds(tour);
  // Decisions belong to stops while rows belong to orders. The set reduces them to order ids, so
  // an order with two such stops is marked once.
  const stuck = new Set(decisionNeededStops(tour).map(({ stop }) => stop.orderId));
  if (orderIds.length === 0) return <p className="text-trovela-grey">{t("empty")}</p>;
  return (
    <ul className="-mx-2 flex flex-col">
      {orderIds.map((id) => {
        // The lookup may give undefined here; the row then leaves out the badge and builds its
        // title from the tour.
        const row = <OrderRow tour={tour} orderId={id} order={ordersById.get(id)} isStuck={stuck.has(id)} />;
        return (
          <li key={id}>
            {onOpenOrder ? (
              <button
                type="button"
                aria-label={t("open", { reference: formatOrderReference(id) })}
                onClick={() => onOpenOrder(id)}
                className="w-full rounded-md px-2 py-2 text-start outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
              >
                {row}
              </button>
            ) : (
              <div className="px-2 py-2">{row}</div>
            )}
          </li>
        );
      })}
    </ul>
  );
}

type OrderRowProps = { tour: Tour; orderId: string; order: Order | undefined; isStuck: boolean };

/**
 * Built from spans throughout, because the row may sit inside a button, where HTML allows no block
 * elements such as div or p.
 */
function OrderRow({ tour, orderId, order, isStuck }: OrderRowProps) {
  const position = orderTourPosition(tour, orderId);
  return (
    <span className="flex items-center gap-3">
      <span className="flex min-w-0 flex-1 flex-col gap-1">
        <span className="flex items-center gap-2">
          {order && <OrderStateBadge order={order} organizationId={tour.organizationId} isStuck={isStuck} />}
          <span className="rounded bg-trovela-navy/8 px-1.5 font-mono font-semibold text-xs leading-5">
            {formatOrderReference(orderId)}
          </span>
        </span>
        <span className="truncate font-medium">{order ? orderHeadline(order) : endsOf(tour, orderId)}</span>
      </span>
      {position && (
        <span className="shrink-0 text-trovela-grey text-xs">
          <OrderTourPosition positions={position} />
        </span>
      )}
    </span>
  );
}

type OrderStateBadgeProps = { order: Order; organizationId: string; isStuck: boolean };

function OrderStateBadge({ order, organizationId, isStuck }: OrderStateBadgeProps) {
  const t = useTranslations("orderSheet");
  const labelOf = useOrderStateLabel();
  const state = orderState(order, organizationId);
  // A stuck order takes both colour and wording from the "exception" presentation, so the two
  // can't disagree. Otherwise both come from the order's state as worked out for the tour's
  // organization.
  const issue = isStuck ? internalOrderStatusPresentation("exception") : undefined;
  return (
    <Badge className={(issue ?? state.presentation).badgeClass}>
      {issue ? t(issue.statusLabelKey) : labelOf(state)}
    </Badge>
  );
}

/** Where an order begins and ends, as far as the tour itself knows. */
function endsOf(tour: Tour, orderId: string): string {
  // The stops are put in sequence before filtering, so the first and last names are the order's
  // outer ends on this tour. Stops named A, B and C give "A → C", without the one between. The
  // order is passed as undefined because this runs only when it isn't at hand. No matching stops
  // give an empty string.
  const names = inSequence(tour.stops)
    .filter((stop) => stop.orderId === orderId)
    .map((stop) => tourStopName(stop, undefined));
  return [names[0], names.at(-1)].filter(Boolean).join(" → ");
}
