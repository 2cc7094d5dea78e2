import { useFleetCatalogExtras, useVehicleExtras } from "#app/order-creation";
import { type CatalogExtra, isFleetInternalOrder } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** The extras of an order as they are offered today, under their names in the reader's language. */
export function useCatalogExtras(order: Order): readonly CatalogExtra[] | undefined {
  const vehicleTypeId = order.extras.length > 0 ? order.vehicleTypeId : "";
  const isInternal = isFleetInternalOrder(order);
  const ofFleet = useFleetCatalogExtras(isInternal ? vehicleTypeId : "");
  const ofPlatform = useVehicleExtras(isInternal ? "" : vehicleTypeId);
  return (isInternal ? ofFleet : ofPlatform).data;
}
