/*
 * Checks that an order is invalidated when its tour loses it while a read of the tours is still
 * under way. The cache starts with order o1 on tour t1, an event for t1 arrives through a fake
 * gateway, and the open read then answers without o1.
 */
import { create } from "@bufbuild/protobuf";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { QueryObserver } from "@tanstack/react-query";
import { expect, it, onTestFinished } from "vitest";
import {
  createDashboardQueryClient,
  type DashboardPlatform,
  disconnectAllGateways,
  installDashboardPlatform,
  orderTransport as transport,
} from "#app/runtime";
import { FakeGateway } from "#app/runtime/testing";
import { buildFleetToursDispatcherTopic } from "#sdk/gateway";
import { ListToursResponseSchema, TourService } from "#sdk/gen/orders/v1/tour_pb";
import { followTours } from "./follow-tours";

it("reads an order anew that has left its tour, also when the tour is known without it by then", async () => {
  const gateway = new FakeGateway();
  const auth = { getSessionIdentity: async () => ({ organizationId: "fleet", subject: "u1" }) };
  const gatewayUrl = "wss://gateway.example/ws";
  const platform = { surface: "desktop", auth, gatewayUrl, gatewaySocketTransport: gateway.transport };
  onTestFinished(installDashboardPlatform(platform as unknown as DashboardPlatform));
  onTestFinished(disconnectAllGateways);

  const client = createDashboardQueryClient();
  const answers: ((orderIds: string[]) => void)[] = [];
  const queryKey = createConnectQueryKey({ schema: TourService.method.listTours, transport, cardinality: "finite" });
  const toursWith = (orderIds: string[]) =>
    create(ListToursResponseSchema, { tours: [{ id: "t1", stops: orderIds.map((orderId) => ({ orderId })) }] });
  client.setQueryData(queryKey, toursWith(["o1"]));
  // Each read stays open until the test calls its entry in answers, which lets the event arrive
  // before the answer does.
  const queryFn = () => new Promise((resolve) => answers.push((orderIds) => resolve(toursWith(orderIds))));
  // The observer makes the query active, so that invalidating it triggers a read. The stale time
  // keeps subscribing from causing one itself.
  onTestFinished(new QueryObserver(client, { queryKey, queryFn, staleTime: 60_000 }).subscribe(() => {}));
  client.setQueryData(["order", "o1"], "on tour");

  onTestFinished(followTours(client, "fleet"));
  // This read is caused by followTours alone, before any event.
  await expect.poll(() => answers.length).toBe(1);
  gateway.publish(buildFleetToursDispatcherTopic("fleet"), { tourId: "t1" });
  // Leaves time for the event to be heard while the cache still lists o1 on the tour.
  await new Promise((resolve) => setTimeout(resolve, 20));
  answers[0]?.([]);
  await expect.poll(() => client.getQueryState(["order", "o1"])?.isInvalidated).toBe(true);
});
