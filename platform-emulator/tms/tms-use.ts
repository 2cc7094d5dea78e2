import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsUsageMeter } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { isOfFleet } from "../orders/order-access";
import type { Store } from "../store/store";
import type { MonthlyUse } from "./tms-costs";

/** How many orders of its own a fleet placed in a period. */
export const ordersIn = (store: Store, fleetId: string, [start, end]: [Date, Date]): bigint =>
  BigInt(
    store.orders.list(fleetId).filter((order) => {
      const at = order.createdAt && timestampDate(order.createdAt);
      return isOfFleet(order) && at && at >= start && at < end;
    }).length,
  );

/** What a fleet has used in a period, as far as its contract counts it. */
export function monthlyUse(store: Store, { organizationId, modules }: TmsContract, period: [Date, Date]): MonthlyUse {
  const orders = ordersIn(store, organizationId, period);
  const has = (id: string) => modules.some(({ moduleId }) => moduleId === id);
  return {
    orders,
    meters: [
      ...(has("native_pod") ? [{ meter: TmsUsageMeter.ECMR_ISSUED, units: orders / 6n }] : []),
      ...(has("ai_agent") ? [{ meter: TmsUsageMeter.AI_REQUEST, units: orders * 2n }] : []),
    ],
  };
}
