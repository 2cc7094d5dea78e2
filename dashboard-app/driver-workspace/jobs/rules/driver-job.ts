import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

export const isOpenForAcceptance = ({ status }: Pick<Order, "status">): boolean =>
  status === OrderStatus.PENDING || status === OrderStatus.ACCEPTED;

/** What a vehicle must carry for this job. */
export const requiredEquipmentOf = ({ extras }: Pick<Order, "extras">): string[] => [
  ...new Set(extras.flatMap(({ requiredEquipmentIds }) => requiredEquipmentIds)),
];

/** The vehicles that have all of it. */
export const vehiclesWithEquipment = <Vehicle extends { equipmentIds: readonly string[] }>(
  vehicles: readonly Vehicle[],
  equipmentIds: readonly string[],
): Vehicle[] => vehicles.filter((vehicle) => equipmentIds.every((id) => vehicle.equipmentIds.includes(id)));
