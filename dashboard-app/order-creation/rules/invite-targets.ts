/*
 * Works out how a driver can be reached and turns the invite settings of a draft into the invites
 * for an order. The list that the first function returns fits the capabilities of the second,
 * which keeps only the methods that the draft also chose.
 */
import type { PodUploadInviteDraft } from "./order-draft";
import type { ProofInviteInput } from "./proof-invites";

export type InviteDeliveryMethod = "link" | "email" | "sms" | "whatsapp" | "push";

type Assignee = { name?: string; email?: string; phone?: string };

/** How whoever drives can be reached. There is always a link to pass on. */
export function inviteDeliveryCapabilities(assignment: {
  mode: "fleet" | "external";
  externalAssignee?: Assignee | null;
  driverUserId?: string;
  whatsappEnabled?: boolean;
}): InviteDeliveryMethod[] {
  // A user id of nothing but spaces counts as none, so push is offered only where a real id is
  // left after trimming.
  if (assignment.mode === "fleet") return assignment.driverUserId?.trim() ? ["link", "push"] : ["link"];
  const { email, phone } = assignment.externalAssignee ?? {};
  return [
    "link",
    ...(email?.trim() ? (["email"] as const) : []),
    ...(phone?.trim() ? (["sms"] as const) : []),
    ...(phone?.trim() && assignment.whatsappEnabled ? (["whatsapp"] as const) : []),
  ];
}

/**
 * The links that go out with a fleet's own order: one with which somebody without an account drives it, or one for the proof
 * of each stop where goods are delivered.
 */
export function internalOrderInviteTargets({
  invite,
  capabilities,
  stopCount,
  loadingWaypointIndexes,
  externalAssignee,
  locale,
}: {
  invite: PodUploadInviteDraft | undefined;
  capabilities: readonly InviteDeliveryMethod[];
  stopCount: number;
  loadingWaypointIndexes: readonly number[];
  externalAssignee?: Assignee | null;
  locale: string;
}): (ProofInviteInput & { checkpoint: "dropoff"; waypointIndex: number; requestId: string })[] {
  // Keeps the order of capabilities and drops chosen methods that are not among them. Without an
  // invite nothing matches, and the next line returns no targets.
  const deliveryMethods = capabilities.filter((method) => invite?.deliveryMethods.includes(method));
  if (!invite?.enabled || deliveryMethods.length === 0) return [];
  const target = { checkpoint: "dropoff" as const, locale, deliveryMethods };
  // One invite covers the whole drive and sits on the last stop: index 3 of four stops, and never
  // below 1.
  if (externalAssignee) {
    return [
      {
        ...target,
        orderExecution: true,
        waypointIndex: Math.max(1, stopCount - 1),
        recipientName: externalAssignee.name ?? "",
        recipientEmail: externalAssignee.email ?? "",
        recipientPhone: externalAssignee.phone ?? "",
        requestId: "internal-order-execution-invite",
      },
    ];
  }
  // Index 0 is skipped. With four stops and loading at index 2, the candidates 1, 2 and 3 shrink
  // to 1 and 3.
  return Array.from({ length: Math.max(0, stopCount - 1) }, (_, index) => index + 1)
    .filter((waypointIndex) => !loadingWaypointIndexes.includes(waypointIndex))
    .map((waypointIndex) => ({
      ...target,
      orderExecution: false,
      waypointIndex,
      recipientName: "",
      recipientEmail: "",
      recipientPhone: "",
      requestId: `internal-order-pod-invite:waypoint:${waypointIndex}`,
    }));
}
