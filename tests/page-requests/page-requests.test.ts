/*
 * Sends the dashboard's own requests through the desktop host's network bridge to a running
 * platform, with no window involved. The setup joins the two sides by hand: it catches the
 * listener that the bridge registers, and each request of the page gets a message channel whose
 * one port goes to that listener. The tests then use the ordinary order client and check what this
 * path must preserve: one order per attempt, exact amounts, many requests at once, and retries
 * that depend on the kind of failure.
 */
import { MessageChannel } from "node:worker_threads";
import { Code, createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { afterAll, beforeAll, expect, it } from "vitest";
import {
  createDashboardQueryClient,
  createDesktopPlatform,
  installDashboardPlatform,
  orderTransport,
} from "#app/runtime";
import { createFakeHost, fakeSession } from "#app/runtime/testing";
import { type Platform, rpcFault, serviceToken, signInOnDesktop, startPlatform } from "#platform";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { HostChannels } from "#shell/channels";
import { createNetworkBridge } from "#shell/network";
import { createSessionEpoch } from "#shell/session";

const orders = createClient(OrderService, orderTransport);
let platform: Platform;

/** The page's own requests through the host's own checks to the platform: all but the window between them. */
beforeAll(async () => {
  platform = await startPlatform();
  const { access_token: token } = await serviceToken(
    platform,
    await signInOnDesktop(platform, "sabine.kessler@trovela.example"),
  );
  const sessionEpoch = createSessionEpoch({ onTransitionBegin: () => {} });
  // An empty function until createNetworkBridge registers its listener through the fake ipc below,
  // which must happen before the first request.
  let openRequest: (event: { ports: unknown[] }, request: unknown) => void = () => {};
  createNetworkBridge({
    ipc: {
      on: (_channel: string, listener: typeof openRequest) => (openRequest = listener),
    } as unknown as HostChannels,
    assertSender: () => {},
    apiBaseUrl: new URL(platform.origin),
    auth: { getSessionCookie: async () => "", getServiceToken: async () => token },
    fetchImpl: fetch,
    sessionEpoch,
    onAuthoritativeSessionLoss: async () => {},
  });

  const { bridge } = createFakeHost({ session: fakeSession("user-sabine", "org-rheinland") });
  // The page captures its epoch from the same object that the bridge was given, so both sides
  // speak of one session.
  bridge.storage.captureSessionEpoch = async () => sessionEpoch.capture();
  bridge.network.open = async (request) => {
    const { port1, port2 } = new MessageChannel();
    const hostPort = {
      // A Node port hands over the bare value, while the listener expects an event with a data
      // field, so the value is wrapped.
      on: (event: string, listen: (event: { data: unknown }) => void) => port1.on(event, (data) => listen({ data })),
      start: () => port1.start(),
      postMessage: (frame: unknown) => port1.postMessage(frame),
      close: () => port1.close(),
    };
    // The host may answer before the page listens. Those frames wait in the channel, since a Node
    // port starts delivering when a "message" listener is added.
    openRequest({ ports: [hostPort] }, request);
    return {
      cancel: () => port2.postMessage({ type: "cancel" }),
      credit: (bytes) => port2.postMessage({ type: "credit", bytes }),
      onMessage(listener) {
        port2.on("message", listener);
        return () => port2.off("message", listener);
      },
    };
  };
  installDashboardPlatform(createDesktopPlatform({ bridge, embeddedStripe: false, reloadPage: () => {} }));
});
afterAll(() => platform.stop());

/**
 * The fixed intent id marks repeated calls as one attempt. The price is 2^53 + 1, which a
 * JavaScript number would round to 9007199254740992, so a conversion anywhere on the way shows up
 * as a wrong amount.
 */
const newOrder = {
  clientIntentId: "one-attempt",
  pickup: { address: "Industriestraße 14, 50735 Köln", latitude: 50.973, longitude: 6.962 },
  dropoff: { address: "Bornheimer Straße 180, 53119 Bonn", latitude: 50.738, longitude: 7.083 },
  vehicleTypeId: "long-van",
  pricing: { case: "agreedPriceCents" as const, value: 9_007_199_254_740_993n },
};

it("creates one order for one attempt, also when the first answer was lost, at its exact price", async () => {
  platform.faults.add({ path: "/orders.v1.OrderService/CreateInternalOrder", times: 1, drop: "after" });
  await expect(orders.createInternalOrder(newOrder)).rejects.toThrow("The authenticated request failed");
  const { order } = await orders.createInternalOrder(newOrder);
  const repeated = await orders.createInternalOrder(newOrder);
  expect(repeated.order?.id).toBe(order?.id);
  expect(order?.fareTotal?.amountCents).toBe(9_007_199_254_740_993n);
  const { orders: found } = await orders.listInternalOrders({ q: order?.id, limit: 10 });
  expect(found).toHaveLength(1);
});

it("lets none of many requests fail for being many", async () => {
  // All sixty start together, and Promise.all rejects as soon as one of them fails.
  const answers = await Promise.all(Array.from({ length: 60 }, () => orders.listInternalOrders({ limit: 5 })));
  expect(answers.every(({ orders: found }) => found.length > 0)).toBe(true);
});

it("asks again after a short failure, and not after a refusal", async () => {
  const path = "/orders.v1.OrderService/GetOrder";
  const client = createDashboardQueryClient();
  const {
    orders: [first],
  } = await orders.listInternalOrders({ limit: 1 });
  // Loading goes through the query client and not straight to the service, so that the client's
  // retry rule applies. The id is part of the key, which keeps the two loads below apart in the
  // cache.
  const load = (id = "") =>
    client.fetchQuery({
      queryKey: createConnectQueryKey({
        schema: OrderService.method.getOrder,
        input: { id },
        transport: orderTransport,
        cardinality: "finite",
      }),
      queryFn: () => orders.getOrder({ id }),
    });
  platform.faults.add(rpcFault(path, Code.Unavailable));
  expect((await load(first?.id)).order?.id).toBe(first?.id);
  await expect(load("unknown")).rejects.toMatchObject({ code: Code.NotFound });
});
