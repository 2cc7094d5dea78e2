/*
 * Describes the shape of the platform's answers about proof of delivery destinations and works out
 * how far a destination's setup has come. The destination and subscription schemas are nested in
 * the answer schemas, so a field changed in one of them changes what several answers must contain.
 * PodDestination is inferred from its schema and cannot drift from it. podDestinationSetup reads
 * the loosely typed config, whose values are unknown until they are tested.
 */
import { z } from "zod";

export const POD_UPLOADED_EVENT = "order.pod.uploaded.v1";

const subscriptionSchema = z.object({
  id: z.string(),
  destinationId: z.string().optional(),
  eventType: z.string(),
  enabled: z.boolean(),
  createdAt: z.string(),
  updatedAt: z.string(),
});

const destinationSchema = z.object({
  id: z.string(),
  organizationId: z.string(),
  name: z.string(),
  type: z.string(),
  status: z.enum(["active", "paused", "disabled"]),
  config: z.record(z.string(), z.unknown()),
  capabilities: z.object({
    canDelete: z.boolean(),
    canEdit: z.boolean(),
    canReplay: z.boolean(),
    canTest: z.boolean(),
    canToggleSubscription: z.boolean(),
  }),
  isSystem: z.boolean(),
  systemKey: z.string().optional(),
  lastVerifiedAt: z.string().nullable(),
  maxAttempts: z.number(),
  createdAt: z.string(),
  updatedAt: z.string(),
  subscriptions: z.array(subscriptionSchema).optional(),
});

/** A place of the fleet's own to which its proofs of delivery go. */
export type PodDestination = z.infer<typeof destinationSchema>;

/**
 * An answer whose success is anything but true fails to parse, so whoever holds a parsed one need
 * not look at the flag.
 */
const success = z.literal(true);

export const podDestinationListSchema = z.object({ success, destinations: z.array(destinationSchema) });
export const podDestinationAnswerSchema = z.object({ success, destination: destinationSchema });
export const podSubscriptionAnswerSchema = z.object({ success, subscription: subscriptionSchema });
export const podReplayAnswerSchema = z.object({ success, eventIds: z.array(z.string()), queued: z.number() });

const remote = { error: z.string().nullable(), remoteRef: z.string().nullable() };

/**
 * Here success may be false and the answer still parses, because the result can carry the error
 * text of the attempt.
 */
export const podConnectionAnswerSchema = z.object({
  success: z.boolean(),
  code: z.string().optional(),
  result: z.object({ ...remote, hostKeySha256: z.string().nullish() }),
});

export const podTestDeliveryAnswerSchema = z.object({
  success,
  result: z.object({
    ...remote,
    latencyMs: z.number(),
    permanent: z.boolean(),
    remoteUrl: z.string().nullable(),
    statusCode: z.number().nullable(),
  }),
});

/** Everything but a webhook keeps files, and can say where it has put them. */
export const isNonWebhookDestinationType = (type: string): boolean => type !== "webhook";

/** DocuWare asks its own users for their consent. */
const hasConnectionFlow = ({ type, config }: Pick<PodDestination, "type" | "config">) =>
  type === "docuware" && config.authMode === "app_registration";

/** How far a destination is set up that has to be connected first. */
export function podDestinationSetup(destination: Pick<PodDestination, "type" | "config">) {
  const { config } = destination;
  if (!hasConnectionFlow(destination)) return "ready";
  if (config.connected !== true) return "unconnected";
  // Being connected is not enough: with connected true and a fileCabinetId but no storeDialogId
  // the result is "untargeted".
  return config.fileCabinetId && config.storeDialogId ? "ready" : "untargeted";
}
