/*
 * Checks the payment flows of the emulated platform through its public services. Each test talks
 * to a platform of its own, gets a transport per person from transportFor, and mostly reads the
 * result back through the same services that changed it. What is awkward to bring about by calls,
 * such as a finished cash order, is put straight into platform.store. Waiting is done by advancing
 * platform.clock, so no test sleeps.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  DocumentFormat,
  DocumentRenderStatus,
  DocumentService,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import { CashCollectionOutcome, OrderOrigin, OrderSchema, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { EarningsEntryType, StatementExportFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import { WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import { type Platform, startPlatform, transportFor } from "..";
import { isOnMarketplace } from "../orders/order-access";

let platform: Platform;
// No state file is given, so each test starts from the seed and balances changed by one test
// cannot reach the next.
beforeEach(async () => {
  platform = await startPlatform();
});
afterEach(() => platform.stop());

const EMRE = "emre.yildiz@trovela.example";
const accountId = "acct_yildiz";

it("pays a driver at once, and only once", async () => {
  const transport = await transportFor(platform, EMRE);
  const payouts = createClient(PayoutService, transport);
  const wallet = createClient(WalletService, transport);
  const quote = await payouts.getDriverInstantPayoutQuote({ accountId });
  expect(quote).toMatchObject({ eligible: true, externalAccountLast4: "4242" });

  // Read twice, before and after the payout, to show that the earnings summary does not count
  // money as paid while it is still on its way.
  const paidOut = async () => (await wallet.getDriverEarningsSummary({})).summary?.payoutCents;
  const paidBefore = await paidOut();

  // The same object is sent twice. Its idempotency key makes the second call return the first
  // payout instead of making another.
  const request = { accountId, quoteId: quote.quoteId, idempotencyKey: "attempt-1" };
  const { payout } = await payouts.createDriverInstantPayout(request);
  expect(payout?.amountCents).toBe(quote.netCents);
  expect((await payouts.createDriverInstantPayout(request)).payout?.payoutId).toBe(payout?.payoutId);
  // The payout takes everything that was available, not a part of it.
  expect((await wallet.getLedgerOverview({})).totals?.availableCents).toBe(0n);
  // The bank does not have it yet.
  expect(await paidOut()).toBe(paidBefore);
  expect((await payouts.getDriverInstantPayoutQuote({ accountId })).ineligibleReason).toBe("daily_limit_reached");
  // A new key gets past the replay of the first attempt, so this time the used quote itself is
  // judged and refused.
  const again = payouts.createDriverInstantPayout({ ...request, idempotencyKey: "attempt-2" });
  await expect(again).rejects.toThrow("quote_stale");
});

it("writes a statement within seconds, for its owner alone", async () => {
  const transport = await transportFor(platform, EMRE);
  const documents = createClient(DocumentService, transport);
  const { statementId } = await createClient(WalletService, transport).requestDriverEarningsStatement({
    requestId: "r-1",
    currency: "eur",
    periodStart: "2020-01-01T00:00:00Z",
    periodEnd: "2100-01-01T00:00:00Z",
    format: StatementExportFormat.CSV,
    language: "en",
  });
  const kind = DocumentType.DRIVER_EARNINGS_STATEMENT;
  const request = { sourceResourceType: "driver_earnings_statement", sourceResourceId: statementId, kind };
  // The client is a parameter so that the very same request can be repeated below as somebody
  // else.
  const stateNow = async (client = documents) =>
    (await client.listDocuments(request)).documents[0]?.latestRevision?.state;
  expect(await stateNow()).toBe(DocumentRenderStatus.RENDERING);
  // Two seconds on the platform's clock, not real ones. Rendering has to be seen before this step,
  // since afterwards the state is final.
  platform.clock.advance(2_000);
  expect(await stateNow()).toBe(DocumentRenderStatus.FINAL);
  // A document is addressed by its source type and source id, joined by a colon.
  const documentId = `driver_earnings_statement:${statementId}`;
  const { url } = await documents.createDocumentDownload({ documentId, format: DocumentFormat.CSV });
  // The pattern is not anchored, so anything may stand before the header row, but the semicolons,
  // quotes and CRLF must be exact.
  expect(await (await fetch(url)).text()).toMatch(/"Date";"Reference";"Amount"\r\n/);

  const others = createClient(DocumentService, await transportFor(platform, "holger.lahn@trovela.example"));
  expect(await stateNow(others)).toBeUndefined();
  // Turns the rejection into a value to inspect. Were the download granted, the answer would carry
  // no such code and the next line would fail. NotFound also keeps from a stranger that the
  // statement exists.
  const refusal = await others.createDocumentDownload({ documentId }).catch(ConnectError.from);
  expect(refusal).toMatchObject({ code: Code.NotFound });
});

const { COLLECTED_FULL, COLLECTED_PARTIAL, NOT_COLLECTED } = CashCollectionOutcome;
// The driver may keep 8,800 of the 12,000 fare, and only cash above that is taken: 12,000 leaves
// 3,200 and 9,000 leaves 200. With 5,000 the difference is negative, and the result stays at 0
// instead of becoming a credit.
it.each([
  { outcome: COLLECTED_FULL, cash: 12_000n, taken: 3_200n },
  { outcome: COLLECTED_PARTIAL, cash: 9_000n, taken: 200n },
  { outcome: COLLECTED_PARTIAL, cash: 5_000n, taken: 0n },
  { outcome: NOT_COLLECTED, cash: undefined, taken: 0n },
])("takes $taken cents from a driver who holds $cash", async ({ outcome, cash, taken }) => {
  const wallet = createClient(WalletService, await transportFor(platform, EMRE));
  const balance = async () => (await wallet.getLedgerOverview({})).totals?.balanceCents ?? 0n;
  const before = await balance();
  const euro = (amountCents: bigint) => ({ amountCents, currency: "EUR" });
  const order = create(OrderSchema, {
    id: "cash-order",
    status: OrderStatus.COMPLETED,
    origin: OrderOrigin.MARKETPLACE,
    assignment: { organizationId: "org-yildiz" },
    updatedAt: timestampFromDate(platform.clock.now()),
    paymentMethod: "cash",
    fareTotal: euro(12_000n),
    pricingSnapshot: { customerFee: euro(2_000n) },
    cashCollection: {
      required: true,
      outcome,
      expectedAmount: euro(12_000n),
      reportedAmount: cash ? euro(cash) : undefined,
    },
  });
  // The order belongs to the customer's organization, while its assignment names the driver's. It
  // arrives already completed, so the ledger has to account for it without any call that completes
  // it.
  platform.store.orders.put(order.id, order, "org-hoffmann");
  expect(before - (await balance())).toBe(taken);
});

it("takes the fee for an order that a fleet gives back late, the second time", async () => {
  const fleet = createClient(OrderService, await transportFor(platform, "sabine.kessler@trovela.example"));
  const agreed: (bigint | undefined)[] = [];
  for (const order of platform.store.orders.list("org-bergmann").filter(isOnMarketplace).slice(0, 2)) {
    const { id } = order;
    // Makes the pickup due now, so that giving the order back after the claim is late.
    order.scheduledTime = platform.clock.now().toISOString();
    await fleet.claimMarketplaceOrder({ id });
    platform.clock.advance(4 * 60_000);
    const { consequence } = await fleet.getReleaseConsequence({ id });
    // The release hands back the consequence just shown, so the fee collected in agreed is the one
    // the fleet accepted.
    await fleet.releaseMarketplaceClaim({ id, acceptedConsequence: consequence });
    agreed.push(consequence?.fee?.amountCents);
  }
  const taken = platform.store.earnings
    .list("org-rheinland")
    .flatMap(({ kind, amountCents }) => (kind === EarningsEntryType.CANCELLATION_FEE ? [amountCents] : []));
  // The first release costs nothing, hence undefined; the second must match the fee booked in the
  // earnings.
  expect(agreed).toEqual([undefined, ...taken]);
  // Had only one order been found, the comparison above would hold with no fee at all. This line
  // rules that out.
  expect(taken).toHaveLength(1);
});

it("pays a driver the tip for an order whose earnings he has already seen", async () => {
  const wallet = createClient(WalletService, await transportFor(platform, EMRE));
  const summary = async () => (await wallet.getDriverEarningsSummary({})).summary;
  const balance = async () => (await wallet.getLedgerOverview({})).totals?.balanceCents ?? 0n;
  // Reading both before the tip matters: the order's earnings are then already worked out, and the
  // tip has to be added to them afterwards.
  const [before, balanceBefore] = [await summary(), await balance()];
  const order = platform.store.orders
    .list("org-hoffmann")
    .find(({ status, assignment }) => status === OrderStatus.COMPLETED && assignment?.organizationId === "org-yildiz");
  const payments = createClient(PaymentService, await transportFor(platform, "jana.hoffmann@trovela.example"));
  await payments.addTip({ orderId: order?.id, tipAmount: { amountCents: 500n, currency: "EUR" } });
  expect((await balance()) - balanceBefore).toBe(500n);
  // The tip raises the tip total, but the order must not be counted a second time.
  expect(await summary()).toMatchObject({ tipCents: (before?.tipCents ?? 0n) + 500n, orderCount: before?.orderCount });
});

it("takes what a carrier owes by bank transfer", async () => {
  const wallet = createClient(WalletService, await transportFor(platform, "holger.lahn@trovela.example"));
  const { debt, bankTransfer } = await wallet.getMarketplaceDebt({});
  expect(debt?.amountOwedCents).toBeGreaterThan(0n);
  const body = new URLSearchParams({
    reference: bankTransfer?.paymentReference ?? "",
    cents: String(debt?.amountOwedCents),
  });
  // The bank's side is a plain form post without anybody's transport; the payment reference alone
  // ties the money to the debt.
  expect((await fetch(`${platform.origin}/bank/transfers`, { method: "POST", body })).status).toBe(200);
  expect((await wallet.getMarketplaceDebt({})).bankTransfer).toBeUndefined();
});
