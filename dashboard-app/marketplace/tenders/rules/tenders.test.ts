/*
 * Checks the tender rules by calling them with small protobuf messages and comparing what comes
 * back, from phases and countdowns to estimates, prices and retries. The status rules are handed a
 * fixed instant, so their results do not move with the clock. The draft tests play two moments,
 * the invitation as first seen and as it reads later, and check which typed values survive.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { RecurrenceFrequency, RecurrenceRuleSchema } from "#sdk/gen/orders/v1/recurrence_pb";
import {
  TenderBidStatus,
  TenderCounterOfferStatus,
  TenderInvitationSchema,
  TenderInvitationStatus,
  TenderLotKind,
  TenderLotSchema,
  TenderLotStatus,
  TenderPriceUnit,
  TenderStatus,
} from "#sdk/gen/orders/v1/tender_pb";
import { classifyTenderFailure, createAttempts } from "../data/use-tender-action";
import { dayNumber, formatMinuteOfDay, formatTenderFileSize, isValidDate } from "./calendar-date";
import { tenderDeadlineLabel, tenderInvitationStatusView } from "./invitation-status";
import { lotMonthlyEstimate } from "./lot-estimate";
import { recurrenceMatcher, tenderScheduleSummary } from "./schedule-summary";
import {
  beginBidDraft,
  bidDeviationDefaults,
  bidDraftOver,
  buildTenderBids,
  parseBidPrice,
  validateBidDeviation,
} from "./tender-bid";

const now = Date.parse("2026-05-04T10:00:00Z");
const inMinutes = (minutes: number) => timestampFromMs(now + minutes * 60_000);
/**
 * Open and due in an hour unless a case says otherwise: its fields are spread last and replace
 * these defaults.
 */
const invitation = (fields: MessageInitShape<typeof TenderInvitationSchema>) =>
  create(TenderInvitationSchema, { status: TenderStatus.OPEN, responsesDueAt: inMinutes(60), ...fields });

/**
 * The fixtures hang together by id and revision: the counter-offer names bid b at revision 3, and
 * the bid names lot l.
 */
const bid = { id: "b", lotId: "l", status: TenderBidStatus.SUBMITTED, revision: 3 };
const counter = { id: "c", bidId: "b", status: TenderCounterOfferStatus.OPEN, bidRevision: 3, respondBy: inMinutes(9) };
const lost = { id: "l", status: TenderLotStatus.NOT_AWARDED };

// Each row holds the fields, the expected phase and the allowed actions. A counter-offer counts
// only while it fits the bid's revision and its time has not run out: revision 2 against 3, or a
// minute too late, leaves the phase at submitted.
it.each([
  [{}, "open", "bid decline"],
  [{ status: TenderStatus.CLOSED }, "ended", ""],
  [{ confidentialityTerms: {} }, "open", "decline"],
  [{ ownStatus: TenderInvitationStatus.DECLINED }, "declined", ""],
  [{ ownBids: [bid] }, "submitted", "bid decline"],
  [{ ownBids: [bid], ownCounterOffers: [counter] }, "counter_offer", "bid decline"],
  [{ ownBids: [bid], ownCounterOffers: [{ ...counter, bidRevision: 2 }] }, "submitted", "bid decline"],
  [{ ownBids: [bid], ownCounterOffers: [{ ...counter, respondBy: inMinutes(-1) }] }, "submitted", "bid decline"],
  [{ ownBids: [bid], lots: [lost] }, "not_considered", "bid decline"],
  [{ awardedLotIds: ["l"], status: TenderStatus.DECIDED }, "won", ""],
  [{ awardedLotIds: ["l"], status: TenderStatus.CANCELLED }, "withdrawn", ""],
])("knows where a tender stands, case %#", (fields, phase, allowed) => {
  const view = tenderInvitationStatusView(invitation(fields), now);
  const may = [view.canBid && "bid", view.canDecline && "decline"].filter(Boolean).join(" ");
  expect([view.phase, may]).toEqual([phase, allowed]);
});

// Under a minute is rounded up, so 59 seconds show as 1 minute; 90 minutes are rounded down to 1
// hour. At exactly zero the deadline has passed and there is no count.
it.each([
  [59 / 60, "deadline.minutesLeft", 1],
  [90, "deadline.hoursLeft", 1],
  [25 * 60, "deadline.daysLeft", 1],
  [0, "deadline.passed", undefined],
])("counts %s minutes down", (minutes, key, count) => {
  const { deadline } = tenderInvitationStatusView(invitation({ responsesDueAt: inMinutes(minutes) }), now);
  const label = tenderDeadlineLabel(deadline, "en");
  expect([label?.key, label?.values?.count]).toEqual([key, count]);
});

