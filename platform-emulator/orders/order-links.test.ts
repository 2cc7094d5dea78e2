/*
 * Creates upload invites on a running emulator and follows them to their effects: the messages in
 * the outbox, what the link opens, and the state of the stored order. Both tests start a platform
 * of their own, since they change orders and read the outbox. The token or URL from the creating
 * call is what the later steps work with, so the calls build on one another in the order shown.
 */
import { createClient } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  AssignmentKind,
  OrderService,
  ProofOfDeliveryCheckpointKind,
  ProofOfDeliveryDeliveryMethod,
  SubcontractOrderDocumentStatus,
} from "#sdk/gen/orders/v1/order_pb";
import { startPlatform } from "../platform";
import { transportFor } from "../testing/sign-in";

it("sends a driver outside the platform a link to his whole order by the ways that were chosen", async () => {
  const platform = await startPlatform();
  try {
    const orders = createClient(OrderService, await transportFor(platform, "renate.fuchs@trovela.example"));
    const order = platform.store.orders
      .list("org-rheinland")
      .find(({ assignment }) => assignment?.kind === AssignmentKind.EXTERNAL_DRIVER);
    const orderId = order?.id ?? "";
    // A phone number is given too, but the chosen ways are LINK and EMAIL, so one message is
    // expected. LINK shows in the answer itself, which carries the URL.
    const { invite } = await orders.createProofOfDeliveryUploadInvite({
      orderId,
      orderExecution: true,
      checkpoint: ProofOfDeliveryCheckpointKind.DROPOFF,
      waypointIndex: 1,
      recipientName: "Milena Horvat",
      recipientEmail: "milena@horvat.example",
      recipientPhone: "+49221555401",
      deliveryMethods: [ProofOfDeliveryDeliveryMethod.LINK, ProofOfDeliveryDeliveryMethod.EMAIL],
    });
    const sent = platform.outbox.filter(({ text }) => text === invite?.url);
    expect(sent.map(({ to }) => to)).toEqual(["milena@horvat.example"]);
    const { invites } = await orders.listProofOfDeliveryUploadInvites({ orderId });
    // The list knows the invite by its id but leaves token and URL empty. Whoever needs them must
    // keep the answer of the creating call, as the next step does.
    expect(invites[0]).toMatchObject({ id: invite?.id, inviteToken: "", url: "" });
    const opened = await orders.verifyProofOfDeliveryUploadInvite({ inviteToken: invite?.inviteToken ?? "" });
    expect(opened.orderContext?.execution).toBeDefined();
  } finally {
    await platform.stop();
  }
});

it("sends a subcontractor without an account his transport order, and takes his proof for the delivery", async () => {
  const platform = await startPlatform();
  try {
    const orders = createClient(OrderService, await transportFor(platform, "tobias.arndt@trovela.example"));
    const { orders: open } = await orders.listInternalOrders({ unassignedOnly: true, activeOnly: true, limit: 100 });
    const orderId = open.find(({ carrierEngagement }) => !carrierEngagement)?.id ?? "";
    const externalAssignee = { name: "Wolfgang Strehlau", email: "dispo@strehlau.example" };
    const assignment = { kind: AssignmentKind.EXTERNAL_DRIVER, externalAssignee };
    await orders.updateInternalOrderScheduleAssignment({ id: orderId, assignment });
    // No invite has been asked for at this point: the assignment alone sends the e-mail and marks
    // the document as sent.
    expect(platform.outbox.at(-1)).toMatchObject({ to: externalAssignee.email, kind: "email" });
    const { document } = await orders.getSubcontractOrderDocument({ orderId });
    expect(document?.status).toBe(SubcontractOrderDocumentStatus.SENT);

    const checkpoint = ProofOfDeliveryCheckpointKind.DROPOFF;
    // With the policy disabled, the submission below gets by with a recipient's name and no photo
    // or signature.
    await orders.updateOrderProofOfDeliveryPolicy({ orderId, policy: { disabled: true } });
    const { invite: link } = await orders.createProofOfDeliveryUploadInvite({
      orderId,
      orderExecution: true,
      checkpoint,
    });
    const { inviteToken = "" } = link ?? {};
    await orders.submitProofOfDeliveryCheckpointWithInvite({ inviteToken, recipientName: "Ida Rohde" });
    const done = platform.store.orders.get(orderId);
    // The empty object matches any timestamp, so this checks that the drop-off time is set, not
    // its value.
    expect(done).toMatchObject({ status: OrderStatus.COMPLETED, proofOfDelivery: { dropoffSubmittedAt: {} } });
    // One submission uses the link up. Opening the same token again is refused.
    await expect(orders.verifyProofOfDeliveryUploadInvite({ inviteToken })).rejects.toThrow("already");

    const delivered = platform.store.orders
      .list("org-rheinland")
      .find((order) => order.status === OrderStatus.COMPLETED && order.assignment?.externalAssignee);
    const request = { orderId: delivered?.id, checkpoint, recipientPhone: "+49221" };
    const deliveryMethods = [ProofOfDeliveryDeliveryMethod.WHATSAPP];
    const { invite } = await orders.createProofOfDeliveryUploadInvite({ ...request, deliveryMethods });
    // Without an e-mail address or a name, the phone number alone is enough for WhatsApp, and the
    // text is the bare URL.
    expect(platform.outbox.at(-1)).toMatchObject({ to: "+49221", text: invite?.url });
  } finally {
    await platform.stop();
  }
});
