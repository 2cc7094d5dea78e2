/*
 * Pins both ends of the trip to the payment page: the address that leads back, and what is left of
 * the search once the return has been handled.
 */
import { expect, it } from "vitest";
import { buildPlansReturnUrl, searchAfterReturn } from "./plans-return-url";

it("names the way back from the payment page", () => {
  const back = { locale: "de", planId: "starter", billingInterval: "annual" } as const;
  expect(buildPlansReturnUrl({ ...back, state: "success", includeCheckoutSessionId: true }, "https://a.example")).toBe(
    "https://a.example/de/fleet/billing/plans?subscription=success&checkout_session_id={CHECKOUT_SESSION_ID}",
  );
  // An empty origin gives a relative path. Plan and interval appear only here, although the
  // success case above was given both.
  expect(buildPlansReturnUrl({ ...back, state: "cancel" }, "")).toBe(
    "/de/fleet/billing/plans?subscription=cancel&upgradePlan=starter&billing=annual",
  );
});

it.each([
  ["subscription=cancel&upgradePlan=starter&billing=annual", "upgradePlan=starter&billing=annual"],
  ["subscription=success&checkout_session_id=cs_1&upgradePlan=starter&billing=annual&module=a", "module=a"],
])("leaves of %s only %s", (search, rest) => {
  expect(searchAfterReturn(new URLSearchParams(search)).toString()).toBe(rest);
});
