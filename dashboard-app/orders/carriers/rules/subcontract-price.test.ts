/*
 * Checks that the mode of a draft decides which id counts, and that partners show their buy price
 * even when it is hidden.
 */
import { expect, it } from "vitest";
import { assigneeKindOfDraft, isBuyPriceFieldVisible } from "./subcontract-price";

it.each([
  [{ mode: "fleet", driverId: "m1" }, "driver", false],
  [{ mode: "fleet", driverId: " ", crmAccountId: "a1" }, "none", false],
  [{ mode: "external", crmAccountId: "a1" }, "subcontractor", true],
  [{ mode: "external", driverId: "m1" }, "none", false],
  [{ mode: "carrier", carrierOrganizationId: "o1" }, "carrier", true],
])("an assignment of %j goes to a %s; with hidden buy prices its own shows: %s", (draft, kind, isShown) => {
  expect(assigneeKindOfDraft(draft)).toBe(kind);
  expect(isBuyPriceFieldVisible(false, assigneeKindOfDraft(draft))).toBe(isShown);
});
