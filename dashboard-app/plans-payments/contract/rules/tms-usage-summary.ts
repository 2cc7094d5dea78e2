/*
 * Turns billing messages into plain numbers and dates for display: a month's usage with its
 * projected cost, the net totals of past months, and the name of an invoice period. Units and
 * spent amounts come from the usage response, while meter prices and the proof-only price come
 * from the price list. Cents and units arrive as bigint and leave as number. History and period
 * naming both compare day keys in TMS_TIME_ZONE, so a moment late in the UTC evening can already
 * count for the next local month.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { formatZonedDateKey } from "#app/runtime";
import type { GetTmsUsageResponse } from "#sdk/gen/payments/v1/fleet_billing_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import { type TmsInvoice, type TmsInvoiceLine, TmsInvoiceLineKind } from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsUsageMeter } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { tmsMeterPrice } from "./tms-contract-overview";
import { TMS_TIME_ZONE, tmsDateOf } from "./tms-format";
import type { TmsPriceList, TmsUsageMeterName, TmsUsagePrice } from "./tms-price-list";

/**
 * Both bounds are inclusive; a missing toUnits means that the tier has no upper end.
 */
export type TmsTierView = { fromUnits: number; toUnits?: number | undefined; flatCents: number; unitCents: number };

export type TmsMeterSummary = {
  meter: TmsUsageMeterName;
  units: number;
  includedUnits: number | undefined;
  price: TmsUsagePrice | undefined;
  /**
   * Undefined while there is no projected invoice, but 0 where the invoice has no line for this
   * meter.
   */
  spentCents: number | undefined;
};

export type TmsUsageSummary = {
  invoice: { netCents: number; currency: string; issuesAt: Date | undefined } | undefined;
  orders: {
    units: number;
    tier: TmsTierView | undefined;
    nextTier: TmsTierView | undefined;
    spentCents: number | undefined;
  };
  meters: TmsMeterSummary[];
};

const METER_KEYS: Partial<Record<TmsUsageMeter, TmsUsageMeterName>> = {
  [TmsUsageMeter.ECMR_ISSUED]: "ecmr_issued",
  [TmsUsageMeter.AI_REQUEST]: "ai_request",
};

/** What a month has used and cost so far. */
export function summarizeTmsUsage(usage: GetTmsUsageResponse, priceList: TmsPriceList, proofOnly: boolean) {
  const { projectedInvoice: invoice } = usage;
  // The optional chain covers the whole expression: without an invoice the sum is undefined and
  // not 0, so unknown costs stay distinct from no costs.
  const spentOn = (isMeant: (line: TmsInvoiceLine) => boolean) =>
    invoice?.lines.filter(isMeant).reduce((sum, { amountCents }) => sum + Number(amountCents), 0);
  const orderKind = proofOnly ? TmsInvoiceLineKind.PROOF_ONLY : TmsInvoiceLineKind.DISPOSITION;
  const summary: TmsUsageSummary = {
    invoice: invoice && {
      netCents: Number(invoice.netTotalCents),
      currency: invoice.currency,
      issuesAt: invoice.issuesAt && timestampDate(invoice.issuesAt),
    },
    orders: {
      units: Number(usage.units),
      ...(proofOnly ? proofTier(priceList) : orderTiers(usage)),
      spentCents: spentOn(({ kind }) => kind === orderKind),
    },
    meters: usage.meters.flatMap(({ meter, units, includedUnits }) => {
      const key = METER_KEYS[meter];
      // The empty array makes flatMap drop a meter that METER_KEYS does not name, so the summary
      // can hold fewer meters than the response.
      if (!key) return [];
      return {
        meter: key,
        units: Number(units),
        includedUnits: Number(includedUnits) || undefined,
        price: tmsMeterPrice(priceList.modules, key),
        spentCents: spentOn((line) => line.kind === TmsInvoiceLineKind.USAGE && line.meter === meter),
      };
    }),
  };
  return summary;
}

/**
 * Proof-only orders have one open tier with a unit price and no flat amount; a price of 0 gives no
 * tier.
 */
function proofTier({ proofOnly: { unitAmountCents } }: TmsPriceList) {
  const tier: TmsTierView | undefined =
    unitAmountCents > 0 ? { fromUnits: 1, flatCents: 0, unitCents: unitAmountCents } : undefined;
  return { tier, nextTier: undefined };
}

