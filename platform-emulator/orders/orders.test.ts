import { create } from "@bufbuild/protobuf";
import { Code, ConnectError, createClient, type Transport } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import {
  CreateInternalOrderRequestSchema,
  OrderService,
  StopActivity,
  type UpdateOrderDetailsRequest,
} from "#sdk/gen/orders/v1/order_pb";
import { type Platform, startPlatform, transportFor } from "../index";

let platform: Platform;
const transports: Record<string, Transport> = {};
const orders = (person: string) => createClient(OrderService, transports[person] as Transport);

beforeAll(async () => {
  platform = await startPlatform();
  for (const person of ["sabine.kessler", "tobias.arndt", "holger.lahn"]) {
    transports[person] = await transportFor(platform, `${person}@trovela.example`);
  }
});
afterAll(() => platform.stop());

const cologne = { address: "Industriestraße 14, 50735 Köln", latitude: 50.973, longitude: 6.962 };
const bonn = { address: "Bornheimer Straße 180, 53119 Bonn", latitude: 50.738, longitude: 7.083 };

const newOrder = (clientIntentId: string, agreedPriceCents = 12_900n) => ({
  clientIntentId,
  pickup: cologne,
  dropoff: bonn,
  vehicleTypeId: "long-van",
  pricing: { case: "agreedPriceCents" as const, value: agreedPriceCents },
});

it("keeps an amount that no JavaScript number can hold", async () => {
  const { order } = await orders("sabine.kessler").createInternalOrder(newOrder("large", 9007199254740993n));
  const read = await orders("tobias.arndt").getOrder({ id: order?.id });
  expect(read.order?.fareTotal?.amountCents).toBe(9007199254740993n);
});
