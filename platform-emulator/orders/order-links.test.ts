import { createClient } from "@connectrpc/connect";
import { expect, it } from "vitest";
import {
  AssignmentKind,
  OrderService,
  ProofOfDeliveryCheckpointKind,
  ProofOfDeliveryDeliveryMethod,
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
    expect(invites[0]?.id).toBe(invite?.id);
    const opened = await orders.verifyProofOfDeliveryUploadInvite({ inviteToken: invite?.inviteToken ?? "" });
    expect(opened.orderContext?.execution).toBeDefined();
  } finally {
    await platform.stop();
  }
});
