/*
 * Checks the section rules from outside: which section opens for a tab, and what is locked or
 * merely listed. The table runs each tab through normalizing and resolving together, as the page
 * does, and a separate case covers sections that stay visible without their module.
 */
import { expect, it } from "vitest";
import {
  isFleetAdminSectionListed,
  isFleetAdminSectionLocked,
  normalizeFleetAdminTab,
  resolveFleetAdminTab,
} from "./fleet-admin-sections";

/**
 * Every switch is on, so a row names just the one that it turns off.
 */
const everything = {
  telematicsEnabled: true,
  assistantConnectorsEnabled: true,
  driverJoinRequestsEnabled: true,
  rewardProgramsEnabled: true,
};
const modules = (...names: string[]) => names.map((module) => ({ module, enabled: true }));
const marketplace = modules("platform_orders", "marketplace_dispatch");

// A row without "having" has an empty plan. The pair for "referral" pins down that false hides the
// section while undefined leaves it.
it.each([
  { tab: "operations", shown: "operations-internal-orders" },
  { tab: "booking-prices", shown: "services" },
  { tab: "nowhere", shown: "team" },
  { tab: null, shown: "team" },
  { tab: "telematics", context: { telematicsEnabled: false }, shown: "team" },
  { tab: "connectors", context: { assistantConnectorsEnabled: false }, shown: "team" },
  { tab: "referral", context: { rewardProgramsEnabled: false }, shown: "team" },
  { tab: "referral", context: { rewardProgramsEnabled: undefined }, shown: "referral" },
  { tab: "requests", shown: "team" },
  { tab: "requests", having: marketplace, shown: "requests" },
  { tab: "requests", having: marketplace, context: { driverJoinRequestsEnabled: false }, shown: "team" },
  { tab: "booking-pages", shown: "team" },
  { tab: "booking-pages", having: modules("customer_portal"), shown: "booking-pages" },
  { tab: "energy-reports", shown: "energy-reports" },
])("opens $shown for $tab with $context", ({ tab, having = [], context, shown }) => {
  expect(resolveFleetAdminTab(normalizeFleetAdminTab(tab), having, { ...everything, ...context })).toBe(shown);
});

// An empty list of modules still counts as a known plan, which is why the section is locked here.
it("keeps a section in view that the plan lacks, and locks it", () => {
  expect(isFleetAdminSectionListed("energy-reports", [], everything)).toBe(true);
  expect(isFleetAdminSectionLocked("energy-reports", [], everything)).toBe(true);
  expect(isFleetAdminSectionLocked("energy-reports", modules("fleet_operations"), everything)).toBe(false);
});
