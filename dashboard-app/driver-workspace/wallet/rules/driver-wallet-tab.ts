/*
 * Turns the tab named in an address into one of the four wallet tabs, falling back to the overview
 * for a missing or unknown name.
 */
import type { DriverWalletSection } from "#app/driver-workspace/jobs";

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
