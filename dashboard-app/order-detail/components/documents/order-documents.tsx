import { timestampDate } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@connectrpc/connect-query";
import { useMutation } from "@tanstack/react-query";
import type { OrderDetailViewerPolicy } from "#app/order-detail";
import {
  downloadPresignedFile,
  openSupportEmail,
  documentTransport as transport,
  useDashboardPlatform,
} from "#app/runtime";
import {
  type Document,
  DocumentFormat,
  DocumentRenderStatus,
  DocumentService,
  DocumentType,
} from "#sdk/gen/documents/v1/documents_pb";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import { useLocale, useTranslations } from "#ui/environment";
import {
  type CustomerTaxDocument,
  customerTaxDocumentButtons,
  type TaxDocumentRendition,
} from "./customer-tax-documents";
import { orderDocumentButtons } from "./order-document-buttons";
import { OrderDocumentsSection } from "./order-documents-section";

const PAGE_SIZE = 50;
const documents = createClient(DocumentService, transport);

const renditionStates = new Map<DocumentRenderStatus, TaxDocumentRendition["state"]>([
  [DocumentRenderStatus.FINAL, "ready"],
  [DocumentRenderStatus.FAILED, "blocked"],
]);

const formats = new Map<DocumentFormat, TaxDocumentRendition["format"]>([
  [DocumentFormat.PDF_A3, "zugferd_pdf"],
  [DocumentFormat.XML_CII, "xrechnung_xml"],
]);

const types = new Map<InvoiceDocumentKind, CustomerTaxDocument["type"]>([
  [InvoiceDocumentKind.CREDIT_NOTE, "credit_note"],
  [InvoiceDocumentKind.CORRECTED_INVOICE, "corrected_invoice"],
]);

function toTaxDocument({ id, kind, latestRevision: revision, display }: Document): CustomerTaxDocument {
  const { issuedAt, documentNumber, issuerLegalName, precedingDocumentId, grossTotalCents, currency } = display ?? {};
  return {
    key: id,
    taxDocumentId: id,
    precedingDocumentId,
    type: types.get(display?.invoiceDocumentType ?? InvoiceDocumentKind.UNSPECIFIED) ?? "invoice",
    supply:
      kind === DocumentType.CUSTOMER_SERVICE_FEE_INVOICE ? "customer_service_fee_invoice" : "customer_tax_invoice",
    documentNumber,
    issuedAt: issuedAt && timestampDate(issuedAt),
    issuerLegalName,
    grossTotalCents: grossTotalCents === undefined ? undefined : Number(grossTotalCents),
    currency,
    canResend: false,
    renditions: [
      {
        documentId: id,
        revisionId: revision?.id ?? "",
        format: formats.get(revision?.artifacts[0]?.format ?? DocumentFormat.PDF) ?? "pdf",
        state: renditionStates.get(revision?.state ?? DocumentRenderStatus.PENDING) ?? "preparing",
      },
    ],
  };
}

/** Hands a file to the user, who says where to keep it. */
function saveFile(file: Blob, fileName: string): void {
  const url = URL.createObjectURL(file);
  const link = Object.assign(document.createElement("a"), { href: url, download: fileName, rel: "noopener" });
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(url));
}

/** Fetches a document of the platform and saves it. */
function useDocumentDownload() {
  return useMutation({
    mutationFn: async ({ id, latestRevision }: Pick<Document, "id" | "latestRevision">) => {
      const download = await documents.createDocumentDownload({ documentId: id, revisionId: latestRevision?.id });
      saveFile(await downloadPresignedFile(download.url), download.fileName);
    },
    meta: { silent: true },
  });
}

type OrderDocumentsProps = { orderId: string; organizationId: string; policy: OrderDetailViewerPolicy };

/** What the platform has made in writing about an order, as far as it is the viewer's business. */
export function OrderDocuments({ orderId, organizationId, policy }: OrderDocumentsProps) {
  const t = useTranslations("orderSheet.documents");
  const tTitle = useTranslations("documentViewer.titles");
  const tInvoice = useTranslations("businessBilling.invoices");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const { capabilities } = useDashboardPlatform();
  const { data, isError, isFetching, refetch } = useQuery(
    DocumentService.method.listDocuments,
    { organizationId, sourceResourceId: orderId, pageSize: PAGE_SIZE },
    { transport, refetchOnMount: "always", enabled: organizationId !== "", meta: { silent: true } },
  );
  const { mutate: download, variables, isPending, isError: hasFailed } = useDocumentDownload();

  const listed = data?.documents ?? [];
  const find = (kind: DocumentType) => listed.find((document) => document.kind === kind);
  const isBusy = (document: Document | undefined) =>
    isPending && document !== undefined && variables.id === document.id;
  const fetchIt = (document: Document | undefined) => document && (() => download(document));
  const receipt = find(DocumentType.ORDER_RECEIPT);
  const deliveryNote = find(DocumentType.DELIVERY_NOTE);
  const earnings = find(DocumentType.DRIVER_EARNINGS_STATEMENT);
  const podSummary = find(DocumentType.POD_SUMMARY);
  const podBundle = find(DocumentType.POD_EVIDENCE_BUNDLE);
  const taxKinds = [DocumentType.CUSTOMER_TAX_INVOICE, DocumentType.CUSTOMER_SERVICE_FEE_INVOICE];

  const buttons = orderDocumentButtons({
    t,
    canTransferPresignedFiles: capabilities.presignedFileTransfers,
    canUseOrderReceipt: policy.canAccessCustomerDocuments && receipt !== undefined,
    onReceipt: fetchIt(receipt),
    receiptPending: isBusy(receipt),
    customerTaxButtons: customerTaxDocumentButtons({
      t,
      tInvoice,
      locale,
      canManageCustomerBilling: false,
      customerTaxDocuments: listed.filter(({ kind }) => taxKinds.includes(kind)).map(toTaxDocument),
      downloadingDocument: isPending
        ? { documentId: variables.id, revisionId: variables.latestRevision?.id ?? "" }
        : undefined,
      hasDocumentReadResult: data !== undefined,
      taxInvoiceReadinessState: "not_applicable",
      onDownload: (document) => fetchIt(listed.find(({ id }) => id === document?.taxDocumentId))?.(),
      onResend: () => {},
      onGetHelp: openSupportEmail,
      onCompleteBilling: () => {},
    }),
    canExportDeliveryNote: deliveryNote !== undefined,
    deliveryNoteLabel: tTitle("deliveryNote"),
    onDeliveryNote: fetchIt(deliveryNote),
    deliveryNotePending: isBusy(deliveryNote),
    canExportEarningsStatement: policy.canExportEarnings && earnings !== undefined,
    onEarnings: fetchIt(earnings),
    earningsPending: isBusy(earnings),
    canReadProofOfDelivery: podSummary !== undefined && podBundle !== undefined,
    hasPodEvidence: true,
    podEvidenceBundleLabel: t("podEvidenceBundle"),
    onPodSummary: fetchIt(podSummary),
    podSummaryPending: isBusy(podSummary),
    onPodBundle: fetchIt(podBundle),
    podBundlePending: isBusy(podBundle),
  });
  return (
    <OrderDocumentsSection
      title={t("menu")}
      buttons={buttons}
      loadingMessage={t("loading")}
      loadErrorMessage={isError && !data ? t("loadFailed") : undefined}
      retryLabel={tCommon("retry")}
      onRetry={() => refetch()}
      retrying={isFetching}
      errorMessage={hasFailed ? t("downloadFailed") : undefined}
    />
  );
}
