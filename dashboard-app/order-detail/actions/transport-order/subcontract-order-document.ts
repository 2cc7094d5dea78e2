/*
 * Turns a transport order document into the key, tone and time that its row shows, and tells
 * whether it can be sent again. Both functions look at nothing but the document. An unknown status
 * gives no state and no resend.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { type SubcontractOrderDocument, SubcontractOrderDocumentStatus } from "#sdk/gen/orders/v1/order_pb";

export type SubcontractOrderDocumentState = {
  key: "confirmed" | "failed" | "sent" | "sending" | "notSent";
  tone: "success" | "danger" | "muted";
  /**
   * Set for confirmed and sent alone, and missing even there if the document has no date.
   */
  time?: Timestamp | undefined;
};

/** How far the transport order has come on its way to the subcontractor. */
export function subcontractOrderDocumentStatus({
  status,
  issuedAt,
  sentAt,
  confirmedAt,
}: SubcontractOrderDocument): SubcontractOrderDocumentState | undefined {
  switch (status) {
    case SubcontractOrderDocumentStatus.CONFIRMED:
      // With issuedAt at 1 and no confirmedAt, the time is 1.
      return { key: "confirmed", tone: "success", time: confirmedAt ?? issuedAt };
    case SubcontractOrderDocumentStatus.FAILED:
      return { key: "failed", tone: "danger" };
    case SubcontractOrderDocumentStatus.SENT:
      return { key: "sent", tone: "muted", time: sentAt ?? issuedAt };
    case SubcontractOrderDocumentStatus.SENDING:
      return { key: "sending", tone: "muted" };
    case SubcontractOrderDocumentStatus.NOT_SENT:
      return { key: "notSent", tone: "muted" };
    // UNSPECIFIED ends here, and so does a number that this enum does not know.
    default:
      return undefined;
  }
}

const RESENDABLE = [SubcontractOrderDocumentStatus.SENT, SubcontractOrderDocumentStatus.FAILED];

/**
 * A blank address rules out sending again, whatever the status.
 */
export const canResendSubcontractOrder = ({ status, recipientEmail }: SubcontractOrderDocument): boolean =>
  recipientEmail.trim() !== "" && RESENDABLE.includes(status);
