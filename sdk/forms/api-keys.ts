/*
 * Describes what is sent and answered when API keys are listed, created and revoked, and derives
 * the static types from the same schemas. The request is strict and refuses unknown fields,
 * whereas the answers drop fields they don't know. Of the answers, only the one to a creation has
 * a field for the secret itself.
 */
import { z } from "zod";
import { hasDuplicates, textField } from "./fields";

/** What a key lets the fleet's own systems do on a customer's behalf. */
export const API_KEY_DELIVERY_SCOPES = [
  "quotes:create",
  "deliveries:read",
  "deliveries:write",
  "webhooks:manage",
] as const;
export const API_KEY_SCOPES = [...API_KEY_DELIVERY_SCOPES, "fleet_orders:create", "fleet_orders:read"] as const;
export const API_KEY_EXPIRY_DAYS = [30, 90, 365] as const;

const scope = z.enum(API_KEY_SCOPES);
const mode = z.enum(["live", "test"]);

/**
 * Shared by the listed key and the newly created one, so a field added here becomes required in
 * both answers.
 */
const keyFields = {
  id: z.string(),
  label: z.string(),
  mode,
  enabled: z.boolean(),
  createdAt: z.string(),
  /** Null for a key that does not expire. */
  expiresAt: z.string().nullable(),
  lastRequestAt: z.string().nullable(),
  permissions: z.record(z.string(), z.array(z.string())),
  /** How the secret begins, to know it again. */
  start: z.string().nullable(),
};
const apiKeyRecord = z.object(keyFields);

export const API_KEY_LIST_RESPONSE = z.object({
  apiAccessEnabled: z.boolean(),
  availableScopes: z.array(scope),
  keys: z.array(apiKeyRecord),
  organizationType: z.enum(["business", "fleet"]),
  success: z.literal(true),
});

/**
 * Six scopes are as many as exist, four for deliveries and two for fleet orders, so a new scope
 * needs a higher limit here. The expiry must always be given: 30, 90 or 365 days, or null for a
 * key that does not expire.
 */
export const API_KEY_CREATE_REQUEST = z.strictObject({
  label: textField(64),
  mode,
  scopes: z
    .array(scope)
    .min(1)
    .max(6)
    .refine((scopes) => !hasDuplicates(scopes), "API key scopes must be unique"),
  expiresInDays: z.literal(API_KEY_EXPIRY_DAYS).nullable(),
});

/** The only answer that holds the secret. */
export const API_KEY_CREATE_RESPONSE = z.object({
  key: z.object({ ...keyFields, key: z.string() }),
  success: z.literal(true),
});

export const API_KEY_REVOKE_RESPONSE = z.object({ success: z.literal(true) });

export type ApiKeyScope = z.infer<typeof scope>;
export type ApiKeyMode = z.infer<typeof mode>;
export type ApiKeyRecord = z.infer<typeof apiKeyRecord>;
export type ApiKeyList = z.infer<typeof API_KEY_LIST_RESPONSE>;
export type ApiKeyCreateRequest = z.infer<typeof API_KEY_CREATE_REQUEST>;
export type CreatedApiKey = z.infer<typeof API_KEY_CREATE_RESPONSE>["key"];
