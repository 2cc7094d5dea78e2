/*
 * Checks how a stored price list is mapped, what makes it unusable and how its texts fall back
 * between languages. The messages are built with create, so fields left out take their protobuf
 * defaults, such as zero amounts.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { TmsOfferSchema, TmsPriceListSchema } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { tmsPlansPathForEntitlement } from "./tms-paths";
import { EMPTY_TMS_COPY, localizedTmsCopy, mapTmsPriceList } from "./tms-price-list";

/**
 * Every offer has German texts only; an id that is not listed here has none at all.
 */
const offers = ["disposition", "proof_only", "late", "early"].map((offerId) =>
  create(TmsOfferSchema, { offerId, copy: { de: { name: `${offerId} de` } } }),
);
const list = (modules: object[]) =>
  create(TmsPriceListSchema, { terms: { currency: "eur", disposition: {}, proofOnly: {}, modules } });
const module = { billingUnit: 1, audience: 1, entitlementModules: ["fleet_tariffs"] };

// "late" is stored first but has the higher sortOrder, so the result shows that the search runs
// over the sorted modules. Without a match or a price list, the link leads to the plain page.
it("sends to the first module that unlocks what is missing", () => {
  const modules = [
    { ...module, id: "late", sortOrder: 2 },
    { ...module, id: "early", sortOrder: 1 },
  ];
  const prices = mapTmsPriceList(list(modules), offers);
  expect(tmsPlansPathForEntitlement(prices, "fleet_tariffs")).toBe("/fleet/billing/plans?module=early");
  expect(tmsPlansPathForEntitlement(prices, "unknown")).toBe("/fleet/billing/plans");
  expect(tmsPlansPathForEntitlement(null, "fleet_tariffs")).toBe("/fleet/billing/plans");
});

// 2 to the power of 60 converts to a number exactly, yet is refused for lying beyond the safe
// integers.
it.each([
  { modules: [{ ...module, id: "nameless" }], says: "texts of offer nameless are missing" },
  { modules: [{ ...module, id: "late", billingUnit: 9 }], says: "modules[0].billingUnit is unknown" },
  { modules: [{ ...module, id: "late", monthlyAmountCents: 2n ** 60n }], says: "modules[0].monthlyAmountCents" },
])("refuses a price list: $says", ({ modules, says }) => {
  expect(() => mapTmsPriceList(list(modules), offers)).toThrow(says);
});

it("falls back from language to language", () => {
  const german = { ...EMPTY_TMS_COPY, name: "Disposition" };
  const english = { ...EMPTY_TMS_COPY, name: "Dispatch" };
  expect(localizedTmsCopy({ de: german, en: english }, "de-AT").name).toBe("Disposition");
  expect(localizedTmsCopy({ de: german, en: english }, "tr").name).toBe("Dispatch");
  expect(localizedTmsCopy({ de: german }, "tr").name).toBe("Disposition");
  // Compared by identity: the shared empty copy itself is returned.
  expect(localizedTmsCopy({}, "tr")).toBe(EMPTY_TMS_COPY);
});
