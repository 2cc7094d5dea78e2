import type { DriverWalletSection } from "#app/driver-workspace/jobs";
import { choice, searchScheme } from "#app/runtime/search";

export const DRIVER_WALLET_TABS = [
  "overview",
  "statements",
  "payouts",
  "bank",
] as const satisfies DriverWalletSection[];
export type DriverWalletTab = (typeof DRIVER_WALLET_TABS)[number];

/** Which tab an address opens. */
export const driverWalletTab = (tab: string | undefined): DriverWalletTab =>
  DRIVER_WALLET_TABS.find((known) => known === tab) ?? "overview";

/** Older links ask for the payout account as a tab or an intent of its own. */
export const driverWalletSearch = searchScheme({
  intent: choice("onboarding"),
  tab: choice("account", ...DRIVER_WALLET_TABS),
});
