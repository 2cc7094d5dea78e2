import { Code, ConnectError } from "@connectrpc/connect";
import { useResendOrderReceipt, useResendOrderTaxDocument } from "#app/transport-documents";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

/** Sends receipt and invoices of an order to its customer once more. */
export function useResend(orderId: string) {
  const t = useTranslations("orderSheet.documents");
  const receipt = useResendOrderReceipt();
  const taxDocument = useResendOrderTaxDocument();

  async function report(sending: Promise<unknown>, document: string) {
    try {
      await sending;
      toast.success(t("resent", { document }));
    } catch (error) {
      if (ConnectError.from(error).code === Code.ResourceExhausted) toast.info(t("resendTooSoon"));
      else toast.error(t("resendFailed"));
    }
  }

  return {
    isReceiptPending: receipt.isPending,
    resendReceipt: () => report(receipt.mutateAsync(orderId), t("orderReceipt")),
    resendingDocumentId: taxDocument.isPending ? taxDocument.variables.documentId : undefined,
    resendTaxDocument: (documentId: string) =>
      report(taxDocument.mutateAsync({ orderId, documentId }), t("customerTaxInvoice")),
  };
}
