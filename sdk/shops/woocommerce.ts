/*
 * Checks data about a merchant's WooCommerce store on its way in and out of the settings. The
 * status is read leniently: connection and billing are validated separately, so a broken one
 * becomes null without taking the other along. Settings are held to a stricter schema that refuses
 * unknown keys and passes the two policies to their own validators. The connection and billing
 * types are derived from their schemas, so a changed field changes both the check and the type.
 */
import { z } from "zod";
import { isValidExtraServicePolicy } from "./extra-services";
import { parseShippingPricePolicy } from "./shipping-price-policy";

/**
 * Accepts whatever text the engine can parse as a date, not just the ISO format.
 */
const isDate = (text: string) => !Number.isNaN(Date.parse(text));
const isStoreUrl = (text: string) => URL.canParse(text) && /^https?:$/.test(new URL(text).protocol);

/**
 * Null skips the date check, but a missing key still fails.
 */
const timestamp = z.string().refine(isDate).nullable();
const address = z.string().refine(isStoreUrl);

/**
 * Unknown keys are dropped, so additional ones do no harm. No field is optional, though: one
 * missing key or a status outside the three makes the whole connection null.
 */
const connectionSchema = z.object({
  id: z.string().refine((id) => id.trim() !== ""),
  storeUrl: address,
  status: z.enum(["draft", "connected", "disconnected"]),
  autoSyncOrders: z.boolean(),
  requirePaidOrders: z.boolean(),
  defaultVehicleTypeId: z.string().nullable(),
  callbackUrl: address.nullable(),
  callbackTokenLast4: z.string().nullable(),
  installedAt: timestamp,
  lastOrderSyncAt: timestamp,
  disconnectedAt: timestamp,
  metadata: z.record(z.string(), z.unknown()),
});

/** A store whose customers can choose the platform's delivery. */
export type WooCommerceConnection = z.output<typeof connectionSchema>;

/** The stored connection; nothing where one of its fields is not what it has to be. */
export const parseWooCommerceConnection = (value: unknown): WooCommerceConnection | null =>
  connectionSchema.safeParse(value).data ?? null;

/**
 * The last digits stay text so that "0042" keeps its zeros. The year needs its full form, as 27 is
 * below the minimum. Whether the card has expired is not checked here.
 */
const card = z.object({
  brand: z.string().refine((brand) => brand.trim() !== ""),
  last4: z.string().regex(/^\d{4}$/),
  expMonth: z.int().min(1).max(12),
  expYear: z.int().min(2000),
});
/**
 * Any text that is not blank passes as `actionUrl`; unlike the store's address it is not parsed.
 */
const common = { actionUrl: z.string().refine((url) => url.trim() !== ""), checkedAt: z.string().refine(isDate) };
const savedCard = z.literal("saved_card");

/**
 * The status picks the variant, and mode, reason and card must then fit it: "ready" with a null
 * card fails as a whole. Code that has checked for "ready" or "action_required" can therefore use
 * the card without a null check.
 */
const billingSchema = z.discriminatedUnion("status", [
  z.object({ ...common, status: z.literal("ready"), mode: savedCard, reason: z.null(), paymentMethod: card }),
  z.object({
    ...common,
    status: z.literal("missing"),
    mode: savedCard,
    reason: z.literal("payment_method_missing"),
    paymentMethod: z.null(),
  }),
  z.object({
    ...common,
    status: z.literal("action_required"),
    mode: savedCard,
    reason: z.literal("payment_method_requires_action"),
    paymentMethod: card,
  }),
  z.object({
    ...common,
    status: z.literal("unavailable"),
    mode: z.null(),
    reason: z.literal("billing_unavailable"),
    paymentMethod: z.null(),
  }),
]);

/** Whether the merchant's deliveries can be paid. */
export type WooCommerceBilling = z.output<typeof billingSchema>;

/**
 * `connected` and `connection` are read independently, so `connected` can be true while the
 * connection is null. Callers need to check both.
 */
export type WooCommerceStatus = {
  configured: boolean;
  connected: boolean;
  connection: WooCommerceConnection | null;
  billing: WooCommerceBilling | null;
  message: string | null;
};

/** What the platform says of a merchant's store. Parts that are not as they should be count as missing. */
export function parseWooCommerceStatus(value: unknown): WooCommerceStatus {
  // Anything but an object is treated as an empty one, so null or a string ends in false flags and
  // null parts rather than an exception.
  const status = (typeof value === "object" && value !== null ? value : {}) as Record<string, unknown>;
  return {
    configured: status.configured === true,
    connected: status.connected === true,
    connection: parseWooCommerceConnection(status.connection),
    billing: billingSchema.safeParse(status.billing).data ?? null,
    message: typeof status.message === "string" ? status.message : null,
  };
}

/** How a merchant sets up his store. */
export const wooCommerceSettingsSchema = z.strictObject({
  storeUrl: z.string().trim().min(1).max(2048).refine(isStoreUrl),
  defaultVehicleTypeId: z.string().min(1).max(128),
  autoSyncOrders: z.boolean(),
  requirePaidOrders: z.boolean(),
  storefrontPricingPolicy: z.unknown().refine((policy) => parseShippingPricePolicy(policy).issue === null),
  extraServicePolicy: z.unknown().refine(isValidExtraServicePolicy),
});
