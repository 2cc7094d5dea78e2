/*
 * Shows an order's route as two lines at most, its first and last stop, with the number of stops
 * left out noted on the last line.
 */
import { StopNumber } from "#app/order-detail/components";
import { currentOrderRouteStops } from "#app/orders";
import { splitDisplayAddress, townOf } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";

/** Both ends of an order's route, each in one line. */
export function OrderCardStops({ order }: { order: Order }) {
  const t = useTranslations("ordersList.route");
  const stops = currentOrderRouteStops(order);
  // A route with a single stop leaves the second place undefined, so that stop is not shown twice.
  const ends = [stops[0], stops.length > 1 ? stops.at(-1) : undefined];
  // Five stops give lines numbered 1 and 5 with 3 between. One stop gives -1 and none gives -2,
  // which is why the note asks for more than zero.
  const between = stops.length - 2;
  return ends.map((stop, end) => {
    if (!stop) return null;
    const { street, locality } = splitDisplayAddress(stop.address);
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: the two ends of a route.
      <p key={end} className="flex min-w-0 items-center gap-2 leading-5">
        <StopNumber>{end === 0 ? 1 : stops.length}</StopNumber>
        <span className="min-w-0 flex-1 truncate" title={[stop.name, stop.address].filter(Boolean).join(", ")}>
          <span className="font-medium">{stop.name || street || "—"}</span>{" "}
          <span className="text-trovela-grey">{locality && townOf(locality)}</span>
        </span>
        {end === 1 && between > 0 && (
          <span className="shrink-0 text-trovela-grey text-xs">{t("moreStops", { count: between })}</span>
        )}
      </p>
    );
  });
}