function orderTiers({ disposition, units }: GetTmsUsageResponse) {
  const tiers = disposition?.tiers ?? [];
  // Relies on tiers in ascending order, with 0n marking the open one. With bounds 50, 200 and 0n,
  // 50 units still fall into the first tier and 51 into the second. The index is -1 without tiers,
  // or when usage exceeds a last tier that is closed.
  const index = tiers.findIndex(({ upToUnits }) => upToUnits === 0n || upToUnits >= units);
  const viewOf = (place: number): TmsTierView | undefined => {
    const tier = tiers[place];
    // A tier starts one above the bound of the one before: after a bound of 50 it starts at 51,
    // and the first starts at 1. The open tier's bound of 0 becomes undefined.
    return (
      tier && {
        fromUnits: Number(tiers[place - 1]?.upToUnits ?? 0n) + 1,
        toUnits: Number(tier.upToUnits) || undefined,
        flatCents: Number(tier.flatAmountCents),
        unitCents: Number(tier.unitAmountCents),
      }
    );
  };
  if (index < 0) return { tier: undefined, nextTier: undefined };
  // An open tier has 0n as its bound, which is falsy, so nothing follows it. After a closed last
  // tier, viewOf finds no entry and returns undefined too.
  return { tier: viewOf(index), nextTier: tiers[index]?.upToUnits ? viewOf(index + 1) : undefined };
}

export const isFreeTmsTier = ({ flatCents, unitCents }: TmsTierView): boolean => flatCents === 0 && unitCents === 0;

type HistoryInvoice = Pick<TmsInvoice, "periodStart" | "documentType" | "netCents" | "currency">;
export type TmsMonthlyNet = { month: Date; netCents: number; currency: string };

/**
 * The slices below rely on a key of the form YYYY-MM-DD: the first seven characters are the month,
 * those from index 8 the day.
 */
const dayOf = (moment: Date) => formatZonedDateKey(moment, TMS_TIME_ZONE);

/** What the last months came to, the oldest first. Credit notes take off what they gave back. */
export function tmsMonthlyNetHistory(invoices: readonly HistoryInvoice[], months = 12): TmsMonthlyNet[] {
  const byMonth = new Map<string, TmsMonthlyNet>();
  for (const { periodStart, documentType, netCents, currency } of invoices) {
    if (!periodStart) continue;
    const start = timestampDate(periodStart);
    const key = dayOf(start).slice(0, 7);
    const known = byMonth.get(key) ?? { month: start, netCents: 0, currency };
    const sign = documentType === InvoiceDocumentKind.CREDIT_NOTE ? -1 : 1;
    // Keeps the earliest start as the month's date whatever the order of the invoices: the 15th
    // followed by the 1st yields the 1st.
    byMonth.set(key, {
      ...known,
      month: new Date(Math.min(start.getTime(), known.month.getTime())),
      netCents: known.netCents + sign * Number(netCents),
    });
  }
  // Month keys sort correctly as text. A month without invoices gets no entry, so the result can
  // be shorter than asked and may skip months.
  return [...byMonth]
    .sort(([one], [other]) => one.localeCompare(other))
    .slice(-months)
    .map(([, entry]) => entry);
}

export type TmsPeriodKind =
  | { kind: "month"; month: Date }
  | { kind: "from" | "until"; month: Date; day: number }
  | { kind: "range"; first: Date; last: Date };

/** How people would name the period of an invoice: a whole month, a month from or until a day, or two dates. */
export function tmsPeriodKind(start: Timestamp | undefined, end: Timestamp | undefined): TmsPeriodKind | undefined {
  const last = tmsDateOf(end);
  if (!start || !end || !last) return undefined;
  const first = timestampDate(start);
  // Also catches an empty period, provided the last day falls before the start.
  if (last < first) return undefined;
  const [firstDay, lastDay] = [dayOf(first), dayOf(last)];
  if (firstDay.slice(0, 7) !== lastDay.slice(0, 7)) return { kind: "range", first, last };
  const startsMonth = firstDay.endsWith("-01");
  // Looks at the exclusive end itself, not at the last day: if it is the first of a month, the
  // period reaches the end of the month before. From 15 February to 1 March is thus "from" day 15,
  // and from 1 to 16 March is "until" day 15.
  const endsMonth = dayOf(timestampDate(end)).endsWith("-01");
  if (startsMonth && endsMonth) return { kind: "month", month: first };
  if (endsMonth) return { kind: "from", month: first, day: Number(firstDay.slice(8)) };
  if (startsMonth) return { kind: "until", month: first, day: Number(lastDay.slice(8)) };
  return { kind: "range", first, last };
}
