import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { orderTransport, platformNow } from "#app/runtime";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { freeWaitingSeconds } from "../rules/stop-clock";

const orders = createClient(OrderService, orderTransport);
const MINUTE_MS = 60_000;

/** The customer may still come. */
export class NoShowTooEarlyError extends Error {
  override readonly name = "NoShowTooEarlyError";
  readonly possibleFrom: Date;

  constructor(possibleFrom: Date, cause: unknown) {
    super("The free waiting time is not over", { cause });
    this.possibleFrom = possibleFrom;
  }
}

type NoShow = { id: string; etag: string; reason: string };

/** Ends an order whose customer did not come. A report that comes too early says from when on it counts. */
export async function reportNoShow(noShow: NoShow): Promise<void> {
  try {
    await orders.driverMarkOrderNoShow(noShow);
  } catch (error) {
    if (ConnectError.from(error).code !== Code.FailedPrecondition) throw error;
    const { loadingTime } = await orders
      .getOrderLoadingTime({ orderId: noShow.id })
      .catch(() => ({ loadingTime: undefined }));
    const seconds = freeWaitingSeconds(loadingTime);
    if (seconds <= 0) throw error;
    // Clocks show whole minutes.
    const possibleFrom = Math.ceil((platformNow() + seconds * 1000) / MINUTE_MS) * MINUTE_MS;
    throw new NoShowTooEarlyError(new Date(possibleFrom), error);
  }
}
