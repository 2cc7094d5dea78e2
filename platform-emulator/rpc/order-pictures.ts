import type { Interceptor } from "@connectrpc/connect";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { withVehiclePhoto } from "../vehicles/vehicle-files";

/** Orders keep the name of their vehicle's picture. Whoever gets one can open it for a while. */
export const orderPictures =
  (files: Pick<Backend, "storage">): Interceptor =>
  (next) =>
  async (call) => {
    const answer = await next(call);
    if (answer.stream) return answer;
    const { order, orders = [] } = answer.message as { order?: Order; orders?: Order[] };
    for (const held of order ? [order, ...orders] : orders) withVehiclePhoto(files, held);
    return answer;
  };
