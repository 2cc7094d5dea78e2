import type { ListAvailableOrdersResponse, RichOrder } from "#sdk/gen/orders/v1/order_pb";

type OrderPage = Pick<ListAvailableOrdersResponse, "richOrders" | "total">;

/**
 * The marketplace as it stands now, read no further than until its orders are complete again: the newest come first. Of the
 * orders that were held, those that have changed are read anew, wherever they stand.
 */
export async function* newsOfOrders(
  pages: AsyncIterable<OrderPage>,
  held: readonly RichOrder[],
  changedIds: readonly string[],
): AsyncGenerator<OrderPage> {
  const read = new Set<string>();
  const isKnown = ({ order }: RichOrder) =>
    order !== undefined && !changedIds.includes(order.id) && !read.has(order.id);
  for await (const page of pages) {
    yield page;
    for (const { order } of page.richOrders) if (order) read.add(order.id);
    const rest = held.filter(isKnown);
    if (read.size + rest.length === page.total) {
      yield { richOrders: rest, total: page.total };
      return;
    }
  }
}
