/*
 * Translates between the order service's messages for proof upload links and the plain shapes that
 * the dashboard uses. Enums become names, timestamps become ISO strings, and absent values become
 * empty strings or defaults. Creating and listing links go through one client; checking a link
 * goes through another and identifies the caller by the token alone. Only a checked link carries
 * the order context.
 */
import { create } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { createServiceTransport, orderTransport, refusedFor, toIsoTimestamp } from "#app/runtime";
import { type PodPolicy, podPolicyFromMessage } from "#app/transport-documents/proof-policy";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type ProofOfDeliveryOrderContext as OrderContextMessage,
  OrderService,
  ProofOfDeliveryCheckpointKind,
  type ProofOfDeliveryContextWaypoint,
  ProofOfDeliveryDeliveryMethod,
  type ProofOfDeliveryFleetContact,
  type ProofOfDeliveryUploadInvite,
  WaypointKind,
} from "#sdk/gen/orders/v1/order_pb";
import { ProofOfDeliveryPolicySchema } from "#sdk/gen/vehicles/v1/vehicles_pb";

const CHECKPOINTS = {
  pickup: ProofOfDeliveryCheckpointKind.PICKUP,
  dropoff: ProofOfDeliveryCheckpointKind.DROPOFF,
} as const;

export type PodCheckpoint = keyof typeof CHECKPOINTS;

/**
 * Anything other than "pickup" counts as a drop-off, including misspelt names.
 */
export const toCheckpointKind = (checkpoint: string): ProofOfDeliveryCheckpointKind =>
  checkpoint === "pickup" ? CHECKPOINTS.pickup : CHECKPOINTS.dropoff;

/**
 * Kinds other than pickup, even ones added to the enum later, read as "dropoff".
 */
export const checkpointName = (kind: ProofOfDeliveryCheckpointKind): PodCheckpoint =>
  kind === CHECKPOINTS.pickup ? "pickup" : "dropoff";

const METHODS = {
  link: ProofOfDeliveryDeliveryMethod.LINK,
  email: ProofOfDeliveryDeliveryMethod.EMAIL,
  sms: ProofOfDeliveryDeliveryMethod.SMS,
  whatsapp: ProofOfDeliveryDeliveryMethod.WHATSAPP,
  push: ProofOfDeliveryDeliveryMethod.PUSH,
} as const;

/**
 * A Map finds only the names listed above; looking them up in the plain object would also find
 * inherited keys such as "constructor".
 */
const methodsByName = new Map<string, ProofOfDeliveryDeliveryMethod>(Object.entries(METHODS));
/**
 * An unknown name falls back to the plain link and does not fail the request.
 */
const toMethod = (name: string) => methodsByName.get(name) ?? METHODS.link;
/**
 * Methods without a name here are dropped: flatMap removes the empty list that stands in for them,
 * so LINK, an unlisted value and SMS give "link" and "sms".
 */
const methodNames = (methods: readonly ProofOfDeliveryDeliveryMethod[]): string[] =>
  methods.flatMap((method) => [...methodsByName].find(([, value]) => value === method)?.[0] ?? []);

const waypointKinds = new Map<WaypointKind, "pickup" | "stop" | "dropoff">([
  [WaypointKind.PICKUP, "pickup"],
  [WaypointKind.STOP, "stop"],
  [WaypointKind.DROPOFF, "dropoff"],
]);

const orderStatuses = new Map<OrderStatus, "pending" | "accepted" | "in_transit" | "completed" | "cancelled">([
  [OrderStatus.PENDING, "pending"],
  [OrderStatus.ACCEPTED, "accepted"],
  [OrderStatus.IN_TRANSIT, "in_transit"],
  [OrderStatus.COMPLETED, "completed"],
  [OrderStatus.CANCELLED, "cancelled"],
]);

/**
 * Kinds that the map does not list become "unknown", so callers need a branch for it.
 */
export const podWaypointKind = (kind: WaypointKind): "pickup" | "stop" | "dropoff" | "unknown" =>
  waypointKinds.get(kind) ?? "unknown";
