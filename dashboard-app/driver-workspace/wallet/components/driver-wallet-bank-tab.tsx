/*
 * Lets a driver enter his bank details and, once his payout account is ready, add a card for
 * instant payouts. The payout setup is read first; it decides whether the connected account is
 * queried at all, and that account decides whether the card button appears. Bank details also
 * depend on the member's roles.
 */
import { useQuery } from "@tanstack/react-query";
import { CreditCard } from "lucide-react";
import { useState } from "react";
import { WorkspacePayoutBankDetails } from "#app/billing/payout-account";
import { useSession } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { driverConnectAccountQuery } from "../data/driver-connect-account";
import { driverPayoutSetupQuery } from "../data/driver-payout-setup-query";
import { InstantPayoutCardDrawer } from "./instant-payout-card-drawer";

/** Where a driver says on which account, and on which card, he is paid. */
export function DriverWalletBankTab() {
  const t = useTranslations("payoutBank");
  const tPage = useTranslations("driverWalletPage");
  const session = useSession().data;
  const userId = session?.user.id ?? "";
  const organizationId = session?.session.activeOrganizationId ?? "";
  const { roles, isLoading: areRolesLoading } = useActiveMemberRoles();
  const [isCardOpen, setCardOpen] = useState(false);
  const setup = useQuery(driverPayoutSetupQuery(organizationId));
  // The empty object keeps this from failing before the setup has loaded; both values are then
  // undefined.
  const { channel, payoutAccount } = setup.data ?? {};
  const hasProviderAccount = channel === "stripe_connect" && payoutAccount === "complete";
  // Placed after the spread, so this condition replaces one that the shared query options may
  // bring along.
  const account = useQuery({
    ...driverConnectAccountQuery(userId, organizationId),
    enabled: hasProviderAccount && userId !== "",
  }).data;
  // An account that cannot receive payouts counts as none: the button is hidden and the drawer
  // gets null.
  const accountId = account?.payoutsEnabled ? account.accountId : "";

  // The order matters. Roles are awaited before they are judged, or a permitted member would
  // briefly read that he lacks permission.
  function details() {
    const waiting = <Skeleton className="h-32" />;
    if (!setup.data) return <NotRead of={setup} inline failed={tPage("setup.failed")} waiting={waiting} />;
    if (areRolesLoading) return waiting;
    if (!channel) return <p className="text-sm">{tPage("setup.missing")}</p>;
    if (!canManageFleetBillingFromRoles(roles)) return <p className="text-sm">{t("errors.permission")}</p>;
    // Reads the setup again after saving, since the channel and the state of the account may have
    // changed and the card button hangs on them.
    return <WorkspacePayoutBankDetails embedded onSaved={() => void setup.refetch()} />;
  }

  // The drawer's key joins organization and account, so a change of either mounts it anew and
  // drops what it held. Whether it is open is kept here and outlasts that.
  return (
    <div className="flex flex-col gap-4">
      <section className="rounded-2xl bg-white p-5">{details()}</section>
      {hasProviderAccount && accountId && (
        <Button variant="outline" size="chat" className="h-10 self-start" onClick={() => setCardOpen(true)}>
          <CreditCard aria-hidden="true" />
          {t("optionalCard")}
        </Button>
      )}
      <InstantPayoutCardDrawer
        key={`${organizationId} ${accountId}`}
        open={isCardOpen}
        onOpenChange={setCardOpen}
        payoutAccountId={accountId || null}
      />
    </div>
  );
}
