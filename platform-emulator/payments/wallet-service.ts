/*
 * Handlers for an organization's balance: they show totals, entries, debts and earnings, fill the
 * balance by a payment, and set money aside for an order. Most readings first resolve the
 * account's owner, which also books the earnings of fleets and drivers up to now, so figures are
 * current when they are read. Long lists share one way of paging, by the id of the last record
 * seen. Changes to money are left to the ledger and payment modules; the handlers check the
 * conditions beforehand.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { EarningsEntryType, PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { DriverEarningsSummarySchema, LedgerOperation, type WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { ownOpenOrder } from "../orders/own-order";
import { callerIn, hasPermission } from "../rpc/caller-context";
import { forbidden, invalid, notFound, refusal } from "../rpc/refusal";
import { bookEarnings, earningsBetween, tipId } from "./carrier-earnings";
import { earningsStatements } from "./earnings-statements";
import { bookMovement, ledgerOf, presentedTotals } from "./ledger";
import { purposeOf } from "./open-payments";
import { beginPayment, securePayment } from "./payment-intents";

/**
 * In cents, so 10,000 EUR; exactly this amount is still accepted.
 */
const MAX_TOP_UP_CENTS = 1_000_000n;

/**
 * Activities whose breakdown goes into the order figures of the earnings summary. Payouts and all
 * other kinds are added up separately there.
 */
const ORDER_KINDS = [EarningsEntryType.ORDER_EARNINGS, EarningsEntryType.CASH_COLLECTION];

/** Where debts to the platform are paid. */
export const PLATFORM_BANK = { payeeName: "Trovela GmbH", iban: "DE02120300000000202051" };
/**
 * Drops the leading org- and keeps at most twelve characters in capitals: org-rheinland becomes
 * TRV-RHEINLAND. The same id gives the same reference every time, so it need not be stored.
 */
export const debtReference = (organizationId: string): string =>
  `TRV-${organizationId.replace(/^org-/, "").slice(0, 12).toUpperCase()}`;

