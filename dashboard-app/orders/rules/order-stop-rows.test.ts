/*
 * Checks the stop rows, the route lookups and the delivery details, the first two mainly against
 * one shared order. Its route has four waypoints: the pickup at 0, stops at 1 and 2, and a
 * drop-off at 3 that is also a return. The German texts are loaded once before the tests, so the
 * expectations contain the wording of the real catalog.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { createTranslator } from "use-intl";
import { beforeAll, expect, it } from "vitest";
import { loadSurfaceCatalog, toMessages } from "#app/runtime";
import {
  OrderSchema,
  StopActivity,
  WaypointArrivalPunctuality,
  WaypointExecutionSchema,
  WaypointStatus,
} from "#sdk/gen/orders/v1/order_pb";
import type { DashboardMessages } from "#ui/environment";
import { buildOrderStopRows } from "./order-stop-rows";
import { lastDeliveryIndex, resolveWaypointId, routeWaypointIndexOf } from "./route-waypoints";
import { arrivalNoticeValue, waypointDeliveryDetails } from "./waypoint-details";

const at = (time: string) => timestampFromDate(new Date(time));

/**
 * Each waypoint stands for a different case: a moved pickup, a late stop with customer data, a
 * loading stop whose window has only an end, and a drop-off with no address.
 */
const order = create(OrderSchema, {
  scheduledTime: "2026-05-04T06:00:00Z",
  pickup: { address: "Hafenstraße 4, 50735 Köln, Germany" },
  stops: [{ address: "Ringstraße 9, Bonn" }, { address: "Lager Nord, Köln" }],
  dropoff: {},
  routeWaypoints: [0, 1, 2, 3].map((index) => ({ index, waypointId: `w${index}` })),
  returnWaypointIds: ["w3"],
  stopActivities: [{ waypoint: { index: 2 }, activity: StopActivity.LOAD }],
  waypointDetails: [{ waypointIndex: 1, contact: { name: " " }, details: " Hof links " }],
  crmContext: { stopContexts: [{ waypointIndex: 1, contactSnapshot: { phone: "0228 1" }, crmPlaceLabel: "Werk 2" }] },
  externalTmsReference: { tourNumber: "4711", stops: [{ waypointId: "w1", shipmentNumbers: ["A1", "B2"] }] },
  waypointTimeWindows: [
    // The fleet has moved the pickup to the next day.
    { waypoint: { index: 0 }, timeWindow: { start: at("2026-05-03T08:00Z"), end: at("2026-05-03T09:00Z") } },
    {
      waypoint: { index: 1 },
      timeWindow: { start: at("2026-05-04T08:00Z"), end: at("2026-05-04T09:00Z") },
      arrival: {
        punctuality: WaypointArrivalPunctuality.LATE,
        arrivedAt: at("2026-05-04T10:15Z"),
        deviationMinutes: 75,
      },
    },
    { waypoint: { index: 2 }, timeWindow: { end: at("2026-05-05T09:00Z") } },
  ],
});
/**
 * 10:30 UTC is 12:30 in Berlin in May, hence "Erledigt 12:30" below.
 */
const done = create(WaypointExecutionSchema, {
  waypoint: { index: 1 },
  status: WaypointStatus.COMPLETED,
  completedAt: at("2026-05-04T10:30Z"),
});

const refused = create(WaypointExecutionSchema, { waypoint: { index: 2 }, status: WaypointStatus.FAILED });

let messages: DashboardMessages;
// Loading the catalog gets 30 seconds instead of the default limit for hooks.
beforeAll(async () => {
  messages = toMessages(await loadSurfaceCatalog("dashboard", "de"));
}, 30_000);

it("describes the stops of a route to its readers", () => {
  // Time zone and clock are fixed so that the labels do not depend on the machine. Now is 14:00 in
  // Berlin on 4 May, the day of both the pickup and the completed stop, so neither label needs a
  // date.
  const rows = buildOrderStopRows(order, {
    timeZone: "Europe/Berlin",
    executions: [done, refused],
    t: createTranslator({ locale: "de", messages, namespace: "orderSheet" }),
    tWindow: createTranslator({ locale: "de", messages, namespace: "timeWindows" }),
    locale: "de",
    now: new Date("2026-05-04T12:00Z"),
  });
  // The pickup shows its scheduled time, 06:00 UTC or 08:00 in Berlin, instead of the window of
  // the day before. Stop 1 has no activity of its own and reads as unloading because stop 2 loads.
  // The last waypoint has neither a window nor a report, and being a return outweighs being the
  // drop-off.
  expect(rows.map((row) => [row.address, row.timeWindowLabel, row.activityLabel])).toEqual([
    ["Hafenstraße 4, 50735 Köln", "Heute, 08:00", undefined],
    ["Ringstraße 9, Bonn", "Erledigt 12:30", "Entladen"],
    ["Lager Nord, Köln", "Nicht möglich", "Beladen"],
    ["—", undefined, "Rücktransport"],
  ]);
  // The window ended at 09:00 and the driver came at 10:15, which makes the 75 minutes shown as "1
  // Std. 15 Min.".
  expect(rows[1]).toMatchObject({
    name: "Werk 2",
    contact: { phone: "0228 1" },
    details: "Hof links",
    arrival: { label: "1 Std. 15 Min. verspätet", tone: "negative" },
    externalShipments: { title: "TMS des Kunden: 2 Sendungen", numbers: "A1, B2" },
  });
});

it("finds stops by their place in the route", () => {
  // Waypoint 3 only takes goods back, so the last delivery is at 2.
  expect(lastDeliveryIndex(order)).toBe(2);
  // Pickup and drop-off are found by name, even with blanks around it, other stops by their
  // waypoint id; an unknown id gives undefined.
  expect([" pickup ", "dropoff", "w2", "w9"].map((name) => routeWaypointIndexOf(order, name))).toEqual([
    0,
    3,
    2,
    undefined,
  ]);
  expect(resolveWaypointId(create(OrderSchema), " pickup ")).toBe("");
});

it("sends only what is known of a stop", () => {
  // The blank first stop is left out, yet the second keeps index 1, its place in the input.
  // Missing contact fields are sent as empty strings.
  expect(
    waypointDeliveryDetails([{ placeName: " " }, { deliveryInfo: { phone: " 0221 ", arrivalNotice: "on" } }]),
  ).toEqual([
    expect.objectContaining({ waypointIndex: 1, contact: { name: "", phone: "0221", email: "" }, arrivalNotice: 1 }),
  ]);
  // Following the rule is sent as 0 unless the caller asks for it to be explicit.
  expect([arrivalNoticeValue("rule"), arrivalNoticeValue("rule", { explicitRule: true })]).toEqual([0, 3]);
});
