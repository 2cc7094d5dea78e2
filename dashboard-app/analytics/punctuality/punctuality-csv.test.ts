/*
 * Checks the two CSV builders, the minute arithmetic and the paged export without a network.
 * Records are made from their protobuf schemas, and the label functions are stubs such as
 * `String`, so cells show raw keys. Expectations address cells by position, so moving a column
 * changes them.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it, vi } from "vitest";
import { FacilityPunctuality, FacilityVisitSchema } from "#sdk/gen/facilities/v1/facilities_pb";
import { WaypointArrivalPunctuality, WaypointArrivalRecordSchema } from "#sdk/gen/orders/v1/order_pb";
import { buildArrivalPunctualityCsv } from "./arrival-csv";
import { listAllWaypointArrivals } from "./arrivals-query";
import { buildFacilityPunctualityCsv, minutesBetween } from "./facility-csv";

const at = (time: string) => timestampFromDate(new Date(time));
/**
 * Takes the first data row, after the header. Splitting is naive and suits values that contain no
 * semicolon or line break.
 */
const cellsOf = (csv: string) => csv.split("\r\n")[1]?.split(";");

it("writes arrivals in the report's zone, and no reference as a formula", () => {
  const arrival = create(WaypointArrivalRecordSchema, {
    orderId: "order-1",
    customerReference: "-12",
    timeWindow: { start: at("2025-03-10T06:20:00Z") },
    evaluation: {
      punctuality: WaypointArrivalPunctuality.EARLY,
      arrivedAt: at("2025-03-10T06:05:00Z"),
      deviationMinutes: -15,
      toleranceMinutes: 5,
    },
  });
  const labels = { column: String, stop: () => "Pickup", outcome: String, noCustomer: "None" };
  // Berlin is an hour ahead of UTC on this date, so 06:20Z reads 07:20. The text "-12" gains an
  // apostrophe, while the number -15 stays as it is.
  expect(cellsOf(buildArrivalPunctualityCsv([arrival], "Europe/Berlin", labels))).toEqual(
    ["#order-1", "order-1", "", "'-12", "None", "Pickup", "", "2025-03-10 07:20", "", "2025-03-10 07:05"].concat([
      "early",
      "-15",
      "5",
      "",
    ]),
  );
});

it("leaves out what nobody knows of a truck that did not come", () => {
  const visit = create(FacilityVisitSchema, {
    orderId: "order-1",
    evaluation: { punctuality: FacilityPunctuality.NO_SHOW, graceMinutes: 15 },
    completedAt: at("2025-03-10T10:00:00Z"),
  });
  const labels = { column: String, direction: () => "Pickup", outcome: String, unknownCarrier: "Unassigned" };
  const cells = cellsOf(buildFacilityPunctualityCsv([visit], "UTC", labels));
  // Grace is blank although the record says 15, since there was no check-in.
  expect(cells?.slice(5, 10)).toEqual(["", "noShow", "", "", "Unassigned"]);
  // Wait and stay, blank despite the completion time.
  expect(cells?.slice(14)).toEqual(["", ""]);
});

it("counts minutes as a clock without seconds shows them", () => {
  const [arrived, begun] = [at("2025-03-10T10:00:59Z"), at("2025-03-10T10:01:00Z")];
  expect([minutesBetween(arrived, begun), minutesBetween(begun, arrived), minutesBetween(arrived, undefined)]).toEqual([
    1,
    undefined,
    undefined,
  ]);
});

it("fetches every page of an export", async () => {
  const all = Array.from({ length: 1234 }, () => create(WaypointArrivalRecordSchema));
  const readPage = vi.fn(async ({ pageSize, pageToken }: { pageSize: number; pageToken: string }) => {
    // An empty token converts to 0, so the first page starts at the beginning; the pages hold 500,
    // 500 and 234 records.
    const end = Number(pageToken) + pageSize;
    return { arrivals: all.slice(Number(pageToken), end), nextPageToken: end < all.length ? String(end) : "" };
  });
  expect(await listAllWaypointArrivals({}, readPage)).toHaveLength(1234);
  expect(readPage).toHaveBeenCalledTimes(3);
});