/** The accounts that organizations have on the platform. */
export function walletMethods(backend: Backend): Partial<ServiceImpl<typeof WalletService>> {
  const { store, clock } = backend;
  const statements = earningsStatements(backend);

  /** Whose account it is. A fleet's own is nobody's business but its billing people's. */
  function ownerOf(context: HandlerContext, { ownerType, ownerId }: { ownerType: PartyType; ownerId: string }): Caller {
    const caller = callerIn(context, ownerId);
    const isOrderPayment = ownerType === PartyType.ORGANIZATION;
    if (caller.organizationType === "fleet" && !isOrderPayment && !hasPermission(caller, "fleetBilling")) {
      throw forbidden();
    }
    // Done before the caller is returned, so each handler that asks for the owner reads a ledger
    // with the earnings already booked.
    if (["fleet", "driver"].includes(caller.organizationType)) bookEarnings(store, caller.organizationId, clock.now());
    return caller;
  }

  return {
    getLedgerOverview: (request, context) => {
      const { organizationId, organizationType } = ownerOf(context, request);
      return { totals: presentedTotals(ledgerOf(store, organizationId), organizationType) };
    },

    listLedgerEntries: (request, context) => {
      // Reversed before sorting because the sort is stable: entries with the same timestamp then
      // keep the later one first, provided the store lists them in the order they were added.
      const entries = store.ledgerEntries.list(ownerOf(context, request).organizationId).reverse();
      entries.sort((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt));
      const page = pageAfter(entries, request);
      return { entries: page.records, hasMore: page.hasMore, nextStartingAfter: page.nextStartingAfter };
    },

    getMarketplaceDebt: (_, context) => {
      // The request names no owner, so an empty id is passed. The unspecified type makes the
      // billing permission count for a fleet here.
      const { organizationId, organizationType } = ownerOf(context, { ownerType: PartyType.UNSPECIFIED, ownerId: "" });
      const totals = presentedTotals(ledgerOf(store, organizationId), organizationType);
      // Totals without a debt count as 0n owed, and then no bank details are sent.
      const { amountOwedCents = 0n, debtLimitCents: limitCents, marketplaceWorkPaused, currency } = totals;
      const paymentReference = debtReference(organizationId);
      return {
        debt: { amountOwedCents, limitCents, marketplaceWorkPaused, currency, paymentReference },
        bankTransfer: amountOwedCents > 0n ? { ...PLATFORM_BANK, paymentReference } : undefined,
      };
    },

    listDriverEarnings: (request, context) => {
      const { organizationId } = ownerOf(context, request);
      // Only the activities of the period are paged, so a startingAfter from outside it is refused
      // as unknown.
      const page = pageAfter(earningsBetween(store, organizationId, request.periodStart, request.periodEnd), request);
      return { activities: page.records, hasMore: page.hasMore, nextStartingAfter: page.nextStartingAfter };
    },

    getDriverEarningsSummary: (request, context) => {
      const { organizationId } = ownerOf(context, request);
      const summary = create(DriverEarningsSummarySchema, { currency: "EUR" });
      for (const activity of earningsBetween(store, organizationId, request.periodStart, request.periodEnd)) {
        const { id, kind, orderId, amountCents, direction, breakdown } = activity;
        if (ORDER_KINDS.includes(kind)) {
          // A tip booked on its own belongs to an order that has an activity already. Its money is
          // added below, but the order is not counted again: an order and its later tip give an
          // orderCount of 1.
          if (id !== tipId(orderId)) summary.orderCount += 1;
          summary.grossCents += breakdown?.grossCents ?? 0n;
          summary.tipCents += breakdown?.tipCents ?? 0n;
          summary.commissionCents += breakdown?.commissionCents ?? 0n;
          summary.customerFeeCents += breakdown?.customerFeeCents ?? 0n;
          summary.netCents += breakdown?.netCents ?? 0n;
        } else if (kind === EarningsEntryType.PAYOUT) {
          // Money on its way has not been paid out yet.
          if (store.payouts.get(id)?.payout?.status === "paid") summary.payoutCents += amountCents;
        } else summary.adjustmentCents += direction === "credit" ? amountCents : -amountCents;
      }
      return { summary };
    },

    requestDriverEarningsStatement: (request, context) => ({
      statementId: statements.request(ownerOf(context, request), request),
    }),

    createLedgerTopUpIntent: ({ amount }, context) => {
      const { organizationId } = callerIn(context);
      // A missing, zero or negative amount is refused with the same message as one above the
      // limit.
      if (!amount || amount.amountCents <= 0n || amount.amountCents > MAX_TOP_UP_CENTS) {
        throw invalid("a balance is filled by at most 10,000 EUR at once");
      }
      // The amount is kept as text, the form in which verifyLedgerTopUpIntent compares it later.
      const purpose = { purpose: "top_up", amountCents: String(amount.amountCents), returnUrl: "" } as const;
      const currency = amount.currency || "eur";
      const { clientSecret, paymentIntentId } = beginPayment(backend, organizationId, { ...purpose, currency }, false);
      return { clientSecret, paymentIntentId };
    },

    verifyLedgerTopUpIntent: ({ paymentIntentId, expectedAmount }, context) => {
      const { organizationId } = callerIn(context);
      const purpose = purposeOf(store, paymentIntentId);
      // A payment with another purpose or of another organization is answered like an unknown one,
      // which does not reveal that it exists.
      if (purpose?.purpose !== "top_up" || store.payments.ownerOf(paymentIntentId) !== organizationId) {
        throw notFound("top-up");
      }
      // Compared as text; a missing expected amount becomes the word undefined, matches no number
      // and is refused too.
      if (String(expectedAmount?.amountCents) !== purpose.amountCents) throw invalid("the top-up has another amount");
      // A payment that is still open or has failed is no error here; succeeded is simply false.
      return { succeeded: store.payments.get(paymentIntentId)?.status === "succeeded", paymentIntentId };
    },

    recordLedgerPayment: ({ orderId, tipAmount, action }, context) => {
      const [caller, order] = ownOpenOrder(backend, context, orderId);
      // Only reserving is open to callers; settleLedger later turns the reservation into settled
      // or voided.
      if (action !== LedgerOperation.RESERVE) throw invalid("the platform settles reserved money itself");
      if (order.payment?.status === PaymentStatus.SUCCEEDED) {
        throw new ConnectError("the order is paid", Code.FailedPrecondition);
      }
      // Fare and tip are reserved together, and a missing one counts as zero: 4,500 and 500 cents
      // reserve 5,000.
      const amountCents = (order.fareTotal?.amountCents ?? 0n) + (tipAmount?.amountCents ?? 0n);
      // Checked before anything is booked, so a refusal leaves ledger and order untouched. A
      // balance of exactly the amount suffices.
      if (ledgerOf(store, caller.organizationId).availableCents < amountCents) {
        throw refusal(Code.FailedPrecondition, "LEDGER_BALANCE_INSUFFICIENT", "the balance does not suffice");
      }
      const entry = bookMovement(store, caller.organizationId, {
        direction: "debit",
        amountCents,
        status: "reserved",
        purpose: "ledger_payment",
        at: clock.now(),
        details: { order_id: orderId },
      });
      // The entry's id is handed over as the payment's id. That link matters later, because
      // settleLedger looks up the reservation by the paymentId of the order.
      securePayment(backend, order, entry.id, "wallet");
      return { entry };
    },
  };
}

/** The part of a list that follows a record; twenty when no limit is given. */
function pageAfter<Row extends { id: string }>(
  records: readonly Row[],
  { startingAfter, limit }: { startingAfter: string; limit: number },
) {
  // Without startingAfter nothing is found, and the resulting -1 plus 1 starts the page at index
  // 0. An id that was given but is not in the list is refused instead of silently starting over.
  const before = records.findIndex(({ id }) => id === startingAfter);
  if (startingAfter && before < 0) throw invalid("starting_after names nothing of this list");
  // With 45 records, a cursor on index 19 and limit 0 this takes indexes 20 to 39; 40 is less than
  // 45, so there is more, and the id at index 39 becomes the next cursor.
  const page = records.slice(before + 1, before + 1 + (limit || 20));
  const hasMore = before + 1 + page.length < records.length;
  // The cursor stays empty on the last page, so a client can stop on either value.
  return { records: page, hasMore, nextStartingAfter: hasMore ? (page.at(-1)?.id ?? "") : "" };
}
