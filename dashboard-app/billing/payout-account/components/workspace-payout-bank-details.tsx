/*
 * Finds the active organization and decides whether its bank details may be edited here. While the
 * status or the roles load, and when access is refused, `children` receives an inactive controller
 * that carries only a message; otherwise `PayoutBankDetails` takes over with the same options. The
 * drawer wraps this component and closes itself depending on what a save reports.
 */
import { usePayoutDestinationsClient } from "#app/billing/payout-destinations";
import { useOnboardingStatus } from "#app/runtime";
import { canManageFleetBillingFromRoles, useActiveMemberRoles, useSignInAgain } from "#app/session";
import { ReadinessPendingStatus } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelHeader } from "#ui/overlays";
import { inactiveBankDetailsController, PayoutBankDetails, type PayoutBankDetailsOptions } from "./payout-bank-details";

/** The bank account of the fleet or driver whose workspace is open. */
export function WorkspacePayoutBankDetails(options: PayoutBankDetailsOptions) {
  const t = useTranslations("payoutBank");
  // Without a render function from the caller, just the controller's body is shown. The inactive
  // cases go through the same function, so a caller's own layout holds for them too.
  const { children = ({ body }) => body } = options;
  const { data: status, isLoading } = useOnboardingStatus();
  const { roles, isLoading: areRolesLoading } = useActiveMemberRoles();
  const active = status?.organizations.find(({ id }) => id === status.activeOrganizationId);
  // An active organization of another type counts as none and ends in the permission message.
  const organization = active?.type === "fleet" || active?.type === "driver" ? active : undefined;
  const client = usePayoutDestinationsClient(organization?.id);
  const signInAgain = useSignInAgain();

  if (isLoading || areRolesLoading) {
    return children(inactiveBankDetailsController(<ReadinessPendingStatus label={t("loading")} />));
  }
  // This has to come after the loading check, or the refusal would show while the roles are still
  // on their way. A status without a matching active organization ends here as well.
  if (!organization || !client || !canManageFleetBillingFromRoles(roles)) {
    return children(
      inactiveBankDetailsController(
        <p role="alert" className="text-sm">
          {t("errors.permission")}
        </p>,
      ),
    );
  }
  // The organization's id as `key` makes React mount the form anew on a switch, so details typed
  // for one organization don't carry over to the next.
  return (
    <PayoutBankDetails
      {...options}
      key={organization.id}
      organizationId={organization.id}
      client={client}
      companyAccount={organization.type === "fleet"}
      onReauthenticate={signInAgain}
    />
  );
}

type PayoutBankDetailsDrawerProps = {
  open: boolean;
  /**
   * Called only with `false`, since the drawer ignores requests to open; opening is up to the
   * owner of `open`.
   */
  onOpenChange: (isOpen: boolean) => void;
  onSaved?: () => void;
  saveLabel?: string;
};

/** The same beside the page. It stays open while a bank proof is missing. */
export function PayoutBankDetailsDrawer({ open, onOpenChange, onSaved, saveLabel }: PayoutBankDetailsDrawerProps) {
  const t = useTranslations("payoutBank");
  const tCommon = useTranslations("common");
  return (
    <Drawer open={open} onOpenChange={(isOpen) => isOpen || onOpenChange(false)}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader title={t("title")} closeLabel={tCommon("close")} />
        <DrawerPanelBody>
          <WorkspacePayoutBankDetails
            embedded
            startWhenEmpty
            {...(saveLabel && { saveLabel })}
            onSaved={(needsProof) => {
              // Runs after each reported save, even when the drawer then stays open for the proof.
              onSaved?.();
              if (!needsProof) onOpenChange(false);
            }}
          />
        </DrawerPanelBody>
      </DrawerPanel>
    </Drawer>
  );
}
