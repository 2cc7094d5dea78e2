/*
 * Wires two resend mutations to translated toasts and returns their pending state with callbacks
 * already bound to one order.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useResendOrderReceipt, useResendOrderTaxDocument } from "#app/transport-documents";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

/** Sends receipt and invoices of an order to its customer once more. */
export function useResend(orderId: string) {
  const t = useTranslations("orderSheet.documents");
  const report = (document: string) => ({
    onSuccess: () => toast.success(t("resent", { document })),
    onError(error: Error) {
      // `ConnectError.from` wraps whatever was thrown, so a code can be read from other errors
      // too. Only `ResourceExhausted` gets the milder info toast.
      if (ConnectError.from(error).code === Code.ResourceExhausted) toast.info(t("resendTooSoon"));
      else toast.error(t("resendFailed"));
    },
  });

  const receipt = useResendOrderReceipt(report(t("orderReceipt")));
  // One mutation serves all tax documents of the order, so the variables of the running call tell
  // which document is busy.
  const taxDocument = useResendOrderTaxDocument(report(t("customerTaxInvoice")));

  return {
    isReceiptPending: receipt.isPending,
    resendReceipt: () => receipt.mutate(orderId),
    resendingDocumentId: taxDocument.isPending ? taxDocument.variables.documentId : undefined,
    resendTaxDocument: (documentId: string) => taxDocument.mutate({ orderId, documentId }),
  };
}
