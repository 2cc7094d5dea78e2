/*
 * Reads the state of the Shopify link and the list of Shopware connections, each checked against
 * its schema.
 */
import { requestDashboardJson } from "#app/runtime";
import { shopifyStatusSchema } from "../rules/shopify";
import { shopwareConnectionsSchema } from "../rules/shopware";

export const fetchShopifyStatus = (signal?: AbortSignal) =>
  requestDashboardJson({ method: "GET", path: "/api/shopify/status", responseSchema: shopifyStatusSchema, signal });

export async function fetchShopwareConnections(signal?: AbortSignal) {
  const path = "/api/shopware/business/connections";
  const answer = await requestDashboardJson({ method: "GET", path, responseSchema: shopwareConnectionsSchema, signal });
  // The schema has already required success, so callers get the bare list, which may be empty.
  return answer.connections;
}
