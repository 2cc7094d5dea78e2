/*
 * Puts together the papers section of an order: one list of buttons, the proof of delivery, and
 * the dialogs they open. The document feed says which papers exist, the policy and the viewer's
 * roles say who may have them, and the two button builders turn both into rows, to which a few
 * order-specific rows are added at the end. A click goes to the document opener, whose preview or
 * failure comes back as state and is rendered here. Retrying and saving billing details share one
 * reload, so both bring the feed up to date in the same way.
 */
import { ExternalLink, ShieldCheck } from "lucide-react";
import { lazy, Suspense, useState } from "react";
import {
  PackageLabelsDialog,
  packageLabelItems,
  packageScansCsv,
  useGuestBookingManagementLink,
  useOrderAttachments,
} from "#app/order-detail/actions";
import { formatOrderReference, type OrderDetailViewerPolicy, orderStatusKeyOfEnum } from "#app/orders";
import { hasFailedToLoad, openSupportEmail, useDashboardPlatform } from "#app/runtime";
import { DocumentPreview, saveFile } from "#app/transport-documents";
import { normalizeRoleList, PERMISSION_ROLES } from "#auth-config";
import { DocumentType } from "#sdk/gen/documents/v1/documents_pb";
import { type Order, OrderDocumentAttachmentKind, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { OrderViewer } from "../use-order-viewer";
import { customerTaxDocumentButtons } from "./customer-tax-documents";
import { orderDocumentButtons } from "./order-document-buttons";
import { OrderDocumentsSection } from "./order-documents-section";
import { customerTaxDocuments } from "./tax-documents";
import { useDocumentOpener } from "./use-document-opener";
import { useFleetInvoiceButton } from "./use-fleet-invoice-button";
import { useOrderDocumentsWithReadiness } from "./use-order-documents";
import { useOrderProof } from "./use-order-proof";
import { useResend } from "./use-resend";

/**
 * React's lazy needs a module with a default export, so the named dialog is wrapped as one. Its
 * code is loaded when the dialog is first rendered, that is, once the viewer starts completing
 * billing details.
 */
const BillingDetailsDialog = lazy(async () => ({
  default: (await import("#app/billing/details")).BillingDetailsDialog,
}));

type OrderDocumentsProps = { order: Order; viewer: OrderViewer; policy: OrderDetailViewerPolicy };

/** What the platform has made in writing about an order, as far as it is the viewer's business. */
export function OrderDocuments({ order, viewer, policy }: OrderDocumentsProps) {
  const t = useTranslations("orderSheet.documents");
  const tTitle = useTranslations("documentViewer.titles");
  const tInvoice = useTranslations("businessBilling.invoices");
  const tHandling = useTranslations("orderHandling");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const { capabilities } = useDashboardPlatform();
  const isBuyer = policy.canAccessCustomerDocuments;
  const isDelivered = orderStatusKeyOfEnum(order.status) === "completed";
  const openBooking = useGuestBookingManagementLink(order.bookingRequestId);
  const feed = useOrderDocumentsWithReadiness(order.id, {
    organizationId: viewer.organizationId,
    isBuyer,
    isDelivered,
  });
  const tScans = useTranslations("orderSheet.packageScans");
  const [isPrinting, setPrinting] = useState(false);
  const [isCompletingBilling, setCompletingBilling] = useState(false);
  const { attachments } = useOrderAttachments(order.id, capabilities.presignedFileTransfers);
  const fleetInvoice = useFleetInvoiceButton(order.id);
  const opener = useDocumentOpener(order.id);
  const proof = useOrderProof(order, policy);
  const resend = useResend(order.id);

  // Looks at the kind alone, so a document counts as there even while its latest revision is still
  // being rendered or has failed.
  const isThere = (kind: DocumentType) => feed.documents.some((document) => document.kind === kind);
  const hasReceipt = isThere(DocumentType.ORDER_RECEIPT);
  const isPersonal = policy.kind === "personal-customer";
  const managers: readonly string[] = PERMISSION_ROLES.businessManagement;
  // A personal customer manages their own billing whatever the roles say; anybody else needs at
  // least one role from the business management list.
  const managesBilling = isPersonal || normalizeRoleList(viewer.roles).some((role) => managers.includes(role));
  const { openDocument, isPending } = opener;

  const isFleet = policy.kind === "fleet-dispatcher";
  const labels = packageLabelItems(order);
  const saveScans = () => {
    const table = packageScansCsv(order.id, order.packageScans, tScans);
    // The first character of the formatted reference is cut off before it goes into the file name.
    const name = `package-scans-${formatOrderReference(order.id).slice(1)}.csv`;
    saveFile(new Blob([table], { type: "text/csv;charset=utf-8" }), name);
    toast.success(t("packageScansCsvReady"));
  };

  const taxDocuments = customerTaxDocuments(feed.documents);
  // Without an invoice nobody can say why there is none.
  const isInvoiceUnknown = isBuyer && isDelivered && taxDocuments.length === 0 && feed.billingReadinessError !== null;
  // A readiness error matters just when the buyer of a delivered order has no tax document to look
  // at. With an invoice listed, the same error raises no load message, because the reason for a
  // missing one is not needed.
  const isIncomplete = hasFailedToLoad(feed) || isInvoiceUnknown;
  const reload = () => {
    feed.refetch();
    // Readiness is asked again when its answer is unknown or was "incomplete". The second case
    // matters after the billing dialog saves: the documents alone would not change the row that
    // asks for the missing details. With "ready" and no error, the document list alone is fetched
    // again.
    if (isInvoiceUnknown || feed.taxInvoiceReadiness === "incomplete") feed.billingReadinessRefetch();
  };

  // The builder receives the buyer's right as canUseOrderReceipt, not whether a receipt exists,
  // because that flag also governs the tax buttons. Passing hasReceipt there would hide invoices
  // of an order without a receipt; the missing receipt is therefore filtered out by its key
  // afterwards.
  const buttons = orderDocumentButtons({
    t,
    canTransferPresignedFiles: capabilities.presignedFileTransfers,
    canUseOrderReceipt: isBuyer,
    onReceipt: () => openDocument("orderReceipt"),
    receiptPending: isPending("orderReceipt"),
    receiptCanResend: hasReceipt,
    onResendReceipt: resend.resendReceipt,
    resendReceiptPending: resend.isReceiptPending,
    customerTaxButtons: customerTaxDocumentButtons({
      t,
      tInvoice,
      locale,
      canManageCustomerBilling: managesBilling,
      customerTaxDocuments: taxDocuments,
      downloadingDocument: opener.fetchedTaxDocument,
      hasDocumentReadResult: feed.hasAnswered,
      taxInvoiceReadinessState: feed.taxInvoiceReadiness,
      resendingDocumentId: resend.resendingDocumentId,
      generationPending: opener.isCustomerInvoicePending,
      // A listed document is opened by its own rendition. Without one, the invoice is requested by
      // order id, and the feed is fetched again without waiting for that request to end.
      onDownload(document) {
        if (document) return opener.openTaxDocument(document);
        // It may have come meanwhile; if not, the viewer learns that it is being prepared.
        opener.openCustomerInvoice();
        feed.refetch();
      },
      // Resending goes by taxDocumentId, which can differ from the id used for downloads;
      // resendingDocumentId above is passed from the same hook to mark the row being sent.
      onResend: ({ taxDocumentId }) => resend.resendTaxDocument(taxDocumentId),
      onGetHelp: openSupportEmail,
      onCompleteBilling: () => setCompletingBilling(true),
    }),
    uploadedDeliveryNoteCount: attachments.filter(({ kind }) => kind === OrderDocumentAttachmentKind.DELIVERY_NOTE)
      .length,
    canExportDeliveryNote: isThere(DocumentType.DELIVERY_NOTE),
    deliveryNoteLabel: tTitle("deliveryNote"),
    onDeliveryNote: () => openDocument("deliveryNote"),
    deliveryNotePending: isPending("deliveryNote"),
    canExportEarningsStatement: policy.canExportEarnings && isThere(DocumentType.DRIVER_EARNINGS_STATEMENT),
    // Two conditions apply to earnings: the policy must allow the export and the statement must be
    // in the feed.
    onEarnings: () => openDocument("earningsStatement"),
    earningsPending: isPending("earningsStatement"),
    canReadProofOfDelivery: isThere(DocumentType.POD_SUMMARY),
    hasPodEvidence: true,
    podEvidenceBundleLabel: t("podEvidenceBundle"),
    onPodSummary: () => openDocument("podSummary"),
    podSummaryPending: isPending("podSummary"),
    onPodBundle: opener.saveBundle,
    podBundlePending: opener.isBundlePending,
    hasPackageLabels: labels.length > 0,
    onOpenPackageLabels: () => setPrinting(true),
    hasPackageScanExport: isFleet && order.packageScans.length > 0,
    onPackageScans: saveScans,
    // What has not been made yet cannot be had.
  }).filter(({ key }) => key !== "orderReceipt" || hasReceipt);

  // This row does not depend on the feed. The order merely has to carry cargo insurance, since the
  // opener asks for the confirmation to be archived on the click itself.
  if (capabilities.presignedFileTransfers && order.cargoInsurance && isBuyer) {
    buttons.push({
      key: "cargo-insurance-confirmation",
      label: t("cargoInsuranceConfirmation"),
      icon: ShieldCheck,
      onClick: () => openDocument("cargoInsuranceConfirmation"),
      pending: isPending("cargoInsuranceConfirmation"),
    });
  }

  // The link hook may yield nothing, so its result is tested before the policy and the delivery.
  // The arrow function keeps the click event from being passed on to openBooking.
  if (openBooking && policy.canOpenGuestBookingPage && isDelivered) {
    const label = tHandling("receiptsOnBookingPage");
    buttons.push({ key: "guest-booking-receipts", label, icon: ExternalLink, onClick: () => openBooking() });
  }

  // The hook returns null for members who may not write invoices. Orders from the marketplace are
  // left out even when the fleet has delivered them.
  if (fleetInvoice && isFleet && isDelivered && order.origin !== OrderOrigin.MARKETPLACE) buttons.push(fleetInvoice);

  return (
    <>
      <OrderDocumentsSection
        title={t("menu")}
        buttons={buttons}
        proofContent={proof}
        loadingMessage={t("loading")}
        loadErrorMessage={isIncomplete ? t("loadFailed") : undefined}
        retryLabel={tCommon("retry")}
        onRetry={reload}
        retrying={feed.isFetching}
        errorMessage={opener.hasFailed ? t("downloadFailed") : undefined}
      />
      <DocumentPreview document={opener.preview} onClose={opener.closePreview} />
      <PackageLabelsDialog items={labels} open={isPrinting} onOpenChange={setPrinting} />
      {isCompletingBilling && (
        <Suspense>
          <BillingDetailsDialog open onOpenChange={setCompletingBilling} orderId={order.id} onSaved={reload} />
        </Suspense>
      )}
    </>
  );
}
