/*
 * Runs the downloads of an order's papers and keeps what the page shows of them: the open preview
 * and whether the last attempt failed. Every fetch passes through one inner function, which
 * decides between preview and saving by whether a title is given. The separate hooks keep their
 * own pending flags, so one row can be busy while the others stay usable.
 */
import { createClient } from "@connectrpc/connect";
import { useState } from "react";
import { documentTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  createOrderDocumentDownload,
  DocumentStillPreparingError,
  type OrderDocumentDownload,
  type PreviewedDocument,
  saveDownload,
  useCustomerTaxInvoice,
  useDeliveryNotePdf,
  useDocumentDownload,
  useEarningsStatementPdf,
  useOrderReceiptPdf,
  usePodEvidenceBundle,
  usePodSummaryPdf,
} from "#app/transport-documents";
import { DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { CustomerTaxDocument } from "./customer-tax-documents";

const documents = createClient(DocumentService, documentTransport);

/** The insurer's confirmation, which is kept when somebody asks for it first. */
const useInsuranceConfirmation = () =>
  useChange({
    // Asks the server to archive the confirmation, then creates a download for the returned
    // document. An answer without a document counts as still being prepared, so the viewer gets a
    // notice instead of an error.
    send: async (orderId: string) => {
      const { document } = await documents.archiveCargoInsuranceConfirmation({ orderId });
      if (!document) throw new DocumentStillPreparingError("", "Insurance certificate");
      return createOrderDocumentDownload({ documentId: document.id });
    },
    ifUnanswered: "again",
  });

/** Fetches an order's documents and shows them; a bundle of several files is saved at once. */
export function useDocumentOpener(orderId: string) {
  const tTitle = useTranslations("documentViewer.titles");
  const tOrder = useTranslations("subcontract.order");
  const [preview, setPreview] = useState<PreviewedDocument | null>(null);
  const [hasFailed, setFailed] = useState(false);
  // The keys serve three purposes: they name the export, its pending flag and its title in the
  // translations. A new entry therefore needs a title under the same key.
  const exports = {
    orderReceipt: useOrderReceiptPdf(),
    deliveryNote: useDeliveryNotePdf(),
    earningsStatement: useEarningsStatementPdf(),
    podSummary: usePodSummaryPdf(),
    cargoInsuranceConfirmation: useInsuranceConfirmation(),
  };
  const bundle = usePodEvidenceBundle();
  const taxDocument = useDocumentDownload();
  const customerInvoice = useCustomerTaxInvoice();

  // Takes a request that is already running. Clearing the failure first removes the message of an
  // earlier attempt as soon as a new one starts.
  async function open(fetching: Promise<OrderDocumentDownload>, title?: string) {
    setFailed(false);
    try {
      const { downloadUrl, fileName, artifactSizeBytes } = await fetching;
      if (title) setPreview({ title, subtitle: fileName, fileName, sourceUrl: downloadUrl });
      else await saveDownload({ url: downloadUrl, fileName, byteSize: BigInt(artifactSizeBytes) });
    } catch (error) {
      // A document still being prepared is reported by a toast and leaves hasFailed false; other
      // errors, including a failed save, set it.
      if (error instanceof DocumentStillPreparingError) toast.info(tOrder("pdfPreparing"));
      else setFailed(true);
    }
  }

  return {
    preview,
    closePreview: () => setPreview(null),
    hasFailed,
    isPending: (kind: keyof typeof exports) => exports[kind].isPending,
    openDocument: (kind: keyof typeof exports) => open(exports[kind].mutateAsync(orderId), tTitle(kind)),
    isBundlePending: bundle.isPending,
    // Passes no title, so the bundle is saved rather than previewed.
    saveBundle: () => open(bundle.mutateAsync(orderId)),
    /** For an order whose tax documents are not listed yet. */
    openCustomerInvoice: () => open(customerInvoice.mutateAsync(orderId), tTitle("invoice")),
    isCustomerInvoicePending: customerInvoice.isPending,
    fetchedTaxDocument:
      taxDocument.isPending && typeof taxDocument.variables === "object" ? taxDocument.variables : undefined,
    // Opens the first rendition and does nothing if there is none. A corrected invoice gets the
    // invoice title; just credit notes have their own.
    openTaxDocument: ({ type, renditions }: CustomerTaxDocument) => {
      const [rendition] = renditions;
      if (!rendition) return;
      const { documentId, revisionId } = rendition;
      const title = tTitle(type === "credit_note" ? "creditNote" : "invoice");
      open(taxDocument.mutateAsync({ documentId, revisionId }), title);
    },
  };
}
