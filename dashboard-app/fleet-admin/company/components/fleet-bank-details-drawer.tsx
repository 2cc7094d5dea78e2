import { PayoutBankDetailsDrawer } from "#app/billing/payout-account";
import { useTranslations } from "#ui/environment";

/** Where the fleet is paid to, beside any page. Mount it only while it is open. */
export function FleetBankDetailsDrawer({ onOpenChange }: { onOpenChange: (isOpen: boolean) => void }) {
  const t = useTranslations("fleetMarketplaceReadiness.form");
  return <PayoutBankDetailsDrawer open saveLabel={t("continue")} onOpenChange={onOpenChange} />;
}
