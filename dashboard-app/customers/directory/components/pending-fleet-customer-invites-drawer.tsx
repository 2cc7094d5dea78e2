/*
 * Lists open invitations in a drawer, with the invited address, the date and a button to revoke
 * each one. It holds no data of its own: the parent passes the list and the state of its reading,
 * and carries out the revoking that `onRevoke` asks for. A row therefore disappears only when the
 * parent passes a list without it.
 */
import { Mail } from "lucide-react";
import type { FleetCustomerLinkView } from "#app/order-creation/fleet-links";
import { useDateFormats } from "#app/runtime";
import { NotRead, type Reading } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelHeader, nextFocusRef } from "#ui/overlays";

type PendingFleetCustomerInvitesDrawerProps = {
  open: boolean;
  onClose: () => void;
  /**
   * Used only while `invites` is undefined, to show either the wait or the failure.
   */
  reading: Reading;
  /**
   * Undefined means not read yet, while an empty list means that there are no open invitations.
   * Passing an empty list too early would claim that there are none.
   */
  invites: readonly FleetCustomerLinkView[] | undefined;
  /**
   * One flag for the whole list: while an invitation is being revoked, the buttons of all rows are
   * disabled.
   */
  isRevoking: boolean;
  onRevoke: (link: FleetCustomerLinkView) => void;
};

/** Invitations that nobody has accepted yet. */
export function PendingFleetCustomerInvitesDrawer({
  open,
  onClose,
  reading,
  invites,
  isRevoking,
  onRevoke,
}: PendingFleetCustomerInvitesDrawerProps) {
  const t = useTranslations("fleetCrmManager");
  const tCustomers = useTranslations("fleetCustomers");
  // Formats the creation time of a link, which is turned into a `Date` first.
  const { date } = useDateFormats();
  return (
    <Drawer open={open} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DrawerPanel className="max-w-md">
        <DrawerPanelHeader
          title={t("pendingInvitesTitle")}
          description={t("pendingInvitesDescription")}
          closeLabel={t("closePendingInvites")}
        />
        <DrawerPanelBody className="text-sm">
          {!invites ? (
            <NotRead of={reading} inline failed={t("loadFailed")} waiting={<Spinner />} />
          ) : invites.length === 0 ? (
            <p className="text-trovela-grey">{t("pendingInvitesEmpty")}</p>
          ) : (
            <ul ref={nextFocusRef} className="flex flex-col divide-y divide-trovela-creme">
              {invites.map((link) => (
                <li key={link.id} className="flex items-center gap-3 py-3">
                  <Mail aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
                  <span className="flex min-w-0 flex-1 flex-col">
                    <span className="truncate font-medium">{link.invitedEmail}</span>
                    <span className="text-trovela-grey text-xs">{date(new Date(link.createdAt))}</span>
                  </span>
                  <Button variant="outline" size="chat" disabled={isRevoking} onClick={() => onRevoke(link)}>
                    {tCustomers("actions.revoke")}
                  </Button>
                </li>
              ))}
            </ul>
          )}
        </DrawerPanelBody>
      </DrawerPanel>
    </Drawer>
  );
}
