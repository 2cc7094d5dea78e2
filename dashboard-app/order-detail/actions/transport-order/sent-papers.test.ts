/*
 * Checks what the drawer shows for transport order documents and for proof-of-delivery links. The
 * first table runs a document in various states through the status and resend functions. The
 * second feeds link invites to orderLinkCard and compares just the listed fields.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import {
  ProofOfDeliveryDeliveryMethod as Method,
  ProofOfDeliveryUploadInviteSchema,
  SubcontractOrderDocumentStatus as Status,
  SubcontractOrderDocumentSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { orderLinkCard } from "../order-links/order-link-card";
import { canResendSubcontractOrder, subcontractOrderDocumentStatus } from "./subcontract-order-document";

// The document below has issuedAt but neither sentAt nor confirmedAt, so a time of 1 proves the
// fallback to the issue date.
it.each([
  { status: Status.CONFIRMED, key: "confirmed", time: 1, resend: false },
  { status: Status.SENT, key: "sent", time: 1, resend: true },
  { status: Status.FAILED, key: "failed", resend: true },
  { status: Status.NOT_SENT, key: "notSent", resend: false },
  { status: Status.UNSPECIFIED, resend: false },
])("a transport order in state $status reads $key", ({ status, key, time, resend }) => {
  const document = create(SubcontractOrderDocumentSchema, {
    status,
    issuedAt: timestampFromMs(1),
    recipientEmail: "a@b.example",
  });
  expect(subcontractOrderDocumentStatus(document)?.key).toBe(key);
  // A row without a time makes the right side undefined, which demands that the state has no time
  // either.
  expect(subcontractOrderDocumentStatus(document)?.time).toEqual(time && timestampFromMs(time));
  expect(canResendSubcontractOrder(document)).toBe(resend);
});

// An invite both revoked and expired must read as revoked, and one with LINK and EMAIL must list
// email alone.
it.each([
  [
    { revoked: true, expired: true, deliveryMethods: [Method.LINK] },
    { status: "revoked", channels: ["link"] },
  ],
  [{ deliveryMethods: [Method.LINK, Method.EMAIL] }, { status: "active", channels: ["email"], recipient: "" }],
])("a link %j shows %j", (invite, card) => {
  expect(orderLinkCard(create(ProofOfDeliveryUploadInviteSchema, invite))).toMatchObject(card);
});
