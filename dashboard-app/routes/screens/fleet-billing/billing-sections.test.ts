/*
 * Pins down the billing navigation with two tables: where an address is redirected, and which
 * sections are listed. Each row states only the facts that differ from an ordinary marketplace
 * fleet.
 */
import { expect, it } from "vitest";
import { type BillingFacts, canonicalBillingHref, visibleBillingSections } from "./billing-sections";

/**
 * Money flows and there is no contract, so a row with empty facts describes this fleet.
 */
const fleet: BillingFacts = { usesPlatformAccount: false, moneyFlows: true, hasContract: false, isTmsOnly: false };
const billing = "/fleet/billing";

// An undefined result means the address stays. With hasContract null the usage page stays, because
// only a definite false redirects it to the plans. The pay page below an invoice matches no
// section path exactly and is left alone, even without money flows.
it.each<[string, Partial<BillingFacts>, string | undefined]>([
  ["/fleet/billing/plans", { usesPlatformAccount: true }, billing],
  ["/fleet/billing?tab=account", {}, "/fleet/billing?tab=bank"],
  ["/fleet/billing/usage", {}, "/fleet/billing/plans"],
  ["/fleet/billing/usage", { hasContract: null }, undefined],
  [
    "/fleet/billing?tab=einvoice&intent=invoice-format",
    { hasContract: true },
    "/fleet/billing/invoices?intent=invoice-format",
  ],
  ["/fleet/billing?tab=overview", { moneyFlows: false }, "/fleet/billing/plans"],
  ["/fleet/billing/statements", { moneyFlows: null }, undefined],
  ["/fleet/billing/statements", { isTmsOnly: true }, "/fleet/billing/plans"],
  ["/fleet/billing/invoices/in-1/pay", { moneyFlows: false }, undefined],
  [billing, {}, undefined],
])("%s with %o leads to %s", (address, facts, href) => {
  // The host serves only to make a relative address parseable; nothing is requested.
  const { pathname: path, searchParams } = new URL(address, "https://dashboard.invalid");
  const asked = { path, tab: searchParams.get("tab"), intent: searchParams.get("intent") };
  expect(canonicalBillingHref(asked, { ...fleet, ...facts })).toBe(href);
});

it.each<[Partial<BillingFacts>, string]>([
  [{ usesPlatformAccount: true }, "overview einvoice evidence"],
  [{ moneyFlows: false }, "plan payouts einvoice evidence"],
  [{ hasContract: true }, "plan usage invoices overview payouts bank statements tax-documents evidence"],
])("shows with %o: %s", (facts, sections) => {
  // Joining the names checks their order as well as their presence.
  expect(visibleBillingSections({ ...fleet, ...facts }).join(" ")).toBe(sections);
});
