/*
 * Connects the general decline dialog to the action runner for tenders. The reason given there
 * goes to the client, and the dialog closes only once the runner reports success.
 */
import { DeclineDialog } from "#app/runtime/records";
import { TenderInvitationStatus } from "#sdk/gen/orders/v1/tender_pb";
import { useTranslations } from "#ui/environment";
import type { TenderActionRunner } from "../data/use-tender-action";
import type { TenderActions } from "../data/use-tender-invitation";
import { TenderFailureText } from "./tender-failure-text";

type TenderDeclineDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  client: TenderActions | undefined;
  action: TenderActionRunner;
};

/** Says no to a tender for good. */
export function TenderDeclineDialog({ open, onOpenChange, client, action }: TenderDeclineDialogProps) {
  const t = useTranslations("tenders.invitation.decline");

  async function decline(reason: string): Promise<void> {
    if (!client) return;
    // The last function recognises success by the invitation's own status being DECLINED. After a
    // failure the dialog stays open, with the failure text inside it.
    const done = await action.run(
      "decline",
      reason,
      (actionId) => client.decline(actionId, reason),
      ({ ownStatus }) => ownStatus === TenderInvitationStatus.DECLINED,
    );
    if (done) onOpenChange(false);
  }

  // isBusy holds during any tender action, isDeclining only during this one, so another action can
  // block the dialog without looking like a decline.
  return (
    <DeclineDialog
      open={open}
      title={t("title")}
      description={t("description")}
      reasonLabel={t("reason")}
      confirmLabel={t("confirm")}
      cancelLabel={t("cancel")}
      isBusy={action.pending !== undefined}
      isDeclining={action.pending === "decline"}
      onDecline={decline}
      onClose={() => onOpenChange(false)}
    >
      <TenderFailureText failure={action.failure} kinds={["decline"]} />
    </DeclineDialog>
  );
}
