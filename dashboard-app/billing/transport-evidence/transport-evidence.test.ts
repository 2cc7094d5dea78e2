/*
 * Checks the period rules and the polling limit of the export, using fake timers and a client
 * whose two methods share one counting answer.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { DocumentStillPreparingError } from "#app/transport-documents";
import { DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import { runTransportEvidenceExport } from "./data/run-transport-evidence-export";
import { defaultEvidencePeriod, toEvidencePeriod } from "./rules/evidence-period";

// Date months count from 0, so the first case is 15 March 2028. February then has 29 days, and the
// exclusive end is still 1 March. The second case crosses a year.
it.each([
  [new Date(2028, 2, 15), "2028-02-01", "2028-03-01"],
  [new Date(2026, 0, 1), "2025-12-01", "2026-01-01"],
])("begins on %s with the month before", (now, periodFrom, periodTo) => {
  expect(toEvidencePeriod(defaultEvidencePeriod(now))).toEqual({ periodFrom, periodTo });
});

// In turn: a reversed period, a day without leading zeros and an empty day.
it.each([
  ["2026-03-02", "2026-03-01"],
  ["2026-3-1", "2026-03-01"],
  ["", "2026-03-01"],
])("refuses a period from %s to %s", (firstDay, lastDay) => {
  expect(() => toEvidencePeriod({ firstDay, lastDay })).toThrow("Choose a period");
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
  ["takes files that are ready at the last look", 30],
  ["gives up after it", 31],
])("%s", async (_, readyAfter) => {
  const { RENDERING, FINAL } = DocumentRenderStatus;
  // Counts the initial request too. With readyAfter 30 the 31st answer is final; with 31 it would
  // take a 32nd.
  let reads = 0;
  const answer = async () => ({
    export: { exportId: "e", state: reads++ >= readyAfter ? FINAL : RENDERING, parts: [], unavailableDocumentCount: 2 },
  });
  const client = { requestTransportEvidenceExport: answer, getTransportEvidenceExport: answer };
  const period = { organizationId: "org-1", firstDay: "2026-12-31", lastDay: "2026-12-31" };
  const run = runTransportEvidenceExport(client as never, period).catch((error) => error);
  // Covers 30 waits of 2 seconds, with one second to spare.
  await vi.advanceTimersByTimeAsync(61_000);
  const result = await run;
  if (readyAfter === 30) expect(result).toMatchObject({ files: [], unavailableDocuments: 2 });
  else expect(result).toBeInstanceOf(DocumentStillPreparingError);
  expect(reads).toBe(31);
});
