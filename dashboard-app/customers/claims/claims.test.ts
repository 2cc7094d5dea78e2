/*
 * Checks the pure helpers behind a claim: the shape of a token, the dashboard path and the choice
 * of the business.
 */
import { expect, it } from "vitest";
import { carrierDashboardPath, claimingBusinessId, isFleetCustomerClaimToken } from "./fleet-customer-claim";

// The prefix has 7 characters, so 249 more make exactly the 256 allowed, and 250 make 257. Spaces
// around a token are trimmed before the check.
it.each([
  [`fcl_v1_${"a".repeat(249)}`, true],
  [`fcl_v1_${"a".repeat(250)}`, false],
  [" fcl_v1_a ", true],
  ["fcl_v2_a", false],
  [undefined, false],
])("takes %s for an invitation: %s", (token, isToken) => {
  expect(isFleetCustomerClaimToken(token)).toBe(isToken);
});

it("leads to the fleet, with the first business of the user", () => {
  expect([carrierDashboardPath(" ab c "), carrierDashboardPath(" ")]).toEqual([
    "/business?carrier=ab%20c",
    "/business",
  ]);
  // The fleet has the wrong type and the first business has no id, so both are passed over and "b"
  // is chosen.
  const organizations = [{ id: "f", type: "fleet" }, { type: "business" }, { id: "b", type: "business" }];
  expect([claimingBusinessId(organizations), claimingBusinessId([])]).toEqual(["b", undefined]);
});
