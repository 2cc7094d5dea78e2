import { z } from "zod";
import { dateTimeField, textField } from "./fields";

const destination = {
  name: textField(200),
  config: z.record(z.string(), z.unknown(), "Destination configuration must be an object"),
  maxAttempts: z.int().min(1).max(20).optional(),
  status: z.enum(["active", "paused", "disabled"]).optional(),
};

/** A new place to which the fleet's proofs of delivery are sent. */
export const podDestinationCreateSchema = z.strictObject({
  type: z.enum(["webhook", "storage", "snowflake", "sftp"]),
  ...destination,
});

/** DocuWare is connected in a window of its own, which only browsers have. */
export const podDestinationWebCreateSchema = podDestinationCreateSchema.extend({
  type: z.enum([...podDestinationCreateSchema.shape.type.options, "docuware"]),
});

export const podDestinationUpdateSchema = z
  .strictObject(destination)
  .partial()
  .refine((change) => Object.keys(change).length > 0, "At least one field is required");

/** Sends proofs again, chosen by their events or by a time. */
export const podReplaySchema = z.strictObject({
  eventIds: z.array(z.string().min(1)).max(500).optional(),
  from: dateTimeField.optional(),
  to: dateTimeField.optional(),
  limit: z.int().min(1).max(500).optional(),
});

export const podSubscriptionSchema = z.strictObject({
  eventType: z.literal("order.pod.uploaded.v1"),
  enabled: z.boolean().optional(),
});

export type PodReplay = z.infer<typeof podReplaySchema>;
