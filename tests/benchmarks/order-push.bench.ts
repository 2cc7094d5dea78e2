/*
 * Times how long a new order takes from the call that creates it to the event on a colleague's
 * gateway connection. One platform, one client and one token serve all the runs. Each run opens
 * and closes a connection of its own.
 */
import { createClient } from "@connectrpc/connect";
import { it } from "vitest";
import { openGateway, serviceToken, signInOnDesktop, startPlatform, transportFor } from "#platform";
import { buildDispatchQueueTopic } from "#sdk/gateway";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { benchmark } from "../support";

const pickup = { address: "Industriestraße 14, 50735 Köln", latitude: 50.973, longitude: 6.962 };
const dropoff = { address: "Bornheimer Straße 180, 53119 Bonn", latitude: 50.738, longitude: 7.083 };

it("pushes a new order to a colleague", async () => {
  const platform = await startPlatform();
  const orders = createClient(OrderService, await transportFor(platform, "sabine.kessler@trovela.example"));
  const { access_token: token } = await serviceToken(
    platform,
    await signInOnDesktop(platform, "tobias.arndt@trovela.example"),
  );

  await benchmark("a new order to a colleague's desk", 20, async () => {
    const colleague = openGateway(platform, { headers: { authorization: `Bearer ${token}` } });
    await colleague.hears("hello_ack");
    colleague.send({ type: "subscribe", topic: buildDispatchQueueTopic("org-rheinland"), id: "1" });
    await colleague.hears("ack");
    // The clock starts after the subscription is acknowledged, so connecting stays out of the
    // figure and the order cannot come before its listener.
    const begin = performance.now();
    // The event may arrive before the call's answer, so both are awaited together and the slower
    // one sets the figure.
    await Promise.all([
      orders.createInternalOrder({ pickup, dropoff, vehicleTypeId: "long-van" }),
      colleague.hears("event"),
    ]);
    const time = performance.now() - begin;
    colleague.close();
    return time;
  });
  await platform.stop();
});
