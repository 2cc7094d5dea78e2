/*
 * Reports the state of an organization's Shopify, Shopware and WooCommerce shops and saves its
 * WooCommerce settings. Every handler calls merchantOf, so a caller whose organization is not a
 * business is refused. The Shopify and Shopware answers are fixed samples built anew for each
 * request. WooCommerce connections live in store.values, and both of their handlers read them
 * through wooCommerceOf, so a saved connection shows up in the next status answer.
 */
import { randomUUID } from "node:crypto";
import type { JsonValue } from "@bufbuild/protobuf";
import {
  parseWooCommerceConnection,
  ShopDeliveryStatus,
  ShopQuoteFailureReason,
  wooCommerceSettingsSchema,
} from "#sdk/shops";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { forbidden, memberOf, memberWith, type RestRequest, type RestRoute, route, routeWithBody } from "./rest-route";

const HOUR_MS = 3_600_000;

/** Bergmann Küchen is the only business with shops. */
export const hasShops = (organizationId: string): boolean => organizationId === "org-bergmann";

/** The online shops of businesses. Bergmann Küchen sells through all three systems. */
export function shopConnectionRoutes({ store, clock, origin }: Backend): RestRoute[] {
  // Fractions work too: 0.2 hours are 720,000 ms, which gives a time 12 minutes before now. The
  // handlers call this on each request, so the sample times move along with the backend's clock.
  const hoursAgo = (hours: number) => new Date(clock.now().getTime() - hours * HOUR_MS).toISOString();

  function merchantOf(request: Pick<RestRequest, "caller">): Caller {
    const caller = memberOf(request);
    if (caller.organizationType !== "business") throw forbidden("shops belong to businesses");
    return caller;
  }

  // Returns the key together with the connection, so that a save goes back to the place that was
  // read. workshopStore is a const declared further down; that works because this runs only inside
  // the handlers, after the declarations have been evaluated.
  function wooCommerceOf(organizationId: string) {
    const key = `woocommerce/${organizationId}`;
    // The sample store counts only until something is saved under the key. Reading does not write
    // it to the store, so it is built again on each read until the first save.
    const isSeeded = hasShops(organizationId) && !store.values.has(key);
    return { key, held: parseWooCommerceConnection(isSeeded ? workshopStore() : store.values.get(key)) };
  }

  /** The store that has sent orders already. */
  const workshopStore = () => ({
    id: "woocommerce-bergmann",
    storeUrl: "https://werkstatt.bergmann-kuechen.example",
    status: "connected",
    autoSyncOrders: true,
    requirePaidOrders: true,
    defaultVehicleTypeId: "long-van",
    callbackUrl: `${origin}/shops/woocommerce/woocommerce-bergmann`,
    callbackTokenLast4: "7c2e",
    installedAt: hoursAgo(1400),
    lastOrderSyncAt: hoursAgo(1),
    disconnectedAt: null,
    metadata: {
      storefrontPricingPolicy: {
        version: 1,
        base: { kind: "fixed", price: { amountCents: 4900, currency: "EUR" } },
        freeAboveSubtotal: { amountCents: 250_000, currency: "EUR" },
        maxCarrierCost: { amountCents: 15_000, currency: "EUR" },
      },
      lastDeliveryStatus: ShopDeliveryStatus.IN_TRANSIT,
      lastQuoteFailureReason: ShopQuoteFailureReason.CARRIER_COST_ABOVE_CAP,
    },
  });

  function billingOf(organizationId: string) {
    // Only the default card counts: an organization with cards but no default among them gets the
    // same "missing" answer as one without cards.
    const card = store.paymentInstruments.list(organizationId).find(({ isDefault }) => isDefault);
    const common = { actionUrl: "/business/billing", checkedAt: clock.now().toISOString(), mode: "saved_card" };
    if (!card) return { ...common, status: "missing", reason: "payment_method_missing", paymentMethod: null };
    // Four fields are picked by name, so nothing else in the stored record reaches the answer.
    const { brand, last4, expMonth, expYear } = card;
    return { ...common, status: "ready", reason: null, paymentMethod: { brand, last4, expMonth, expYear } };
  }

  return [
    route("GET", "/api/shopify/status", (request) => {
      // The caller is checked before the answer is chosen, so somebody outside a business gets a
      // refusal and not "connected: false".
      if (!hasShops(merchantOf(request).organizationId))
        return { configured: true, connected: false, connection: null };
      const connection = {
        shopDomain: "bergmann-kuechen.myshopify.com",
        shopName: "Bergmann Küchen",
        primaryDomain: "shop.bergmann-kuechen.example",
        shopEmail: "shop@bergmann-kuechen.example",
        installedAt: hoursAgo(2000),
        lastOrderSyncAt: hoursAgo(0.2),
        carrierServiceActive: true,
        scopes: ["read_orders", "write_shipping"],
      };
      return { configured: true, connected: true, connection, requiredScopes: connection.scopes };
    }),

    route("GET", "/api/shopware/business/connections", (request) => {
      // The last argument is spread last and replaces defaults: the outlet gets revision 0 instead
      // of 7, while the B2B shop changes nothing but its label.
      const shop = (id: string, host: string, others: object) => ({
        id,
        shopId: `${id}-shop`,
        shopUrl: `https://${host}`,
        shopHost: host,
        shopLabel: null,
        distribution: "plugin",
        state: "active",
        capability: "full-live-pricing",
        currentRevision: 7,
        installedAt: hoursAgo(900),
        disconnectedAt: null,
        adminUrl: `https://${host}/admin`,
        ...others,
      });
      const connections = [
        shop("shopware-b2b", "handel.bergmann-kuechen.example", { shopLabel: "Bergmann Handel" }),
        shop("shopware-outlet", "outlet.bergmann-kuechen.example", {
          distribution: "cloud-app",
          state: "pending-link",
          capability: "merchant-price-only",
          currentRevision: 0,
        }),
      ];
      // The caller is checked only here, after the list is built, but merchantOf still throws
      // before anything is returned.
      return { success: true, connections: hasShops(merchantOf(request).organizationId) ? connections : [] };
    }),

    route("GET", "/api/woocommerce/status", (request) => {
      const { organizationId } = merchantOf(request);
      const { held } = wooCommerceOf(organizationId);
      return {
        configured: true,
        connected: held?.status === "connected",
        connection: held,
        billing: billingOf(organizationId),
      };
    }),

    routeWithBody("PUT", "/api/woocommerce/connection", wooCommerceSettingsSchema, (request) => {
      // Called only for its refusal; the organization comes from memberWith, which also asks for
      // the permission.
      merchantOf(request);
      const { organizationId } = memberWith(request, "businessManagement");
      const { key, held } = wooCommerceOf(organizationId);
      // The two policies are kept under metadata, while the rest of the body goes to the top level
      // of the connection.
      const { storefrontPricingPolicy, extraServicePolicy, ...settings } = request.body;
      // Taking over the held id keeps the callback URL the same from one save to the next. Only a
      // first save draws a new id.
      const id = held?.id ?? randomUUID();
      // Later spreads win: first the defaults of a new connection, then what is held, then the new
      // settings. A first save therefore starts as a draft, while a later one keeps the held
      // status unless the settings bring their own. Metadata is merged separately, so other held
      // entries, such as the last delivery status, outlast a change of policy.
      const connection = {
        id,
        status: "draft",
        callbackUrl: `${origin}/shops/woocommerce/${id}`,
        callbackTokenLast4: id.slice(-4),
        installedAt: null,
        lastOrderSyncAt: null,
        disconnectedAt: null,
        ...held,
        ...settings,
        metadata: { ...held?.metadata, storefrontPricingPolicy, extraServicePolicy },
      };
      store.values.set(key, connection as JsonValue);
      return { success: true, connection };
    }),
  ];
}
