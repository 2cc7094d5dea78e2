import { Wallet } from "lucide-react";
import type { ReactNode } from "react";
import { useDashboardRouter } from "#app/runtime";
import { SectionPage, type SideNavigationItem } from "#app/session";

type WalletPageShellProps = {
  children: ReactNode;
  items?: readonly SideNavigationItem[];
  activeId?: string;
  onItemClick?: (id: string) => void;
  /** Names the page where it is the only one. */
  label?: string;
  href?: string;
};

/** Frames a wallet: navigation beside the content, which scrolls by itself. */
export function WalletPageShell({
  children,
  items,
  activeId = "wallet",
  onItemClick,
  label,
  href,
}: WalletPageShellProps) {
  const router = useDashboardRouter();
  const entries = items ?? (label ? [{ id: "wallet", label, icon: Wallet }] : []);
  return (
    <SectionPage items={entries} activeId={activeId} onSelect={onItemClick ?? (() => href && router.push(href))}>
      {children}
    </SectionPage>
  );
}
