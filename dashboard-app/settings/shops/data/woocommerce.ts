/*
 * Reads the WooCommerce status and stores the connection settings, with the SDK's parsers deciding
 * which answers are accepted.
 */
import { z } from "zod";
import { requestDashboardJson } from "#app/runtime";
import { parseWooCommerceConnection, parseWooCommerceStatus, wooCommerceSettingsSchema } from "#sdk/shops";

export const fetchWooCommerceStatus = (signal?: AbortSignal) =>
  requestDashboardJson({
    method: "GET",
    path: "/api/woocommerce/status",
    responseSchema: { parse: parseWooCommerceStatus },
    signal,
  });

/**
 * A success whose connection cannot be parsed counts as a failed save. The added issue makes the
 * schema reject, while NEVER only satisfies the return type.
 */
const saved = z.object({ success: z.literal(true), connection: z.unknown() }).transform(({ connection }, context) => {
  const stored = parseWooCommerceConnection(connection);
  if (stored) return stored;
  context.addIssue({ code: "custom", message: "The stored connection is not valid" });
  return z.NEVER;
});

export const saveWooCommerceConnection = (settings: z.input<typeof wooCommerceSettingsSchema>) =>
  requestDashboardJson({
    method: "PUT",
    path: "/api/woocommerce/connection",
    body: settings,
    requestSchema: wooCommerceSettingsSchema,
    responseSchema: saved,
  });
