/*
 * Changes one thing at a time in the default agreement and checks where the schema complains. Rows
 * without "at" must pass, the first of them being the default itself.
 */
import { expect, it } from "vitest";
import { customerAgreementSchema, DEFAULT_CUSTOMER_AGREEMENT } from "./customer-agreement";

const diesel = { basis: "index", baseMonth: "2026-01", dieselSharePercent: 30 };
/**
 * Sits exactly on the highest amount allowed, so one cent more is refused further down.
 */
const price = { label: "Stop", unit: "per_stop", amountCents: 100_000_000, vehicleTypeId: null, note: null };

// An agreement may begin and end on the same day. The diesel clause is refused with both a base
// month and a base value, and also with neither.
it.each([
  { change: {} },
  { change: { dieselClause: diesel, prices: [price], validFrom: "2026-01-01", validUntil: "2026-01-01" } },
  { change: { dieselClause: { ...diesel, baseValue: 1.6 } }, at: "dieselClause.baseMonth" },
  { change: { dieselClause: { ...diesel, baseMonth: undefined } }, at: "dieselClause.baseMonth" },
  { change: { dieselClause: { ...diesel, baseMonth: "2024-13" } }, at: "dieselClause.baseMonth" },
  { change: { requiredDocuments: ["cmr", "cmr"] }, at: "requiredDocuments" },
  { change: { validFrom: "2026-01-02", validUntil: "2026-01-01" }, at: "validUntil" },
  { change: { validFrom: "2026-02-30" }, at: "validFrom" },
  { change: { paymentTermDays: 181 }, at: "paymentTermDays" },
  { change: { prices: [{ ...price, amountCents: 100_000_001 }] }, at: "prices.0.amountCents" },
  { change: { note: " " }, at: "note" },
])("$change is refused at $at", ({ change, at }) => {
  const issues = customerAgreementSchema.safeParse({ ...DEFAULT_CUSTOMER_AGREEMENT, ...change }).error?.issues ?? [];
  expect(issues.map((issue) => issue.path.join("."))).toEqual(at ? [at] : []);
});
