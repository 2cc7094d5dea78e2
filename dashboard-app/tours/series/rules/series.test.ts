/*
 * Checks how a repeating order is described: which rule a form draft yields, how rules, weekdays
 * and clock times read as text, and what a single order hands to a series. Rules come from a draft
 * plus a start date, while templates come from an order request plus a start date and a price. The
 * cases call the rule functions directly, so no screen or server takes part.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { fromProtoDate } from "#app/runtime";
import { CreateInternalOrderRequestSchema } from "#sdk/gen/orders/v1/order_pb";
import { RecurrenceFrequency } from "#sdk/gen/orders/v1/recurrence_pb";
import { SeriesSchema } from "#sdk/gen/orders/v1/series_pb";
import { formatClockTime, parseClockTime } from "./clock-time";
import {
  seriesBlockersOfRequest,
  seriesLabel,
  seriesStartDate,
  seriesTemplateFromOrderRequest,
  seriesTemplatePrices,
  seriesTemplateWithPrices,
} from "./order-series";
import {
  defaultSeriesDraft,
  describeRecurrenceRule,
  editedSeriesRule,
  seriesDraftFromSeries,
  seriesRepeatPreset,
  seriesRuleFromDraft,
} from "./series-rule";
import { weekdayListText } from "./weekdays";

// 2026-03-01 is a Sunday and 2026-03-04 a Wednesday. With no weekday chosen, the weekly rule falls
// back to that of the start date, hence 7. Chosen days come back sorted and need not include the
// start's own day. The "weekdays" template ignores the draft's 7 and gives Monday to Friday, while
// six days chosen by hand stay "weekly".
it.each([
  { template: "weekly", startsOn: "2026-03-01", weekdays: [], days: [7], preset: "weekly" },
  { template: "weekly", startsOn: "2026-03-04", weekdays: [5, 1], days: [1, 5], preset: "weekly" },
  {
    template: "weekly",
    startsOn: "2026-03-04",
    weekdays: [1, 2, 3, 4, 5, 6],
    days: [1, 2, 3, 4, 5, 6],
    preset: "weekly",
  },
  { template: "weekdays", startsOn: "2026-03-01", weekdays: [7], days: [1, 2, 3, 4, 5], preset: "weekdays" },
] as const)("repeats $template from $startsOn on $days", ({ template, startsOn, weekdays, days, preset }) => {
  const rule = seriesRuleFromDraft({ ...defaultSeriesDraft, template, weekdays: [...weekdays] }, startsOn);
  expect(rule).toMatchObject({ weekdays: days, interval: 1, holidayRegion: "DE-NW", end: { case: undefined } });
  expect(rule && seriesRepeatPreset(rule)).toBe(preset);
});

it("names runs of weekdays by their ends", () => {
  // The 9 and the second 1 are dropped, which leaves 1, 2, 3 and 5. Three days in a row shrink to
  // their ends, but a run of two, as in the next case, is written out.
  expect(weekdayListText([5, 3, 2, 1, 9, 1], "en")).toBe("Mon–Wed, Fri");
  expect(weekdayListText([6, 7], "de")).toBe("Sa, So");
  // No interval is set here, yet the description has to say 1. Position -1 passes through
  // unchanged.
  const rule = { frequency: RecurrenceFrequency.MONTHLY, monthWeekdayPosition: -1, monthWeekday: 5 };
  expect(describeRecurrenceRule(create(SeriesSchema, { rule }).rule, "en")).toEqual({
    kind: "monthlyWeekday",
    interval: 1,
    position: -1,
    weekday: "Fri",
  });
});

// A draft made from a daily rule carries that rule along in `kept`. As long as it is there, a new
// name gives back the very same rule object, and a new region changes only that field. Once `kept`
// is cleared, the form's weekdays decide and the rule turns weekly.
it("keeps a schedule that the form cannot show until somebody changes it", () => {
  const end = { case: "occurrenceCount", value: 6 } as const;
  const startsOn = { year: 2026, month: 3, day: 4 };
  const daily = create(SeriesSchema, { rule: { frequency: RecurrenceFrequency.DAILY, interval: 2, startsOn, end } });
  const draft = seriesDraftFromSeries(daily);
  expect(editedSeriesRule(daily, { ...draft, label: "Renamed" })).toBe(daily.rule);
  expect(editedSeriesRule(daily, { ...draft, holidayRegion: "DE" })).toEqual({ ...daily.rule, holidayRegion: "DE" });
  expect(editedSeriesRule(daily, { ...draft, kept: undefined, weekdays: [2] })).toMatchObject({
    frequency: RecurrenceFrequency.WEEKLY,
    weekdays: [2],
  });
});

// 7 × 60 + 5 is 425 minutes. The hour may have one digit, the minutes need two, and 24:00 is not a
// time of day.
it.each([
  ["7:05", 425],
  ["24:00", null],
  ["7:5", null],
  ["07:60", null],
])("reads the time %s as %s", (text, minutes) => {
  expect(parseClockTime(text)).toBe(minutes);
});

it("writes times of other days as those of this one", () => {
  // Minutes wrap around the day: -30 + 1440 is 1410, or 23:30, and 1440 becomes 0.
  expect([formatClockTime(-30), formatClockTime(1440)]).toEqual(["23:30", "00:00"]);
});

it("turns an order into what a series repeats", () => {
  // Half past eleven at night in UTC is already the next day in the zone that the start date is
  // counted in, so the series begins on 1 April.
  const request = create(CreateInternalOrderRequestSchema, {
    clientIntentId: "once",
    scheduledTime: "2025-03-31T23:30:00Z",
    pricing: { case: "fleetQuoteId", value: "quote" },
    documentAttachmentUploadIds: ["file"],
    assignment: { memberId: "m" },
  });
  expect(seriesBlockersOfRequest(request)).toEqual(["attachments"]);
  const startDate = seriesStartDate(request.scheduledTime);
  expect(startDate).toBe("2025-04-01");

  // The price has a fraction on purpose: cents are stored as a bigint, and `BigInt(1250.4)` would
  // throw.
  const template = seriesTemplateFromOrderRequest(request, startDate, 1250.4);
  const series = create(SeriesSchema, { template });
  const order = template.kind.case === "order" ? template.kind.value : undefined;
  expect(fromProtoDate(order?.anchorDate)).toBe("2025-04-01");
  expect(order?.order).toMatchObject({ clientIntentId: "", pricing: { case: "agreedPriceCents", value: 1250n } });
  // The template clears the intent id in its own copy, so the request itself must still hold
  // "once".
  expect(request.clientIntentId).toBe("once");

  // A null price has to read back as null, not as 0 and not as the 1250 agreed before.
  const priced = seriesTemplateWithPrices(series, { customerCents: null, driverCents: 900 });
  const pricedOrder = priced?.kind.case === "order" ? priced.kind.value.order : undefined;
  expect(pricedOrder && seriesTemplatePrices(pricedOrder)).toEqual({ customerCents: null, driverCents: 900 });
});

// A blank reference counts as none, and a long one is cut to 80 characters. Of the addresses, the
// first and last are named up to their comma, and the (+1) stands for the entry between them,
// although it is undefined.
it.each([
  { reference: " ", addresses: [], label: "Serie" },
  { reference: "x".repeat(100), addresses: [], label: "x".repeat(80) },
  { addresses: ["Kai 1, Köln", undefined, "Ring 2, Bonn"], label: "Kai 1 → Ring 2 (+1)" },
])("calls a series $label", ({ label, ...input }) => {
  expect(seriesLabel(input)).toBe(label);
});
