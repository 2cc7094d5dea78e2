/*
 * Tests the earnings rules and the polling through the folder's index, with fake clients in place
 * of the services. Fake timers stand in for real ones, so waits of 20 seconds or a minute pass at
 * once and the number of looks can be counted exactly.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { DocumentStillPreparingError } from "#app/transport-documents";
import { DocumentFormat, DocumentRenderStatus, ListDocumentsResponseSchema } from "#sdk/gen/documents/v1/documents_pb";
import { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { GetDriverInstantPayoutQuoteResponseSchema } from "#sdk/gen/payments/v1/payout_pb";
import { LedgerTotalsSchema } from "#sdk/gen/payments/v1/wallet_pb";
import {
  type AccountingDocumentsClient,
  exportMonthlyStatementsWithTimeout,
  statementPeriod,
  toDriverLedgerOverview,
  toInstantPayoutQuote,
  waitForEarningsStatement,
} from "./index";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// The message sets only a negative balance, and its other totals keep their default of zero. The
// debt must therefore come from the balance: -1,250 cents become 1,250 owed and nothing available.
it("reads what a driver owes from an old answer", () => {
  const overview = toDriverLedgerOverview(create(LedgerTotalsSchema, { balanceCents: -1_250n }));
  expect(overview).toMatchObject({ payoutAvailableCents: 0, amountOwedCents: 1_250, netBalanceCents: -1_250 });
});

// Reasons are trimmed and put in lower case, unknown ones become "unavailable", and an eligible
// answer drops its reason.
it.each([
  [{ ineligibleReason: " BELOW_MINIMUM " }, "below_minimum"],
  [{ ineligibleReason: "on_holiday" }, "unavailable"],
  [{ eligible: true, ineligibleReason: "below_minimum" }, null],
])("%o is refused for %s", (answer, ineligibleReason) => {
  // The negative fee is there to show that fees are held at zero or above.
  const quote = toInstantPayoutQuote(create(GetDriverInstantPayoutQuoteResponseSchema, { ...answer, feeCents: -5n }));
  expect(quote).toMatchObject({ ineligibleReason, feeCents: 0 });
});

it("begins and ends months by the clocks of Berlin", () => {
  // Summer time begins within this month. Berlin is one hour ahead of UTC on 1 March and two hours
  // ahead on 1 April, so the two midnights fall at 23:00 and 22:00 UTC.
  const period = { periodStart: "2026-02-28T23:00:00.000Z", periodEnd: "2026-03-31T22:00:00.000Z" };
  expect(statementPeriod("month:2026-03", new Date())).toEqual(period);
  // In UTC this is still February, but in Berlin it is 00:30 on 1 March, so the current month is
  // March.
  expect(statementPeriod("current-month", new Date("2026-02-28T23:30:00Z"))).toEqual(period);
});

const statement = (state: DocumentRenderStatus, failureCode = "") =>
  create(ListDocumentsResponseSchema, {
    documents: [
      { id: "d", latestRevision: { id: "r", state, failureCode, artifacts: [{ format: DocumentFormat.PDF }] } },
    ],
  });

it("looks for a statement 21 times, and no longer once it has failed", async () => {
  const { RENDERING, FAILED, FINAL } = DocumentRenderStatus;
  const listDocuments = vi.fn(async () => statement(RENDERING));
  const wait = (format = DocumentFormat.PDF) => waitForEarningsStatement({ listDocuments }, "s-1", format);
  // The expectation is attached before the clock moves; otherwise the promise would reject with
  // nobody listening, and the run would report an unhandled rejection.
  const late = expect(wait()).rejects.toBeInstanceOf(DocumentStillPreparingError);
  // The last look comes after 20 seconds. The ten seconds beyond it would reveal any further one.
  await vi.advanceTimersByTimeAsync(30_000);
  await late;
  expect(listDocuments).toHaveBeenCalledTimes(21);

  // Holds for one look only, and the failure shows at that look, so the clock need not move here.
  listDocuments.mockResolvedValueOnce(statement(FAILED, "no_font"));
  await expect(wait()).rejects.toThrow("no_font");
  listDocuments.mockResolvedValue(statement(FINAL));
  await expect(wait(DocumentFormat.CSV)).rejects.toThrow("Statement format unavailable");
  expect(await wait()).toEqual({ documentId: "d", revisionId: "r", format: DocumentFormat.PDF });
});

it("gives a month's export up after a minute, and stops asking", async () => {
  const signals: (AbortSignal | undefined)[] = [];
  const wallet = {
    // Does not answer by itself and ends only through its signal, as a call that hangs would.
    requestDriverEarningsStatement: (_: unknown, { signal }: { signal?: AbortSignal } = {}) => {
      signals.push(signal);
      return new Promise<never>((_, reject) => {
        signal?.addEventListener("abort", () => reject(new ConnectError("", Code.Canceled)));
      });
    },
  };
  const request = {
    organizationId: "org-1",
    ownerType: PartyType.FLEET,
    month: "month:2026-03",
    requestIds: { pdf: "p", csv: "c" },
    language: "de",
  } as const;
  // The documents client can be empty because the hanging wallet call keeps the export from
  // getting that far.
  const late = expect(
    exportMonthlyStatementsWithTimeout(wallet, {} as AccountingDocumentsClient, request),
  ).rejects.toBeInstanceOf(DocumentStillPreparingError);
  await vi.advanceTimersByTimeAsync(60_000);
  await late;
  // One signal means that only the PDF statement was requested, and its being aborted shows that
  // the deadline reached the running call.
  expect(signals.map((signal) => signal?.aborted)).toEqual([true]);
});
