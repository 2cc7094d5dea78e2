/*
 * Gives each order that an external driver carries out for one fleet two upload invites, one
 * expired and one in use. It reads the orders from the store, so they have to be seeded before.
 * The invite in use also marks the order's assignment as acknowledged.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  AssignmentKind,
  ProofOfDeliveryCheckpointKind,
  ProofOfDeliveryDeliveryMethod,
  ProofOfDeliveryUploadInviteSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { addMinutes } from "./days";
import type { SeedWorld } from "./order-builder";

const { LINK, EMAIL, SMS } = ProofOfDeliveryDeliveryMethod;

/** Drivers outside the platform got a link to their order: yesterday's has run out, today's works. */
export function seedOrderLinks({ store, now }: SeedWorld): void {
  const driven = store.orders
    .list("org-rheinland")
    .filter(({ assignment }) => assignment?.kind === AssignmentKind.EXTERNAL_DRIVER);
  for (const order of driven) {
    // Stays undefined for an assignment without an assignee; the invite then has no recipient
    // details.
    const { name, phone, email } = order.assignment?.externalAssignee ?? {};
    // Links last 24 hours: one sent 26 hours ago ran out two hours ago, one sent 95 minutes ago is
    // good for another 22 hours and 25 minutes.
    const links = [
      { id: "1", sentAt: addMinutes(now, -26 * 60), deliveryMethods: [LINK, EMAIL], expired: true },
      { id: "2", sentAt: addMinutes(now, -95), deliveryMethods: [LINK, EMAIL, SMS], expired: false },
    ];
    // What remains in link, the delivery methods and the expired flag, is copied into the invite
    // as it is.
    for (const { id, sentAt, ...link } of links) {
      const invite = create(ProofOfDeliveryUploadInviteSchema, {
        ...link,
        id: `link-${order.id}-${id}`,
        inviteToken: `${order.id}-${id}`,
        orderId: order.id,
        orderExecution: true,
        checkpoint: ProofOfDeliveryCheckpointKind.DROPOFF,
        waypointIndex: order.routeWaypoints.at(-1)?.index,
        recipientName: name,
        recipientPhone: phone,
        recipientEmail: email,
        createdByUserId: order.userId,
        createdAt: timestampFromDate(sentAt),
        expiresAt: timestampFromDate(addMinutes(sentAt, 24 * 60)),
        lastAccessedAt: link.expired ? undefined : timestampFromDate(addMinutes(sentAt, 12)),
      });
      store.proofInvites.put(invite.id, invite, order.id);
      // Holds just for the second link, which was opened 12 minutes after sending. The invite's id
      // stands in for a user id, and the order is changed in place without being stored again.
      if (order.assignment && invite.lastAccessedAt) {
        Object.assign(order.assignment, { acknowledgedBy: invite.id, acknowledgedAt: invite.lastAccessedAt });
      }
    }
  }
}
