/*
 * Shows the proof and papers of an order as one card: a summary of what is asked, buttons that
 * open the two file dialogs, and the settings for the proof policy. The card itself remembers
 * nothing but which dialog is open; policy, counts and file pickers come from the parent. What it
 * displays is the policy after the signed-note rule has been applied, while edits go back through
 * the reverse step as long as there are delivery notes. The parent therefore keeps a policy that
 * can differ from the one on screen.
 */
import { FileSignature, Paperclip } from "lucide-react";
import { type ReactNode, useState } from "react";
import { ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT } from "#app/transport-documents";
import {
  enforceSignedDeliveryNote,
  type PodPolicy,
  podRequirementKeys,
  restoreSignedDeliveryNoteChoice,
} from "#app/transport-documents/proof-policy";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { PodInlineSettings } from "./pod-inline-settings";
import { PodRequirementChips } from "./pod-requirement-chips";
import { usePaidProofUpsell } from "./proof-requirements-upsell";

type InternalProofSectionProps = {
  /**
   * Without a policy the summary falls back to the fleet default text and the settings button is
   * not rendered.
   */
  podPolicy?: PodPolicy | undefined;
  /**
   * Settings appear when this and podPolicy are both given. It receives a whole policy, not a
   * change to merge.
   */
  onPodPolicyChange?: (policy: PodPolicy) => void;
  /** Papers that come back signed, and where they are chosen. */
  deliveryNotes?: { count: number; content: ReactNode };
  /**
   * Zero gives the button its plain label instead of the one with a count.
   */
  attachmentCount: number;
  /** Where the other files are chosen. */
  children: ReactNode;
};

/** What the driver of a fleet's own order gets along, and what he brings back. */
export function InternalProofSection({
  podPolicy,
  onPodPolicyChange,
  deliveryNotes,
  attachmentCount,
  children,
}: InternalProofSectionProps) {
  const t = useTranslations("dashboardPlaceOrder");
  const tReview = useTranslations("dashboardOrderConfirm.podReview");
  // One state serves both dialogs, so they can never be open together; undefined means that both
  // are closed.
  const [dialog, setDialog] = useState<"notes" | "attachments">();
  // The hook runs even when no settings are rendered, because React needs the same hooks in each
  // render.
  const paidRequirementsUpsell = usePaidProofUpsell();
  const noteCount = deliveryNotes?.count ?? 0;
  // This follows from the count alone: the first note locks the signed-note setting, and removing
  // the last one unlocks it again.
  const isSigned = noteCount > 0;
  // Worked out anew in each render and not written back by itself. The edit handler below needs
  // the untouched podPolicy next to the edited one to bring back the choice that the lock covers.
  const effective = podPolicy && enforceSignedDeliveryNote(podPolicy, isSigned);
  // A policy can exist and still ask for nothing. The summary then tells a disabled policy from
  // the fleet default.
  const asksForProof = effective !== undefined && podRequirementKeys(effective).length > 0;
  // Also used as onOpenChange, whose argument it ignores; opening goes through the two buttons
  // alone.
  const close = () => setDialog(undefined);

  return (
    <section className="rounded-2xl border border-trovela-creme-dark/70 bg-white px-5 py-4">
      <div className="flex min-h-8 flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <h2 className="font-semibold text-lg">{t("internalSectionProof")}</h2>
        {asksForProof ? (
          <PodRequirementChips value={effective} />
        ) : (
          <span className="text-sm text-trovela-grey">
            {effective?.disabled ? tReview("disabled") : t("fleetPodDefaultSummary")}
          </span>
        )}
      </div>
      <div className="mt-3 flex flex-wrap gap-2">
        {deliveryNotes && (
          <Button variant={isSigned ? "secondary" : "outline"} size="chat" onClick={() => setDialog("notes")}>
            <FileSignature aria-hidden="true" />
            {isSigned ? t("deliveryNoteDialog.buttonWithCount", { count: noteCount }) : t("deliveryNoteDialog.button")}
          </Button>
        )}
        <Button variant="outline" size="chat" onClick={() => setDialog("attachments")}>
          <Paperclip aria-hidden="true" />
          {attachmentCount > 0
            ? t("internalAttachmentsButtonWithCount", { count: attachmentCount })
            : t("internalAttachmentsHeading")}
        </Button>
        {podPolicy && effective && onPodPolicyChange && (
          <PodInlineSettings
            showHeading={false}
            showChips={false}
            value={effective}
            onChange={(edited) =>
              onPodPolicyChange(isSigned ? restoreSignedDeliveryNoteChoice(edited, podPolicy) : edited)
            }
            signedDeliveryNoteLocked={isSigned}
            arrivalLocationCheck
            paidRequirementsUpsell={paidRequirementsUpsell}
          />
        )}
      </div>
      <Dialog open={dialog === "notes"} onOpenChange={close}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{t("deliveryNoteDialog.title")}</DialogTitle>
            <DialogDescription>{t("deliveryNoteDialog.description")}</DialogDescription>
          </DialogHeader>
          {deliveryNotes?.content}
          <DialogFooter>
            <Button size="sm" onClick={close}>
              {t("internalDeliveryNoteDone")}
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
      <Dialog open={dialog === "attachments"} onOpenChange={close}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{t("internalDeliveryNoteTitle")}</DialogTitle>
            <DialogDescription>
              {t("internalDeliveryNoteDialogDescription", { count: ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT })}{" "}
              <strong className="font-medium text-trovela-navy">{t("internalDeliveryNoteDriverVisibilityHint")}</strong>
            </DialogDescription>
          </DialogHeader>
          {children}
          <DialogFooter>
            <Button size="sm" onClick={close}>
              {t("internalDeliveryNoteDone")}
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </section>
  );
}
