import { type DriverWalletSection, driverWalletHref } from "#app/driver-workspace/jobs";

export const DRIVER_WALLET_TABS = [
  "overview",
  "statements",
  "payouts",
  "bank",
] as const satisfies DriverWalletSection[];
export type DriverWalletTab = (typeof DRIVER_WALLET_TABS)[number];

/** Which tab an address opens. */
export const driverWalletTab = (tab: string | null): DriverWalletTab =>
  DRIVER_WALLET_TABS.find((known) => known === tab) ?? "overview";

/** Where older links lead that ask for the payout account. */
export const movedWalletHref = (search: URLSearchParams): string | undefined =>
  search.get("intent") === "onboarding" || search.get("tab") === "account" ? driverWalletHref("bank") : undefined;
