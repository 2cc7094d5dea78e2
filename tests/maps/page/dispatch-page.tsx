/*
 * Shows the dispatch map with fixed data for a test: one driver, one tour of two stops and one
 * pending order in Köln. A click on a marker is kept as text, shown in the output for the test to
 * read, and fed back to the map as its selection.
 */
import { create } from "@bufbuild/protobuf";
import { useState } from "react";
import { DispatchMap } from "#app/dispatch/board/components";
import { LocationSchema, OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderSchema } from "#sdk/gen/orders/v1/order_pb";

const place = (latitude: number, longitude: number, address: string) =>
  create(LocationSchema, { latitude, longitude, address });
const orders = [
  create(OrderSchema, {
    id: "waiting",
    status: OrderStatus.PENDING,
    pickup: place(50.96, 6.9, "Venloer Straße 12, 50823 Köln"),
    dropoff: place(50.9, 7.05, "Frankfurter Straße 80, 51145 Köln"),
  }),
];
/**
 * The test finds the route's line by this color.
 */
const tours = [
  {
    id: "west",
    label: "Köln West",
    color: "#0f766e",
    orderIds: ["on tour"],
    stops: [
      { stopId: "1", orderId: "on tour", lat: 50.93, lng: 6.87, number: 1 },
      { stopId: "2", orderId: "on tour", lat: 50.98, lng: 6.98, number: 2 },
    ],
  },
];

/** A driver, a tour and an order that waits, on the dispatch map. */
export function DispatchPage() {
  // Holds the type and id of the last marker clicked: "order waiting" selects the order, while
  // "driver d1" clears that selection.
  const [picked, setPicked] = useState("");
  // Date.now is passed uncalled, so it runs for the first render and the driver's last sign of
  // life stays the same in later ones.
  const [nowMs] = useState(Date.now);
  const driver = { id: "d1", userId: "u1", name: "Jonas Wiebe", lastSeenAt: new Date(nowMs).toISOString() };
  return (
    <main style={{ height: "100vh" }}>
      <output>{picked}</output>
      <DispatchMap
        organizationId=""
        drivers={[{ ...driver, location: { latitude: 50.94, longitude: 6.96 } }]}
        orders={orders}
        tours={tours}
        selectedOrderId={picked.startsWith("order") ? "waiting" : null}
        frameKey="all"
        onMarkerClick={(type, id) => setPicked(`${type} ${id}`)}
      />
    </main>
  );
}
