/*
 * Pins down the rules behind the order report without rendering it: which days a period covers,
 * which period and view an address yields, how the metrics are derived, and what the exported file
 * holds byte for byte. Instants, counts and rows are passed in as literals, so the results depend
 * on neither the clock nor a server.
 */
import { expect, it } from "vitest";
import { analyticsDateRange, parseAnalyticsRangeDays } from "../rules/analytics-range";
import { orderAnalyticsCsv, orderAnalyticsFileName } from "./order-analytics-csv";
import { orderAnalyticsMetrics, resolveAnalyticsView } from "./order-analytics-metrics";

// Days are counted in Berlin, and toDate is exclusive. 23:30 UTC on 10 March is already 00:30 on
// the 11th there, so seven days run from the 5th through the 11th and toDate is the 12th; one hour
// earlier it is still the 10th and both ends move back a day.
it.each([
  [7, "2025-03-10T23:30:00Z", "2025-03-05", "2025-03-12"],
  [7, "2025-03-10T22:30:00Z", "2025-03-04", "2025-03-11"],
  [30, "2025-04-10T10:00:00Z", "2025-03-12", "2025-04-11"],
])("looks back %s days from %s", (days, now, fromDate, toDate) => {
  expect(analyticsDateRange(days, new Date(now))).toEqual({ fromDate, toDate, timezone: "Europe/Berlin" });
});

it("reads period and view of an address", () => {
  expect(["365", "60", "030", "30 ", null].map(parseAnalyticsRangeDays)).toEqual([365, 30, 30, 30, 30]);
  expect([
    resolveAnalyticsView("fleet", "reliability"),
    resolveAnalyticsView("fleet", "prices"),
    resolveAnalyticsView("business", "reliability"),
  ]).toEqual(["reliability", "orders", "orders"]);
});

it("compares only with what there was, and takes no share of nothing", () => {
  const current = { total: 12n, completed: 0n, cancelled: 0n, active: 3n };
  const previous = { total: 10n, completed: 0n, cancelled: 0n, active: 4n };
  // Change is relative to the previous period: (12 - 10) / 10 = 0.2 and (3 - 4) / 4 = -0.25. A
  // previous value of zero gives null instead of a division by zero.
  expect(orderAnalyticsMetrics(current, previous, "fleet")).toEqual([
    { key: "total", value: 12, format: "count", change: 0.2 },
    { key: "completed", value: 0, format: "count", change: null },
    { key: "active", value: 3, format: "count", change: -0.25 },
    { key: "completionRate", value: null, format: "percent", change: null },
  ]);
  // The cancellation rate is taken of the total: 3 / 12 = 0.25.
  const business = orderAnalyticsMetrics({ ...current, cancelled: 3n }, previous, "business");
  expect(business.at(-1)).toMatchObject({ key: "cancellationRate", value: 0.25 });
});

it("writes a period as a table that runs no formulas", () => {
  const range = { fromDate: "2025-03-01", toDate: "2025-04-01", timezone: "Europe/Berlin" };
  const csv = orderAnalyticsCsv(range, {
    days: [
      {
        date: "2025-03-01",
        total: 2n,
        amounts: [
          { currency: "EUR", cents: 12_345n },
          { currency: "CHF", cents: 5n },
        ],
      },
      { date: "2025-03-02", total: 0n, amounts: [] },
    ],
    extras: [{ name: "=1+1", optionName: "a, b", quantity: 3n, currency: "EUR", cents: -100n }],
  } as unknown as Parameters<typeof orderAnalyticsCsv>[1]);
  // A day has one row per currency, and a day without amounts still keeps a row. The apostrophe
  // makes spreadsheets read =1+1 as text, while the number -100 stays bare. The last empty entry
  // gives the closing line break.
  expect(csv).toBe(
    `\uFEFF${[
      "from,2025-03-01,to_exclusive,2025-04-01,timezone,Europe/Berlin",
      "date,orders,currency,order_value_cents",
      "2025-03-01,2,EUR,12345",
      "2025-03-01,2,CHF,5",
      "2025-03-02,0,,",
      "extra,option,quantity,currency,value_cents",
      `'=1+1,"a, b",3,EUR,-100`,
      "",
    ].join("\r\n")}`,
  );
  expect(orderAnalyticsFileName(range)).toBe("analytics-2025-03-01-2025-04-01.csv");
});
