/** The pages of a driver's wallet, in the order of its tabs. */
export const DRIVER_WALLET_SECTIONS = [
  "overview",
  "statements",
  "payments",
  "payouts",
  "bank",
  "disputes",
  "account",
] as const;
export type DriverWalletSection = (typeof DRIVER_WALLET_SECTIONS)[number];

/** Where a page of the wallet is found; the intent says what to begin there. */
export function driverWalletHref(section: DriverWalletSection, intent?: string): string {
  const query = new URLSearchParams();
  if (section !== "overview") query.set("tab", section);
  if (intent) query.set("intent", intent);
  return query.size > 0 ? `/driver/wallet?${query}` : "/driver/wallet";
}
