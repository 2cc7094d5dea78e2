/*
 * Overlays a few fields on one complete order for each case, runs it through
 * `internalOrderCreateSchema` and compares the paths of the issues.
 */
import { expect, it } from "vitest";
import { internalOrderCreateSchema } from "./internal-order-create-schema";
import { DEFAULT_SHIPMENT_ITEM } from "./shipment-items";

const stop = { address: "Köln", latitude: 50.9, longitude: 7 };
const id = "0b2c6d1e-3f40-4a51-8b62-7c83d9e4f5a6";
const order = {
  stops: [stop, stop],
  vehicleTypeId: "van",
  scheduledAt: "2026-05-01T10:00:00Z",
  extras: [],
  customer: { name: "Anna", email: " anna@trovela.example " },
  recipient: { name: "Bert" },
  customerPriceCents: 10_000,
  expectedStandardPriceCents: null,
  quoteInputFingerprint: "0".repeat(64),
  reason: "Asked by telephone",
  sendTrackingEmail: false,
  locale: "de",
  actionId: id,
};
const tooHeavy = { ...DEFAULT_SHIPMENT_ITEM, categoryKey: "boxes", unitWeightKg: "heavy" };

// An empty path means the order is accepted. Marketplace publication passes with an offered amount
// alone, fails once a carrier is named as well, and the amount fails without publication.
it.each([
  [{}, ""],
  [{ publishToMarketplace: true, offeredCarrierPriceCents: 8000 }, ""],
  [
    { publishToMarketplace: true, offeredCarrierPriceCents: 8000, carrierOrganizationId: "o" },
    "offeredCarrierPriceCents",
  ],
  [{ offeredCarrierPriceCents: 8000 }, "offeredCarrierPriceCents"],
  [{ reason: "Too short" }, "reason"],
  [{ goodsProfile: { items: [tooHeavy] } }, "goodsProfile"],
  [{ stops: [stop, { ...stop, timeWindow: { timeZone: "Europe/Berlin", windowType: 1 } }] }, "stops.1.timeWindow"],
])("with %j it refuses %j", (fields, path) => {
  const { error } = internalOrderCreateSchema.safeParse({ ...order, ...fields });
  // Joining the paths of all issues makes a case fail too when a second issue turns up beside the
  // expected one.
  expect(error?.issues.map((issue) => issue.path.join(".")).join(" ") ?? "").toBe(path);
});
