/*
 * Brings loosely filled proof invites into the complete form that an order request carries. Texts
 * and counts go through the shared request helpers, while checkpoints and delivery methods may be
 * given as names or as enum values and leave as enum values. Invites that end up without a request
 * id are dropped from the list.
 */
import {
  ProofOfDeliveryCheckpointKind as CheckpointKind,
  ProofOfDeliveryDeliveryMethod as DeliveryMethod,
} from "#sdk/gen/orders/v1/order_pb";
import { requestCount, requestText } from "./request-texts";

/** A link with which somebody without an account drives the order or hands in its proof. */
export type ProofInviteInput = {
  /** Each id makes one invite, however often the order is sent. */
  requestId?: string;
  orderExecution?: boolean;
  /**
   * Only the exact name "pickup" means the pickup; other names, or none, mean the drop-off.
   */
  checkpoint?: string | CheckpointKind;
  waypointIndex?: number;
  waypointId?: string;
  locale?: string;
  expiresInHours?: number;
  recipientName?: string;
  recipientPhone?: string;
  recipientEmail?: string;
  deliveryMethods?: readonly (string | DeliveryMethod)[];
};

const deliveryMethods = new Map<string, DeliveryMethod>([
  ["email", DeliveryMethod.EMAIL],
  ["sms", DeliveryMethod.SMS],
  ["whatsapp", DeliveryMethod.WHATSAPP],
  ["push", DeliveryMethod.PUSH],
]);

/**
 * Names not in the map become LINK, and the Set removes repeats: "sms" and "fax" give LINK and
 * SMS.
 */
function toDeliveryMethods(methods: ProofInviteInput["deliveryMethods"] = []): DeliveryMethod[] {
  const chosen = methods.map((method) =>
    typeof method === "string" ? (deliveryMethods.get(method) ?? DeliveryMethod.LINK) : method,
  );
  // There is always a link to copy.
  return [...new Set([DeliveryMethod.LINK, ...chosen])];
}

function toCheckpoint(checkpoint: ProofInviteInput["checkpoint"]): CheckpointKind {
  // The enum is numeric, so a number is taken as a kind already chosen and passed on unchanged.
  if (typeof checkpoint === "number") return checkpoint;
  return checkpoint === "pickup" ? CheckpointKind.PICKUP : CheckpointKind.DROPOFF;
}

export const toProofInvite = (invite: ProofInviteInput) => ({
  requestId: requestText(invite.requestId),
  orderExecution: invite.orderExecution ?? false,
  checkpoint: toCheckpoint(invite.checkpoint),
  waypointIndex: requestCount(invite.waypointIndex),
  waypointId: requestText(invite.waypointId),
  locale: requestText(invite.locale),
  expiresInHours: requestCount(invite.expiresInHours),
  recipientName: requestText(invite.recipientName),
  recipientPhone: requestText(invite.recipientPhone),
  recipientEmail: requestText(invite.recipientEmail),
  deliveryMethods: toDeliveryMethods(invite.deliveryMethods),
});

/**
 * The filter runs after the conversion, so it judges the id as it would be sent. The result can be
 * shorter than the input, and positions in the two lists need not match.
 */
export const toProofInvites = (invites: readonly ProofInviteInput[]) =>
  invites.map(toProofInvite).filter((invite) => invite.requestId);
