/*
 * Fetches the wallet's code when the page is first drawn and shows grey boxes in its place until
 * then.
 */
import { createFileRoute } from "@tanstack/react-router";
import { lazy, Suspense } from "react";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";

/**
 * React's lazy wants a module with a default export, so the shell and the section, both from one
 * import, are joined here into a component that can also call the translation hook.
 */
const Wallet = lazy(async () => {
  const { WalletPageShell, WalletSection } = await import("#app/billing/wallet");
  return {
    default: function PersonalWallet() {
      const t = useTranslations("walletPage");
      return (
        <WalletPageShell label={t("title")} href="/wallet">
          <WalletSection />
        </WalletPageShell>
      );
    },
  };
});

const Placeholder = () => (
  <div className="flex flex-col gap-4 p-4 lg:p-6">
    <div className="grid gap-4 sm:grid-cols-2 xl:grid-cols-4">
      {["a", "b", "c", "d"].map((id) => (
        <Skeleton key={id} className="h-[150px]" />
      ))}
    </div>
    <Skeleton className="h-[300px]" />
  </div>
);

export const Route = createFileRoute("/$locale/_protected/_personal/wallet")({
  component: () => (
    <Suspense fallback={<Placeholder />}>
      <Wallet />
    </Suspense>
  ),
});
