/*
 * Reads active orders page by page through useHeldOrders and returns that query with its list
 * narrowed to what belongsOnBoard accepts.
 */
import { createClient } from "@connectrpc/connect";
import { useMemo } from "react";
import { orderTransport } from "#app/runtime";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { belongsOnBoard } from "../rules/board-orders";
import { useHeldOrders } from "./use-held-orders";

const orders = createClient(OrderService, orderTransport);
/**
 * One shared array, so the memo below sees the same input on each render while there is no data.
 */
const NO_ORDERS: Order[] = [];

/** Every order that the fleet has to see to, as it stands now. */
export function useBoardOrders(organizationId: string) {
  const query = useHeldOrders({
    organizationId,
    name: ["board"],
    readPage: (part, options) => orders.listOrders({ activeOnly: true, ...part }, options),
  });
  const held = query.data?.orders ?? NO_ORDERS;
  const active = useMemo(() => held.filter((order) => belongsOnBoard(order, organizationId)), [held, organizationId]);
  return { ...query, orders: active };
}
