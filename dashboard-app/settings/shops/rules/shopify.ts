/*
 * Describes the answer about a merchant's Shopify link and builds the address of the app's page in
 * the store's administration.
 */
import { z } from "zod";

const text = z.string().nullish();

/**
 * Unlisted fields are kept, and a listed one may be missing, so a sparse answer still passes.
 */
const storeSchema = z.looseObject({
  shopDomain: z.string().optional(),
  shopName: text,
  primaryDomain: text,
  lastOrderSyncAt: text,
  carrierServiceActive: z.boolean().optional(),
});

export const shopifyStatusSchema = z.looseObject({
  configured: z.boolean().optional(),
  connected: z.boolean().optional(),
  connection: storeSchema.nullish(),
  requiredScopes: z.array(z.string()).optional(),
});

export type ShopifyStatus = z.output<typeof shopifyStatusSchema>;

/** Where merchants find the platform's app. */
export const SHOPIFY_LISTING_URL = "https://apps.shopify.com/trovela";

const SHOP_DOMAIN = /^([a-z0-9][a-z0-9-]*)\.myshopify\.com$/;

/** The app's page in a store's administration; nothing for what is no store. */
export function shopifyAdminUrl(shopDomain: string | null | undefined): string | null {
  // Spaces and capitals are removed first, so DEMO is matched as demo. A missing or foreign domain
  // matches nothing, leaves the store undefined and gives null.
  const [, store] = SHOP_DOMAIN.exec(shopDomain?.trim().toLowerCase() ?? "") ?? [];
  return store ? `https://admin.shopify.com/store/${store}/apps/trovela` : null;
}
