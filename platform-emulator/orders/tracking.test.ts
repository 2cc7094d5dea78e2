/*
 * Runs a whole platform and follows the orders of one business that are under way. It reads the
 * arrival estimates, lets the drivers report three more times, and expects each estimate to have
 * dropped and each order's topic to have been heard. Then it opens a tracking link without signing
 * in.
 */
import { createClient } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { buildOrderTopic } from "#sdk/gateway";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { reportAllDrivers } from "../dispatch/driver-apps";
import { startPlatform } from "../platform";
import { transportFor } from "../testing/sign-in";
import { isTracked } from "./tracked-driver";

it("brings each driver of a business nearer, and shows the same to whoever has the link", async () => {
  const platform = await startPlatform();
  try {
    const orders = createClient(OrderService, await transportFor(platform, "karsten.bergmann@trovela.example"));
    const running = (await orders.listOrders({ activeOnly: true, limit: 100 })).orders.filter(isTracked);
    // Without this, the loops below could run over an empty list and check nothing.
    expect(running.length).toBeGreaterThan(1);
    const arrivals = () =>
      Promise.all(
        running.map(async ({ id }) => {
          const { snapshot } = await orders.getOrderTrackingSnapshot({ orderId: id });
          // A missing estimate becomes NaN, which is never less than anything, so the comparison
          // fails instead of passing by chance.
          return snapshot?.etaMinutes ?? Number.NaN;
        }),
      );
    // Comes before the first reading and before the subscription, so the topics heard stem from
    // the later rounds.
    reportAllDrivers(platform, 5);
    const before = await arrivals();
    const heard = new Set<string>();
    platform.events.subscribe(({ topic }) => heard.add(topic));
    for (let minute = 0; minute < 3; minute += 1) reportAllDrivers(platform, 60);
    // Promise.all keeps the order of running, so the same index means the same order in both
    // readings.
    for (const [index, minutes] of (await arrivals()).entries()) expect(minutes).toBeLessThan(before[index] ?? 0);
    for (const { id } of running) expect(heard).toContain(buildOrderTopic("org-bergmann", id));

    const [order] = running;
    const { trackingUrl } = await orders.createOrderTrackingLink({ orderId: order?.id });
    expect(trackingUrl).not.toContain(order?.id);
    const open = (url: string) => fetch(url, { headers: { accept: "application/json" } });
    const { arrival, stops } = (await (await open(trackingUrl)).json()) as { arrival: string; stops: string[] };
    // Only a live estimate has this form; the planned pickup reads differently.
    expect(arrival).toMatch(/ in \d+ min/);
    expect(stops).toHaveLength(2);
    // One more character makes it another secret, which belongs to no order.
    expect((await open(`${trackingUrl}x`)).status).toBe(404);
  } finally {
    await platform.stop();
  }
});
