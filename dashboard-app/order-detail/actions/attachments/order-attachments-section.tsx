/*
 * Shows an order's files in one sheet row, with separate panels for delivery notes and other files
 * for editors and a single combined panel for everyone else. The list is read here only to decide
 * whether the row appears; the panels get the order's id, not the files.
 */
import { useDashboardPlatform } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { OrderSheetRow } from "../drawer-parts";
import { OrderAttachmentsPanel } from "./order-attachments-panel";
import { useOrderAttachments } from "./use-order-attachments";

type OrderAttachmentsSectionProps = {
  orderId: string;
  canEdit: boolean;
  onChanged: () => void;
  /**
   * Reaches the delivery notes panel only, so adding other files does not call it.
   */
  onNoteAdded?: (() => void) | undefined;
};

/** The row of an order's files. Who cannot add any sees it once there is one, or nobody knows. */
export function OrderAttachmentsSection({ orderId, canEdit, onChanged, onNoteAdded }: OrderAttachmentsSectionProps) {
  const t = useTranslations("orderSheet.section");
  const { presignedFileTransfers } = useDashboardPlatform().capabilities;
  const { attachments, hasFailed } = useOrderAttachments(orderId, presignedFileTransfers);
  // A list that is still loading counts as empty, so an editor's row is there from the start and a
  // reader's comes later.
  if (!presignedFileTransfers || (attachments.length === 0 && !canEdit && !hasFailed)) return null;
  return (
    <OrderSheetRow label={t("attachments")}>
      <div className="flex flex-col gap-3">
        {(canEdit ? (["deliveryNotes", "others"] as const) : (["all"] as const)).map((group) => (
          <OrderAttachmentsPanel
            key={group}
            group={group}
            orderId={orderId}
            canEdit={canEdit}
            fileTransfersSupported
            onChanged={onChanged}
            onAdded={group === "deliveryNotes" ? onNoteAdded : undefined}
          />
        ))}
      </div>
    </OrderSheetRow>
  );
}
