/*
 * Builds the orders behind the fixtures, one with two stops on the way and one that runs direct,
 * both with the same two goods lines. Waypoints, addresses and allocations refer to each other by
 * position, so these lists have to stay in step.
 */
import { create } from "@bufbuild/protobuf";
import {
  type GoodsAllocation,
  type Order,
  OrderSchema,
  ShipmentLineSchema,
  StopActivity,
  WaypointKind,
} from "#sdk/gen/orders/v1/order_pb";

const { PICKUP, STOP, DROPOFF } = WaypointKind;
const { LOAD, UNLOAD } = StopActivity;

/**
 * Each `index` equals the position in this array and in `FIXTURE_ADDRESSES`, since `allocation`
 * and `place` pick entries by position.
 */
export const FIXTURE_WAYPOINTS = [
  { kind: PICKUP, index: 0, waypointId: "stop-pickup" },
  { kind: STOP, index: 1, waypointId: "stop-load" },
  { kind: STOP, index: 2, waypointId: "stop-unload" },
  { kind: DROPOFF, index: 3, waypointId: "stop-dropoff" },
];

export const FIXTURE_ADDRESSES = [
  "Lindenallee 12, 50667 Köln",
  "Hafenstraße 4, 47119 Duisburg",
  "Am Markt 3, 46446 Emmerich",
  "Kade 21, 1011 AB Amsterdam, Netherlands",
];

const LINES = [
  { lineId: "line-1", description: "Office chairs, boxed", unitCode: "C62", quantity: "24", quantityMilli: 24_000n },
  { lineId: "line-2", description: "Desk frames", unitCode: "XPX", quantity: "2", quantityMilli: 2000n },
].map((line) => create(ShipmentLineSchema, line));

/**
 * `at` is a position in `FIXTURE_WAYPOINTS`, and `amount` is in thousandths, so 10_000 stands for
 * 10 units.
 */
const allocation = (lineId: string, at: number, amount: number, activity: StopActivity) => ({
  lineId,
  waypoint: FIXTURE_WAYPOINTS[at],
  quantityMilli: BigInt(amount),
  activity,
});

/**
 * Each line unloads as much as it loads: 24 chairs come on at the pickup, 10 leave at stop 2 and
 * 14 at the drop-off.
 */
const SPLIT = [
  allocation("line-1", 0, 24_000, LOAD),
  allocation("line-1", 2, 10_000, UNLOAD),
  allocation("line-1", 3, 14_000, UNLOAD),
  allocation("line-2", 1, 2000, LOAD),
  allocation("line-2", 3, 2000, UNLOAD),
];

const place = (index: number) => ({ address: FIXTURE_ADDRESSES[index] });

/** An order from Cologne to Amsterdam that loads and unloads on the way. */
export function fixtureOrder(id: string, { isSplit = false }: { isSplit?: boolean } = {}): Order {
  return create(OrderSchema, {
    id,
    etag: '"1"',
    userId: "booker",
    organizationId: "fleet",
    pickup: place(0),
    stops: [place(1), place(2)],
    dropoff: place(3),
    routeWaypoints: FIXTURE_WAYPOINTS,
    stopActivities: [
      { waypoint: FIXTURE_WAYPOINTS[1], activity: LOAD },
      { waypoint: FIXTURE_WAYPOINTS[2], activity: UNLOAD },
    ],
    shipmentDetails: { lines: LINES },
    waypointDetails: FIXTURE_WAYPOINTS.map(({ index, waypointId }) => ({
      waypointIndex: index,
      waypointId,
      contact: { name: "Anke Ahlers", phone: `+4922155501${index}00` },
    })),
    goodsAllocations: isSplit ? SPLIT : [],
  });
}

/** The same goods on their way from door to door. */
export const fixtureDirectOrder = (id: string): Order =>
  create(OrderSchema, {
    id,
    etag: '"1"',
    userId: "booker",
    organizationId: "fleet",
    pickup: place(0),
    dropoff: place(3),
    routeWaypoints: [
      { kind: PICKUP, index: 0, waypointId: "pickup" },
      { kind: DROPOFF, index: 1, waypointId: "dropoff" },
    ],
    shipmentDetails: { lines: LINES },
  });

/** Stores what the editor sends, with a new entity tag each time. */
export function withAllocations(order: Order, goodsAllocations: GoodsAllocation[]): Order {
  // The tag carries its own quotation marks, so they are removed before counting: `"1"` becomes 1,
  // then `"2"`. The text between them has to be a number.
  const version = Number(order.etag.replaceAll('"', "")) + 1;
  // The spread makes a new object, so the order passed in keeps its allocations and tag.
  return create(OrderSchema, { ...order, goodsAllocations, etag: `"${version}"` });
}