const day = (year: number, month: number, date: number) => ({ year, month, day: date });
const rule = (fields: MessageInitShape<typeof RecurrenceRuleSchema>) => create(RecurrenceRuleSchema, fields);
const { WEEKLY, MONTHLY } = RecurrenceFrequency;

it("repeats on the right days", () => {
  const friday = day(2026, 5, 1);
  // Tries 62 days from 1 May and returns the matches as offsets from it. Without a matcher the
  // list is empty.
  const matched = (found: ReturnType<typeof recurrenceMatcher>) =>
    Array.from({ length: 62 }, (_, index) => dayNumber(friday) + index)
      .filter((number) => found?.(number))
      .map((number) => number - dayNumber(friday));
  // Weekday 5 at position -1 is the last Friday of the month: 29 May is offset 28 and 26 June is
  // offset 56.
  const lastFriday = rule({ frequency: MONTHLY, monthWeekday: 5, monthWeekdayPosition: -1 });
  expect(matched(recurrenceMatcher(lastFriday, dayNumber(friday)))).toEqual([28, 56]);
  expect(matched(recurrenceMatcher(rule({ frequency: WEEKLY, interval: 4 }), dayNumber(friday)))).toEqual([0, 28, 56]);
});

it("estimates a month of regular work", () => {
  const lot = (endsOn: ReturnType<typeof day>, weekdays: number[]) =>
    create(TenderLotSchema, {
      kind: TenderLotKind.RECURRING,
      priceUnit: TenderPriceUnit.PER_TOUR,
      schedule: {
        startsOn: day(2026, 5, 4),
        endsOn,
        shape: { case: "fixed", value: rule({ frequency: WEEKLY, weekdays }) },
      },
    });
  // From 4 to 17 May are 14 days with 10 working days, so 10 tours at 100 cents make 1000. A
  // window this short is not stretched to a full month.
  expect(lotMonthlyEstimate(lot(day(2026, 5, 17), [1, 2, 3, 4, 5]), 100)).toEqual({
    monthlyCents: 1000,
    occurrencesInWindow: 10,
    windowDays: 14,
  });
  // Two years hold 104 Wednesdays, about 4.33 a month, which gives 433 at 100 cents a tour.
  expect(lotMonthlyEstimate(lot(day(2028, 5, 2), [3]), 100).monthlyCents).toBe(433);
  const { stops } = create(TenderLotSchema, { stops: [{ place: { case: "area", value: {} } }] });
  // A price per kilometre needs a distance. With an area as the only stop the estimate is null,
  // not zero.
  const unknownWay = { ...lot(day(2026, 5, 17), [1]), priceUnit: TenderPriceUnit.PER_KM, stops };
  expect(lotMonthlyEstimate(unknownWay, 100).monthlyCents).toBeNull();
});

it("names the region of public holidays without its country", () => {
  const texts = { locale: "en", last: "last", periodName: () => "" };
  const holidaysOf = (holidayRegion: string) => {
    // The country prefix is cut off if there is one, so "DE-NW" and "NW" both read "NW".
    const shape = { case: "fixed" as const, value: rule({ frequency: WEEKLY, holidayRegion }) };
    return tenderScheduleSummary({ startsOn: day(2026, 5, 4) as never, shape }, texts)?.holidays?.values?.region;
  };
  expect(["DE-NW", "NW", ""].map(holidaysOf)).toEqual(["NW", "NW", undefined]);
});

it("binds an offer within its limits", () => {
  const defaults = bidDeviationDefaults(create(TenderLotSchema), invitation({}));
  // Defaults can be missing, so this check also narrows the type for the lines below.
  if (!defaults) throw new Error("A tender with a deadline has terms");
  const check = (deviation: Parameters<typeof validateBidDeviation>[0]) => {
    const checked = validateBidDeviation(deviation, defaults);
    return "invalid" in checked ? checked.invalid : "fine";
  };
  const { validUntilMax } = defaults;
  expect(check({})).toBe("fine");
  expect(check({ validUntil: validUntilMax })).toBe("fine");
  expect(check({ validUntil: { ...validUntilMax, year: validUntilMax.year + 1 } })).toBe("valid_until");
  // June has 30 days, so this date is refused although it has the shape of one.
  expect(check({ validUntil: day(2026, 6, 31) })).toBe("valid_until");
  expect(check({ vehiclesOffered: 0 })).toBe("vehicles_offered");
});

