/*
 * Builds the list of papers for an order from switches, handlers and labels. Each block checks its
 * own conditions and appends its entries, so the order of the blocks is the order on screen. The
 * receipt comes first with the tax documents behind it, and the package labels and scans come
 * last. Nothing is fetched here: a click runs the handler that the caller gave, and the caller's
 * pending flags come back as busy labels.
 */
import { Archive, Barcode, FileCheck, FileText, type LucideIcon, Mail, Receipt, ScanLine, Wallet } from "lucide-react";
import type { useTranslations } from "#ui/environment";
import type { OrderDocumentButton } from "./order-documents-section";

type Switches =
  | "canTransferPresignedFiles"
  | "canUseOrderReceipt"
  | "canExportDeliveryNote"
  | "canExportEarningsStatement"
  | "canReadProofOfDelivery"
  | "hasPodEvidence"
  | "hasPackageLabels"
  | "hasPackageScanExport"
  | "receiptCanResend"
  | "receiptPending"
  | "resendReceiptPending"
  | "deliveryNotePending"
  | "earningsPending"
  | "podSummaryPending"
  | "podBundlePending";

type Handlers =
  | "onReceipt"
  | "onResendReceipt"
  | "onDeliveryNote"
  | "onEarnings"
  | "onPodSummary"
  | "onPodBundle"
  | "onOpenPackageLabels"
  | "onPackageScans";

/**
 * A missing switch counts as off. A missing handler does not hide the entry, which then only tells
 * how it stands.
 */
export type OrderDocumentsInput = Partial<Record<Switches, boolean>> &
  Partial<Record<Handlers, () => void>> & {
    /**
     * Finished entries that follow the receipt; they are left out whenever the receipt is.
     */
    customerTaxButtons?: readonly OrderDocumentButton[];
    deliveryNoteLabel: string;
    podEvidenceBundleLabel: string;
    /** Delivery notes that somebody has attached. */
    uploadedDeliveryNoteCount?: number;
    t: ReturnType<typeof useTranslations<"orderSheet.documents">>;
  };

/** Everything that can be had in writing about an order, in the order in which it is listed. */
export function orderDocumentButtons(input: OrderDocumentsInput): OrderDocumentButton[] {
  const { t } = input;
  // The pair holds the idle and the busy label; without a busy one the idle label stays while
  // pending. A pending flag of undefined becomes false through the default. The remaining fields
  // are spread last, so they would replace the ones before them.
  const entry = (
    key: string,
    icon: LucideIcon,
    [idle, busy]: readonly [idle: string, busy?: string],
    { pending = false, ...more }: Partial<OrderDocumentButton>,
  ): OrderDocumentButton => ({ key, icon, label: pending && busy ? busy : idle, pending, ...more });
  const buttons: OrderDocumentButton[] = [];

  if (input.canTransferPresignedFiles && input.canUseOrderReceipt) {
    // Concerns the side action alone. The receipt has its own flag, so one can be busy while the
    // other is idle.
    const isResending = input.resendReceiptPending ?? false;
    // The resend action needs the handler as well as the permission, because a side action can't
    // do without a click.
    buttons.push(
      entry("orderReceipt", Receipt, [t("orderReceipt"), t("preparingOrderReceipt")], {
        description: t("orderReceiptDescription"),
        onClick: input.onReceipt,
        pending: input.receiptPending,
        secondaryActions:
          input.receiptCanResend && input.onResendReceipt
            ? [
                {
                  key: "resend",
                  label: t(isResending ? "resendingOrderReceipt" : "resendOrderReceipt"),
                  icon: Mail,
                  pending: isResending,
                  onClick: input.onResendReceipt,
                },
              ]
            : [],
      }),
      ...(input.customerTaxButtons ?? []),
    );
  }
  // The description appears from one attached delivery note on and sets the generated one apart; a
  // count of 0 gives none.
  if (input.canTransferPresignedFiles && input.canExportDeliveryNote) {
    buttons.push(
      entry("deliveryNote", FileText, [input.deliveryNoteLabel, t("preparingDeliveryNote")], {
        description: input.uploadedDeliveryNoteCount ? t("generatedDeliveryNoteDescription") : undefined,
        onClick: input.onDeliveryNote,
        pending: input.deliveryNotePending,
      }),
    );
  }
  if (input.canTransferPresignedFiles && input.canExportEarningsStatement) {
    buttons.push(
      entry("earnings", Wallet, [t("earningsStatement"), t("preparingEarningsStatement")], {
        onClick: input.onEarnings,
        pending: input.earningsPending,
      }),
    );
  }
  // A file that is still being made stays in sight, even when the right to ask for it has gone.
  if (input.canTransferPresignedFiles && (input.canReadProofOfDelivery || input.podSummaryPending)) {
    // Without evidence the entry stays in the list but can't be clicked.
    buttons.push(
      entry("podSummary", FileCheck, [t("podSummary"), t("preparingPodSummary")], {
        onClick: input.onPodSummary,
        pending: input.podSummaryPending,
        disabled: !input.hasPodEvidence,
      }),
    );
  }
  // Follows the summary's rule with a flag of its own, so work on one file does not block the
  // other.
  if (input.canTransferPresignedFiles && (input.canReadProofOfDelivery || input.podBundlePending)) {
    buttons.push(
      entry("podBundle", Archive, [input.podEvidenceBundleLabel, t("preparingPodEvidenceBundle")], {
        onClick: input.onPodBundle,
        pending: input.podBundlePending,
        disabled: !input.hasPodEvidence,
      }),
    );
  }
  // Labels and scans do not depend on the transfer of presigned files, so they can be listed where
  // the entries above are not.
  if (input.hasPackageLabels) {
    buttons.push(entry("packageLabels", Barcode, [t("packageLabels")], { onClick: input.onOpenPackageLabels }));
  }
  if (input.hasPackageScanExport) {
    buttons.push(entry("packageScansCsv", ScanLine, [t("packageScansCsv")], { onClick: input.onPackageScans }));
  }
  // May be empty; the section then disappears unless it has something else to show.
  return buttons;
}
