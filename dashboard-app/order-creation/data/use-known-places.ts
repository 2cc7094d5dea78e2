/*
 * Collects suggestions for the order form from two sources: the places in the organization's CRM
 * and the latest orders of the chosen type. The orders yield both recent addresses and recent
 * goods, and the saved places are passed along when the recent ones are worked out.
 */
import { useQuery } from "@connectrpc/connect-query";
import { useMemo } from "react";
import { useOwnCrmPlaces } from "#app/fleet/partners";
import {
  orderTransport,
  QUERY_STALE_TIMES,
  toRecentPlaceSuggestions,
  toSavedPlaceSuggestions,
  useSession,
} from "#app/runtime";
import type { CrmPlace } from "#sdk/gen/crm/v1/crm_pb";
import { type ListOrdersResponse, type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { goodsProfileFromShipmentDetails } from "../rules/goods-lines";
import type { OrderType } from "./use-order-form-options";

const RECENT_ORDERS_LIMIT = 20;
/**
 * Shared empty lists keep the same identity while data is missing; a new [] on each render would
 * make the memo below run again every time.
 */
const NO_PLACES: readonly CrmPlace[] = [];
const NO_ORDERS: readonly Order[] = [];

const readOrders = ({ orders }: Pick<ListOrdersResponse, "orders">) => orders;

/** Addresses and goods that the user has ordered with before, for choice in the form. */
export function useOrderMemory(orderType: OrderType) {
  const t = useTranslations("dashboardPlaceOrder");
  const options = { transport: orderTransport, staleTime: QUERY_STALE_TIMES.DYNAMIC, meta: { silent: true } };
  const isInternal = orderType === "internal";
  const organizationId = useSession().data?.session.activeOrganizationId ?? "";
  // Hooks may not be called conditionally, so both order queries are set up and enabled lets just
  // one of them ask. The same flag later picks whose answer is read.
  const placed = useQuery(
    OrderService.method.listOrders,
    { offset: 0, limit: RECENT_ORDERS_LIMIT },
    { ...options, enabled: !isInternal, select: readOrders },
  );
  const internal = useQuery(
    OrderService.method.listInternalOrders,
    { offset: 0, limit: RECENT_ORDERS_LIMIT },
    { ...options, enabled: isInternal, select: readOrders },
  );
  // biome-ignore lint/plugin: suggestions may be missing
  const { data: places = NO_PLACES } = useOwnCrmPlaces(organizationId);
  // biome-ignore lint/plugin: suggestions may be missing
  const { data: orders = NO_ORDERS, isFetched: isLoaded } = isInternal ? internal : placed;

  // isLoaded comes from isFetched, which also turns true after a failed request, so it can stand
  // beside an empty list. Orders without a usable goods profile add nothing, as flatMap drops the
  // empty array.
  return useMemo(() => {
    const savedPlaces = toSavedPlaceSuggestions(places, { home: t("savedPlaceHome"), work: t("savedPlaceWork") });
    return {
      /** The latest first. */
      orders,
      isLoaded,
      savedPlaces,
      recentPlaces: toRecentPlaceSuggestions(orders, savedPlaces),
      recentGoodsProfiles: orders.flatMap(
        ({ shipmentDetails }) => goodsProfileFromShipmentDetails(shipmentDetails) ?? [],
      ),
    };
  }, [places, orders, isLoaded, t]);
}
