/*
 * Draws a driver's wallet with one tab open at a time and keeps the open tab in the address, not
 * in component state. The search values are turned into one active tab, which decides the label,
 * the header and the content. Selecting a tab pushes a new address, and that address comes back in
 * as the next active tab. Older forms of the address are shown as the bank tab at once and then
 * rewritten.
 */
import { Banknote, CircleGauge, Landmark, ScrollText } from "lucide-react";
import { lazy, Suspense, useEffect } from "react";
import { driverWalletHref } from "#app/driver-workspace/jobs";
import { useDashboardRouter, useSession } from "#app/runtime";
import { FleetTabHeader, SectionFrame } from "#app/runtime/records";
import { choice, searchScheme, useSearchValues } from "#app/runtime/search";
import { SectionPage } from "#app/session";
import { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { DriverBillingStatusProvider } from "../data/driver-billing-status";
import { DRIVER_WALLET_TABS, type DriverWalletTab, driverWalletTab } from "../rules/driver-wallet-tab";
import { DriverWalletBankTab } from "./driver-wallet-bank-tab";
import { DriverWalletOverview } from "./driver-wallet-overview";

/**
 * React's lazy needs a module with a default export, so the named export is wrapped. The code
 * loads when the tab is first drawn, while the skeleton stands in.
 */
const Statements = lazy(async () => ({
  default: (await import("#app/billing/marketplace-statements")).MarketplaceStatements,
}));
const Payouts = lazy(async () => ({ default: (await import("#app/billing/payouts")).PayoutHistory }));

const ICONS = { overview: CircleGauge, statements: ScrollText, payouts: Banknote, bank: Landmark };

/** Older links ask for the payout account by an intent, or as a tab of its own. */
const driverWalletSearch = searchScheme({
  intent: choice("onboarding"),
  tab: choice("account", ...DRIVER_WALLET_TABS),
});

/** The money of a driver who works for himself. The address names the open tab. */
export function DriverWalletWorkspace() {
  const t = useTranslations("billingPage");
  const tBank = useTranslations("payoutBank");
  const { intent, tab } = useSearchValues(driverWalletSearch);
  const router = useDashboardRouter();
  const organizationId = useSession().data?.session.activeOrganizationId ?? undefined;
  const isMoved = intent === "onboarding" || tab === "account";
  useEffect(() => {
    // Replaces the entry instead of pushing one; otherwise the back button would land on the old
    // address and be sent forward again.
    if (isMoved) void router.replace(driverWalletHref("bank"), { scroll: false });
  }, [router, isMoved]);

  // Decided in the render itself, so that tab=account shows the bank tab before the effect has
  // changed the address.
  const active = isMoved ? "bank" : driverWalletTab(tab);
  const open = (next: DriverWalletTab) => void router.push(driverWalletHref(next), { scroll: false });
  const labels: Record<DriverWalletTab, string> = {
    overview: t("driverWallet.tabs.overview"),
    statements: t("driverWallet.tabs.statements"),
    payouts: t("tabs.payouts"),
    bank: tBank("title"),
  };

  function content() {
    switch (active) {
      case "overview":
        // The provider surrounds this tab alone, so this component does not start its account
        // query for the others.
        return (
          <DriverBillingStatusProvider>
            <DriverWalletOverview onPayoutSetup={() => open("bank")} />
          </DriverBillingStatusProvider>
        );
      case "statements":
        return <Statements ownerType={PartyType.DRIVER} ownerId={organizationId} />;
      case "payouts":
        return <Payouts />;
      case "bank":
        return <DriverWalletBankTab />;
    }
  }
  // The frame is keyed by the tab, so a change of tab mounts it anew and drops the state of the
  // tab before.
  return (
    <SectionPage
      items={DRIVER_WALLET_TABS.map((id) => ({ id, label: labels[id], icon: ICONS[id] }))}
      activeId={active}
      onSelect={(id) => open(driverWalletTab(id))}
    >
      {active !== "payouts" && <FleetTabHeader isPage title={labels[active]} />}
      <SectionFrame key={active} param="tab">
        <Suspense fallback={<Skeleton className="h-80" />}>{content()}</Suspense>
      </SectionFrame>
    </SectionPage>
  );
}
