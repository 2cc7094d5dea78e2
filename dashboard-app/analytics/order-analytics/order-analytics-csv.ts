/*
 * Writes the analytics of a period as one CSV text and names the file for it. Three blocks follow
 * one another: the period, the days and the extras, the last two under heads of their own.
 */
import { type CsvCell, toCsv } from "#app/runtime";
import type { GetOrderAnalyticsResponse } from "#sdk/gen/orders/v1/order_pb";
import type { AnalyticsRange } from "../rules/analytics-range";

type Summary = Pick<GetOrderAnalyticsResponse, "days" | "extras">;

/** The period in numbers, for spreadsheets and programs: its heads are the same in every language. */
export function orderAnalyticsCsv({ fromDate, toDate, timezone }: AnalyticsRange, { days, extras }: Summary): string {
  // A day without amounts keeps its row, with empty money cells. A day with two currencies takes
  // two rows that repeat its number of orders, so 5 orders appear as 5 and 5 and must not be added
  // up.
  const dayRows = days.flatMap(({ date, total, amounts }): CsvCell[][] =>
    amounts.length === 0
      ? [[date, total, "", ""]]
      : amounts.map(({ currency, cents }) => [date, total, currency, cents]),
  );
  return toCsv(
    [
      ["from", fromDate, "to_exclusive", toDate, "timezone", timezone],
      ["date", "orders", "currency", "order_value_cents"],
      ...dayRows,
      ["extra", "option", "quantity", "currency", "value_cents"],
      ...extras.map(({ name, optionName, quantity, currency, cents }) => [name, optionName, quantity, currency, cents]),
    ],
    ",",
  );
}

export const orderAnalyticsFileName = ({ fromDate, toDate }: AnalyticsRange) => `analytics-${fromDate}-${toDate}.csv`;
