import { stopActivityOf } from "#app/orders";
import { type Order, type ProofOfDeliveryUploadInvite, StopActivity, WaypointKind } from "#sdk/gen/orders/v1/order_pb";

export type ProofInviteWaypoint = {
  waypointId: string;
  /** Position in the route. */
  index: number;
  /** The drop-off, where the goods arrive. */
  final: boolean;
  address: string;
};

/** The stops for which somebody can be asked for a proof: those where goods are handed over. */
export function proofInviteWaypointChoices(order: Order): ProofInviteWaypoint[] {
  return order.routeWaypoints.flatMap((waypoint) => {
    const { kind, waypointId, index } = waypoint;
    if (kind === WaypointKind.PICKUP || stopActivityOf(order, waypoint) === StopActivity.LOAD) return [];
    const final = kind === WaypointKind.DROPOFF;
    return [{ waypointId, index, final, address: final ? "" : (order.stops[index - 1]?.address.trim() ?? "") }];
  });
}

export type ProofInviteMethod = "link" | "email" | "sms" | "push";

export type ProofInvitePrefill = {
  invite: ProofOfDeliveryUploadInvite | undefined;
  waypointId: string;
  recipientName: string;
  recipientEmail: string;
  recipientPhone: string;
  deliveryMethods: ProofInviteMethod[];
};

/** Whom to ask for the proof of an order, and how, as far as the order knows. */
export function defaultProofInvite(order: Order): ProofInvitePrefill {
  const { externalAssignee, driverUserId = "" } = order.assignment ?? {};
  const { name = "", email = "", phone = "" } = externalAssignee ?? {};
  const choices = proofInviteWaypointChoices(order);
  return {
    invite: undefined,
    waypointId: (choices.find(({ final }) => final) ?? choices[0])?.waypointId ?? "",
    recipientName: name,
    recipientEmail: email,
    recipientPhone: phone,
    deliveryMethods: [
      "link",
      ...(email.trim() ? (["email"] as const) : []),
      ...(phone.trim() ? (["sms"] as const) : []),
      ...(driverUserId.trim() ? (["push"] as const) : []),
    ],
  };
}