export const podOrderStatus = (status: OrderStatus) => orderStatuses.get(status) ?? "unknown";

/**
 * The message without its protobuf bookkeeping, and with the kind as a name in place of the enum
 * number.
 */
export type PodContextWaypoint = Omit<ProofOfDeliveryContextWaypoint, "$typeName" | "$unknown" | "kind"> & {
  kind: ReturnType<typeof podWaypointKind>;
};

export type PodContextLine = {
  lineId: string;
  lineNumber: number;
  description: string;
  /**
   * A bigint, so it has to be converted before it goes through JSON.stringify.
   */
  orderedQuantityMilli: bigint;
  unitCode: string;
};

export type PodContextShipment = {
  referenceNumber: string;
  cargoDescription: string;
  packageCount: number;
  grossWeightKg: string;
  volumeM3: string;
  lineCount: number;
  packageLabelCount: number;
  lines: PodContextLine[];
};

/** What somebody who hands in proof may see of the order. */
export type ProofOfDeliveryOrderContext = {
  orderReference: string;
  status: ReturnType<typeof podOrderStatus>;
  /**
   * Empty when the order has no scheduled time.
   */
  scheduledAt: string;
  waypoints: PodContextWaypoint[];
  targetWaypoint?: PodContextWaypoint | undefined;
  shipment?: PodContextShipment | undefined;
  fleetContact?: Pick<ProofOfDeliveryFleetContact, "name" | "logoUrl" | "phone" | "email"> | undefined;
  deliveryNoteAttachments: { id: string; fileName: string; downloadUrl: string; downloadUrlExpiresAt: string }[];
  /**
   * Always set: without a policy in the message, the one derived from an empty policy message is
   * used.
   */
  proofOfDeliveryPolicy: PodPolicy;
};

/** A way to hand in the proof of one stop. */
export type ProofOfDeliveryUploadLink = {
  token: string;
  /** For the whole order: with it somebody without an account hands in the proof of the last delivery. */
  orderExecution: boolean;
  orderId: string;
  checkpoint: PodCheckpoint;
  waypointIndex: number;
  waypointId: string;
  url: string;
  /**
   * An ISO time, or an empty string when the invite has no expiry.
   */
  expiresAt: string;
  recipientName: string;
  recipientPhone: string;
  recipientEmail: string;
  deliveryMethods: string[];
  /**
   * Set when a link is verified, and left out for links that have just been created or listed.
   */
  orderContext?: ProofOfDeliveryOrderContext | undefined;
};

/**
 * Turns a missing time into an empty string, so that the fields built from it can stay plain
 * strings.
 */
const iso = (time: Parameters<typeof toIsoTimestamp>[0]) => toIsoTimestamp(time) ?? "";

const toContextWaypoint = ({ kind, ...waypoint }: ProofOfDeliveryContextWaypoint): PodContextWaypoint => ({
  ...waypoint,
  kind: podWaypointKind(kind),
});

/**
 * Copies named fields and does not spread the message, so a field added to the service does not
 * reach the dashboard until it is listed here. Shipment and fleet contact are the exception: they
 * are passed on whole, and only their types narrow them.
 */
const toOrderContext = (context: OrderContextMessage): ProofOfDeliveryOrderContext => ({
  orderReference: context.orderReference,
  status: podOrderStatus(context.status),
  scheduledAt: iso(context.scheduledAt),
  waypoints: context.waypoints.map(toContextWaypoint),
  targetWaypoint: context.targetWaypoint && toContextWaypoint(context.targetWaypoint),
  shipment: context.shipment,
  fleetContact: context.fleetContact,
  deliveryNoteAttachments: context.deliveryNoteAttachments.map(
    ({ id, fileName, downloadUrl, downloadUrlExpiresAt }) => ({
      id,
      fileName,
      downloadUrl,
      downloadUrlExpiresAt: iso(downloadUrlExpiresAt),
    }),
  ),
  proofOfDeliveryPolicy: podPolicyFromMessage(context.proofOfDeliveryPolicy ?? create(ProofOfDeliveryPolicySchema)),
});