// Prices become whole cents as bigint, read by the separators of the locale: "12.800" is twelve
// thousand eight hundred in German. Null marks text that is no valid price, such as three decimals
// or a wrong grouping, while undefined means that nothing was typed.
it.each([
  ["1.280,5", "de", 128_050n],
  ["1,280.50", "en", 128_050n],
  ["12.800", "de", 1_280_000n],
  ["1,285", "de", null],
  ["1.280.5", "de", null],
  ["89", "en", 8_900n],
  [" ", "en", undefined],
])("reads the price %j in %s", (text, locale, cents) => expect(parseBidPrice(text, locale)).toBe(cents));

it("leaves the bids of a colleague as he has made them", () => {
  const validUntil = { year: 2026, month: 5, day: 31 };
  const lots = [{ id: "l" }, { id: "m" }];
  const seen = invitation({ lots });
  const began = beginBidDraft(seen);
  const draft = { ...began, prices: { l: "150" } };
  const vans = { ...bid, lotId: "m", amountCents: 200_00n, vehiclesOffered: 3, validUntil, comment: "Three vans" };
  // Hides the outer `now`: here it is the invitation after the colleague's bid on lot m. That bid
  // must come through with its own vehicles, date and comment, while lot l takes the typed price.
  const now = invitation({ lots, ownBids: [vans] });
  expect(buildTenderBids(now, draft, "en", began)).toMatchObject({
    bids: [
      { lotId: "l", amountCents: 150_00n, vehiclesOffered: 1, comment: "" },
      { lotId: "m", amountCents: 200_00n, vehiclesOffered: 3, validUntil, comment: "Three vans" },
    ],
  });

  // A day is one value, though it has three numbers.
  const dayOf = (month: number, day: number) => ({ ...began, deviation: { validUntil: { year: 2026, month, day } } });
  // Merging number by number would take month 6 from the typed date and day 31 from the current
  // one, and end at 31 June.
  expect(bidDraftOver(dayOf(5, 30), dayOf(6, 30), dayOf(5, 31))).toEqual(dayOf(6, 30));
});

it("keeps to a price that was agreed on while another one was typed", () => {
  const lots = [{ id: "l" }, { id: "m" }];
  const own = { ...bid, amountCents: 1_280_00n, vehiclesOffered: 1, validUntil: { year: 2026, month: 6, day: 3 } };
  const began = beginBidDraft(invitation({ lots, ownBids: [own] }));
  const typed = { ...began, prices: { l: "1200", m: "150" }, deviation: { vehiclesOffered: 2 } };
  const agreed = { ...own, amountCents: 1_150_00n, acceptedCounterOfferId: "c" };
  const now = invitation({ lots, ownBids: [agreed] });
  // The agreed price of lot l wins over the typed 1200, and the typed vehicle count of 2 is
  // dropped with it. Only the price for lot m, which has no bid yet, is kept.
  expect(bidDraftOver(began, typed, beginBidDraft(now))).toEqual({ ...beginBidDraft(now), prices: { m: "150" } });
  // Nor is it taken back if this window hears of it only when the offer is sent.
  expect(buildTenderBids(now, typed, "en", began)).toMatchObject({
    bids: [
      { lotId: "l", amountCents: 1_150_00n, vehiclesOffered: 1 },
      { lotId: "m", amountCents: 150_00n },
    ],
  });
});

it("sends a deed that is tried again under the same name", () => {
  let count = 0;
  const attempts = createAttempts(() => String(++count));
  const ask = (body: string) => attempts.begin("askQuestion", { body });
  // The same action with the same body keeps its name, so a retry can be recognised as one;
  // another body gets a new name.
  expect([ask("a"), ask("a"), ask("b")]).toEqual(["1", "1", "2"]);
  // After the end even an unchanged body counts as a new deed, hence "3" below.
  attempts.end();
  expect(ask("b")).toBe("3");
  // Unavailable is "uncertain" and not "refused", since the request may have been carried out
  // before the connection failed.
  const reasons = [Code.FailedPrecondition, Code.ResourceExhausted, Code.Unavailable].map(
    (code) => classifyTenderFailure("decline", new ConnectError("", code)).reason,
  );
  expect(reasons).toEqual(["refused", "busy", "uncertain"]);
});

it("writes sizes, times and days", () => {
  // Sizes are rounded up to at least 1 KB, and the unit changes at exactly 1,048,576 bytes: one
  // byte less still reads 1024 KB.
  expect([10, 1_048_575, 1_048_576].map((bytes) => formatTenderFileSize(bytes, "en"))).toEqual([
    "1 KB",
    "1024 KB",
    "1 MB",
  ]);
  // Minutes wrap after 1,440, so 1,500 is 60 minutes into the next day.
  expect(formatMinuteOfDay(1_500)).toBe("01:00");
  expect(isValidDate(day(2026, 4, 31))).toBe(false);
});
