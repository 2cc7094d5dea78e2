/*
 * Shows how a transport order document stands and offers its PDF and, where allowed, another
 * sending. The document is queried by order id, and the helpers beside this component turn it into
 * status, tone and the right to resend. Opening the PDF fetches a download address and stores it
 * in local state, which feeds the preview. A successful resend loads the document again.
 */
import { timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { useQuery } from "@connectrpc/connect-query";
import { FileText, Mail } from "lucide-react";
import { useState } from "react";
import { orderTransport as transport, useDashboardPlatform } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  DocumentPreview,
  DocumentStillPreparingError,
  type PreviewedDocument,
  useTransportOrderPdf,
} from "#app/transport-documents";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import { OrderSheetRow, useTimestampFormat } from "../drawer-parts";
import { canResendSubcontractOrder, subcontractOrderDocumentStatus } from "./subcontract-order-document";

/**
 * Serves the calls made outside the query hook: the resend and the look at the document after it.
 */
const orders = createClient(OrderService, transport);
const meta = { silent: true };
const tones = { success: "text-green-text", danger: "text-destructive", muted: "text-trovela-grey" };

/** The order that a fleet's subcontractor has in writing. */
export function SubcontractOrderDocumentRow({ orderId }: { orderId: string }) {
  const t = useTranslations("subcontract.order");
  const { presignedFileTransfers } = useDashboardPlatform().capabilities;
  const formatTimestamp = useTimestampFormat();
  const { data, refetch } = useQuery(OrderService.method.getSubcontractOrderDocument, { orderId }, { transport, meta });
  const resend = useChange({
    send: async (): Promise<unknown> => orders.resendSubcontractOrderDocument({ orderId }),
    // It shows when it went out last.
    ifUnanswered: {
      // Reads the document afresh and gives sentAt in milliseconds as the version, so a later
      // sending has a higher number under the same order id. Without a sentAt the list is empty.
      newIn: async () => {
        const sentAt = (await orders.getSubcontractOrderDocument({ orderId })).document?.sentAt;
        return sentAt ? [{ id: orderId, version: timestampMs(sentAt) }] : [];
      },
      // The list holds at most this order's own entry, so there is nothing to tell apart.
      isIt: () => true,
    },
    onSuccess() {
      toast.success(t("resent"));
      // Brings the status and time that the server now has into the row.
      return refetch();
    },
    onError(error) {
      // An exhausted quota means that the user asked again too early; that is a notice, not a
      // failure.
      if (ConnectError.from(error).code === Code.ResourceExhausted) toast.info(t("resendTooSoon"));
      else toast.error(t("resendFailed"));
    },
  });
  const pdf = useTransportOrderPdf();
  const [preview, setPreview] = useState<PreviewedDocument | null>(null);
  const document = data?.document;
  // Hidden while loading, when the first load failed and when the order has no such document. The
  // hooks have to stay above this return, as React needs them in each render.
  if (!document) return null;

  const state = subcontractOrderDocumentStatus(document);
  // Version 1 has the plain title; from version 2 on the number is part of it.
  const title = document.version > 1 ? t("titleVersion", { version: document.version }) : t("title");

  const open = async () => {
    try {
      // Rejects when the PDF can't be had, which skips the preview and leads to the messages
      // below.
      const { documentNumber, downloadUrl, fileName } = await pdf.mutateAsync(orderId);
      setPreview({
        title,
        subtitle: documentNumber,
        fileName: fileName.trim() || t("fileName"),
        sourceUrl: downloadUrl,
      });
    } catch (error) {
      // A PDF still being made can be asked for again later, so it is told apart from a real
      // failure.
      if (error instanceof DocumentStillPreparingError) toast.info(t("pdfPreparing"));
      else toast.error(t("pdfFailed"));
    }
  };

  // An unknown status leaves the text out but keeps the buttons. The PDF button needs a platform
  // that can transfer presigned files, while the resend button depends on the document alone.
  return (
    <OrderSheetRow label={title} labelClassName="tracking-tight">
      <div className="flex flex-wrap items-center gap-2">
        {state && (
          <p className={cn("min-w-40 flex-1", tones[state.tone])}>
            {t(`status.${state.key}`, { date: formatTimestamp(state.time) })}
          </p>
        )}
        {presignedFileTransfers && (
          <Button variant="outline" size="chat" aria-label={t("pdfLabel")} disabled={pdf.isPending} onClick={open}>
            {pdf.isPending ? <Spinner className="size-4" /> : <FileText aria-hidden="true" />}
            {t("pdf")}
          </Button>
        )}
        {canResendSubcontractOrder(document) && (
          <Button
            variant="outline"
            size="chat"
            aria-label={t("resendLabel")}
            disabled={resend.isPending}
            onClick={() => resend.mutate()}
          >
            {resend.isPending ? <Spinner className="size-4" /> : <Mail aria-hidden="true" />}
            {t("resend")}
          </Button>
        )}
      </div>
      <DocumentPreview document={preview} onClose={() => setPreview(null)} />
    </OrderSheetRow>
  );
}
