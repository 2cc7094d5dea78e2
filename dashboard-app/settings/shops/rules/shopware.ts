/*
 * Checks the list of Shopware connections and derives the connection type from that check.
 */
import { z } from "zod";

const id = z.string().min(1);
/**
 * Only http and https pass, so shop and administration addresses cannot bring another scheme into
 * a link.
 */
const webAddress = z.url({ protocol: /^https?$/ });

const connectionSchema = z.object({
  id,
  shopId: id,
  shopUrl: webAddress,
  shopHost: id,
  shopLabel: z.string().nullable(),
  distribution: z.enum(["plugin", "cloud-app"]),
  state: z.enum(["pending-link", "active", "action-required", "disconnected"]),
  capability: z.enum(["full-live-pricing", "merchant-price-only"]),
  currentRevision: z.int().min(0),
  installedAt: z.string().nullable(),
  disconnectedAt: z.string().nullable(),
  adminUrl: webAddress,
});

/** A shop that offers the platform's delivery. */
export type ShopwareConnection = z.output<typeof connectionSchema>;

/**
 * One malformed connection rejects the whole list, while an empty list is valid.
 */
export const shopwareConnectionsSchema = z.object({ success: z.literal(true), connections: z.array(connectionSchema) });
