/*
 * Shows the open invitations of an organization in a dialog, with how each was delivered, when it
 * expires, and buttons to resend or cancel it. One hook loads the list for the given scope and
 * another supplies the two changes, which are handed down to the rows. Invitations by phone and by
 * e-mail share the table and are told apart by their kind where delivery and resending differ.
 */
import { MailX } from "lucide-react";
import { formatInvitationTime } from "#app/fleet/people";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { Dialog, DialogContent, DialogHeader, DialogTitle } from "#ui/overlays";
import { LoadFailure, RecordTable } from "#ui/tables";
import { type PendingInvitation, useInvitationChange, usePendingInvitations } from "../data/use-pending-invitations";
import { InvitationDeliveryStatus } from "./invitation-delivery-status";
import { InvitationEmailStatusLines } from "./invitation-email-status-lines";
import { ResendInviteButton } from "./resend-invite-button";
import { useFleetRoleLabel } from "./use-fleet-role-label";

type PendingInvitationsDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  organizationId: string;
  /**
   * Narrows what is loaded. The changes to an invitation are bound to the organization alone.
   */
  scope: "team" | "drivers";
};

/** Who has been invited and has not come yet. */
export function PendingInvitationsDialog({ open, onOpenChange, organizationId, scope }: PendingInvitationsDialogProps) {
  const t = useTranslations("fleetDrivers");
  const locale = useLocale();
  const roleLabel = useFleetRoleLabel();
  // The three messages below exclude each other: an error outranks loading, and "empty" needs a
  // finished load without error, since an empty list after a failure doesn't prove that nobody is
  // invited. The table looks only at the number of invitations, so rows already there stay visible
  // under an error.
  const { invitations, isPending, isError, refetch } = usePendingInvitations(organizationId, scope);
  // Called once for the dialog and not in each row, so all rows see the same running change and
  // can tell whether it is theirs.
  const change = useInvitationChange(organizationId);
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-4xl">
        <DialogHeader>
          <DialogTitle>{t("invites.title")}</DialogTitle>
        </DialogHeader>
        {isError && <LoadFailure inline message={t("errors.invitesLoadFailed")} onRetry={refetch} />}
        {isPending && !isError && (
          <p role="status" className="flex items-center gap-2 py-6 text-sm text-trovela-grey">
            <Spinner />
            {t("invites.loading")}
          </p>
        )}
        {!isPending && !isError && invitations.length === 0 && (
          <p className="flex flex-col items-center gap-2 py-8 text-sm text-trovela-grey">
            <MailX aria-hidden="true" className="size-8" />
            {t("invites.empty")}
          </p>
        )}
        {invitations.length > 0 && (
          <RecordTable
            ariaLabel={t("invites.title")}
            records={invitations}
            getId={({ id }) => id}
            tone="brand"
            size="compact"
            columns={[
              {
                id: "contact",
                header: t("invites.table.contact"),
                className: "text-sm",
                // The contact is cut off when too long, and its full text stays reachable through
                // the title.
                cell: ({ contact, role }) => (
                  <>
                    <span className="block max-w-56 truncate font-medium" title={contact}>
                      {contact}
                    </span>
                    <span className="text-trovela-grey text-xs">{roleLabel(role)}</span>
                  </>
                ),
              },
              {
                id: "delivery",
                header: t("invites.table.delivery"),
                className: "text-xs",
                // The kind also narrows the type: phone invitations carry their delivery status in
                // invite, the others have an emailStatus. If that is undefined, the lines
                // component says so itself.
                cell: (invitation) =>
                  invitation.kind === "phone" ? (
                    <InvitationDeliveryStatus status={invitation.invite.deliveryStatus} />
                  ) : (
                    <InvitationEmailStatusLines
                      status={invitation.emailStatus}
                      formatDate={(time) => formatInvitationTime(time, locale)}
                    />
                  ),
              },
              {
                id: "expires",
                header: t("invites.table.expires"),
                className: "whitespace-nowrap text-xs tabular-nums",
                // Uses the same formatter and locale as the e-mail times, so the times in a row
                // read alike.
                cell: ({ expiresAt }) => formatInvitationTime(expiresAt, locale),
              },
              {
                id: "actions",
                header: <span className="sr-only">{t("invites.table.actions")}</span>,
                // Passes the whole invitation, because both changes take it as their argument and
                // not just its id.
                cell: (invitation) => <InvitationActions invitation={invitation} change={change} />,
              },
            ]}
          />
        )}
      </DialogContent>
    </Dialog>
  );
}

type InvitationActionsProps = { invitation: PendingInvitation; change: ReturnType<typeof useInvitationChange> };

/**
 * The two buttons of a row. Resending takes a waiting time from phone invitations; for the others
 * it passes null.
 */
function InvitationActions({ invitation, change: { resend, cancel } }: InvitationActionsProps) {
  const t = useTranslations("fleetDrivers");
  // Locks both buttons of the row whose invitation is being changed, so it can't be cancelled
  // while it is being resent. With a resend running for "a", row "a" is locked and row "b" stays
  // free. isPending must be tested first, because variables is undefined before the first change.
  const isBusy = [resend, cancel].some(({ isPending, variables }) => isPending && variables.id === invitation.id);
  return (
    <span className="flex justify-end gap-1">
      <ResendInviteButton
        disabled={isBusy}
        resendAvailableAt={invitation.kind === "phone" ? invitation.invite.resendAvailableAt : null}
        onClick={() => resend.mutate(invitation)}
      >
        {t("invites.resend")}
      </ResendInviteButton>
      <Button variant="ghost" size="chat" disabled={isBusy} onClick={() => cancel.mutate(invitation)}>
        {t("invites.cancel")}
      </Button>
    </span>
  );
}