export function toProofOfDeliveryUploadLink(
  invite: ProofOfDeliveryUploadInvite | undefined,
  context?: OrderContextMessage,
): ProofOfDeliveryUploadLink {
  // A link is useless without its token, so a missing invite and an empty token both fail here,
  // before a caller can show or send it.
  if (!invite?.inviteToken) throw new Error("Proof upload link is missing from the order service response");
  return { ...toLink(invite), orderContext: context && toOrderContext(context) };
}

/**
 * Does not check the token. Listing relies on that, because one invite without a token would
 * otherwise fail the whole list.
 */
function toLink(invite: ProofOfDeliveryUploadInvite): ProofOfDeliveryUploadLink {
  const { inviteToken: token, orderExecution, orderId, waypointIndex, waypointId, url } = invite;
  const { recipientName, recipientPhone, recipientEmail } = invite;
  return {
    ...{ token, orderExecution, orderId, waypointIndex, waypointId, url },
    ...{ recipientName, recipientPhone, recipientEmail },
    checkpoint: checkpointName(invite.checkpoint),
    expiresAt: iso(invite.expiresAt),
    deliveryMethods: methodNames(invite.deliveryMethods),
  };
}

/**
 * Checkpoint and methods are plain strings that are mapped on sending; the other invite fields go
 * to the service as they are.
 */
export type NewUploadLink = {
  orderId: string;
  checkpoint?: string;
  deliveryMethods?: readonly string[];
  requestId: string;
} & Partial<
  Pick<
    ProofOfDeliveryUploadInvite,
    "orderExecution" | "waypointIndex" | "waypointId" | "locale" | "recipientName" | "recipientPhone" | "recipientEmail"
  >
> & { expiresInHours?: number };

/**
 * For creating and listing, where the request names no token.
 */
const members = createClient(OrderService, orderTransport);
/**
 * For people who hold nothing but a link; their token travels in the request itself.
 */
const linkHolders = createClient(OrderService, createServiceTransport("order"));

/** Makes a link for a stop and sends it by the ways that are named; the link itself can always be copied. */
export async function createProofOfDeliveryUploadLink({
  checkpoint = "dropoff",
  deliveryMethods = [],
  ...link
}: NewUploadLink): Promise<ProofOfDeliveryUploadLink> {
  // The link method always comes first, and the set removes repeats after the mapping: "sms",
  // "sms" and an unknown name end as LINK and SMS.
  const { invite } = await members.createProofOfDeliveryUploadInvite({
    ...link,
    checkpoint: toCheckpointKind(checkpoint),
    deliveryMethods: [...new Set([METHODS.link, ...deliveryMethods.map(toMethod)])],
  });
  return toProofOfDeliveryUploadLink(invite);
}

/** The latest links to an order. Where they lead, only their recipients know. */
export async function listUploadLinks(orderId: string) {
  const { invites } = await members.listProofOfDeliveryUploadInvites({ orderId });
  // The id is added here because the common link shape does not have one.
  return invites.map((invite) => ({ ...toLink(invite), id: invite.id }));
}

/** What somebody with a link may do and see. */
export async function verifyProofOfDeliveryUploadLink(token: string): Promise<ProofOfDeliveryUploadLink> {
  // A refusal by the service arrives as a rejected promise, which isLinkUsed depends on.
  const { invite, orderContext } = await linkHolders.verifyProofOfDeliveryUploadInvite({ inviteToken: token });
  return toProofOfDeliveryUploadLink(invite, orderContext);
}

/** Whoever has brought it: the stop has its proof, and nothing is left to do there. */
export const isAlreadyProven = (error: unknown): boolean =>
  Boolean(refusedFor(error, "PROOF_OF_DELIVERY_ALREADY_SUBMITTED"));

/** Whether the proof that a link asks for is there. */
export const isLinkUsed = (token: string): Promise<boolean> =>
  verifyProofOfDeliveryUploadLink(token).then(
    () => false,
    (error) => {
      // Only this refusal means "used". Other errors, such as a lost connection, are passed on, so
      // that they are not mistaken for a finished stop.
      if (isAlreadyProven(error)) return true;
      throw error;
    },
  );
