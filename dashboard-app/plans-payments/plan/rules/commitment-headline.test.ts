/*
 * Runs tmsCommitmentHeadline through a table of status, changed values and expected header. The
 * translator is replaced by one that returns its key, so the rows compare keys rather than
 * wording, and dates or day counts passed to it go unchecked.
 */
import { expect, it } from "vitest";
import type { TmsCommitmentStatus } from "#app/plans-payments/contract";
import { type TmsHeader, type TmsHeaderValues, tmsCommitmentHeadline } from "./commitment-headline";

const t = ((key: string) => key) as unknown as Parameters<typeof tmsCommitmentHeadline>[1];
/**
 * Defaults that a row overrides where it needs to. With no free days, a committed fleet has no
 * chip.
 */
const values: TmsHeaderValues = {
  freeDays: 0,
  trialDays: 30,
  formatDay: () => "day",
  after: "after",
  without: "without",
  uncommitted: "over",
  price: "price",
  billing: "billing",
};
const free: TmsCommitmentStatus = { kind: "free_start", until: undefined };

// Only the fields named in the third column are compared. The first three rows cover the bounds of
// the progress: 30 of 30 days left is 0 percent, none left is 100, and 31 gives no progress.
it.each<[TmsCommitmentStatus, Partial<TmsHeaderValues>, Partial<TmsHeader>]>([
  [free, { freeDays: 30 }, { headline: "freeStartLeft", progress: 0 }],
  [free, { freeDays: 0 }, { headline: "stateFreeStart", progress: 100 }],
  [free, { freeDays: 31 }, { progress: undefined }],
  [{ kind: "uncommitted" }, {}, { headline: "over" }],
  [
    { kind: "committed" },
    { freeDays: 3, priceDetail: "for 500" },
    { chip: "stateFreeStart", detail: "for 500 billing" },
  ],
  [{ kind: "committed" }, {}, { chip: undefined, headline: "price", detail: "billing" }],
  [{ kind: "cancelling", until: undefined }, {}, { headline: "stateCancelling", detail: "billing" }],
  [{ kind: "ended", on: undefined }, {}, { headline: "stateEnded" }],
])("%o with %o says %o", (status, given, header) => {
  expect(tmsCommitmentHeadline(status, t, { ...values, ...given })).toMatchObject(header);
});
