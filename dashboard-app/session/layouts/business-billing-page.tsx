/*
 * Shows the billing tabs and lets the caller render the content of the open one. The open tab is
 * read from the search and falls back to `settings`; picking another rewrites the address, which
 * brings the new tab back in.
 */
import { FileText, ReceiptText, Settings, Wallet } from "lucide-react";
import type { ReactNode } from "react";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { SectionFrame } from "#app/runtime/records";
import { useSearchValues } from "#app/runtime/search";
import { useTranslations } from "#ui/environment";
import { SectionPage } from "../side-navigation/section-page";
import { billingSearch } from "./page-search";

/**
 * Each id is also the translation key of its label and the value of `tab` in the address.
 */
const TABS = [
  { id: "settings", icon: Settings },
  { id: "wallet", icon: Wallet },
  { id: "invoices", icon: FileText },
  { id: "statements", icon: ReceiptText },
] as const;

export type BusinessBillingTab = (typeof TABS)[number]["id"];

/** What a business pays, and how. The address names the open tab. */
export function BusinessBillingPage({ children }: { children: (tab: BusinessBillingTab) => ReactNode }) {
  const t = useTranslations("businessBilling.tabs");
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const { tab: activeId = "settings" } = useSearchValues(billingSearch);

  function select(id: string) {
    // Works on a copy, so other parameters survive. The default tab is written as no parameter:
    // picking `settings` at `?tab=wallet` leaves the bare path.
    const query = new URLSearchParams(searchParams);
    query.delete("section");
    if (id === "settings") query.delete("tab");
    else query.set("tab", id);
    router.replace(query.size > 0 ? `${pathname}?${query}` : pathname);
  }

  return (
    <SectionPage items={TABS.map((tab) => ({ ...tab, label: t(tab.id) }))} activeId={activeId} onSelect={select}>
      <SectionFrame key={activeId} param="tab">
        {children(activeId)}
      </SectionFrame>
    </SectionPage>
  );
}
