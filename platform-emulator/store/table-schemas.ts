import { OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { FleetVehicleSchema } from "#sdk/gen/vehicles/v1/vehicles_pb";

/** Every kind of record that the services share. A new service adds its own here. */
export const TABLE_SCHEMAS = {
  orders: OrderSchema,
  fleetVehicles: FleetVehicleSchema,
} as const;
