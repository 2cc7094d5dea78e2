/*
 * Shows whether the merchant's Shopify store is connected and offers the way to connect or open
 * it. The section loads the status and settles the cases of no business account, loading and
 * failure, and the store card draws only a status that has arrived. Failures are logged and raised
 * as a toast from an effect, while a panel with a retry appears if there is nothing else to show.
 */
import { useQuery } from "@tanstack/react-query";
import { useEffect } from "react";
import { dateFormats, useDashboardPlatform } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { fetchShopifyStatus } from "../data/shop-connections";
import { SHOPIFY_LISTING_URL, type ShopifyStatus, shopifyAdminUrl } from "../rules/shopify";
import { ShopFact, ShopSection } from "./shop-section";

type ShopSectionInput = { isBusinessAccount: boolean };

/** The Shopify store that offers the platform's delivery, and the way to its administration. */
export function ShopifySection({ isBusinessAccount }: ShopSectionInput) {
  const t = useTranslations("settingsPage.shopifyIntegration");
  // Asks only for business accounts. With gcTime 0 the answer is dropped as soon as the section is
  // left, so coming back loads the status anew instead of showing an old one.
  const status = useQuery({
    queryKey: ["shopify-status"],
    queryFn: ({ signal }) => fetchShopifyStatus(signal),
    enabled: isBusinessAccount,
    staleTime: 0,
    gcTime: 0,
    meta: { silent: true },
  });
  const { error } = status;
  // An effect, so that one error gives one toast and not one for each render. The translator is a
  // dependency as well: if it changes while the error stands, the toast comes again.
  useEffect(() => {
    if (!error) return;
    console.error("Failed to load Shopify settings", error);
    toast.error(t("errors.load"));
  }, [error, t]);

  // Has to stay below the hooks, which React needs to run in the same order on each render.
  if (!isBusinessAccount) {
    return (
      <ShopSection title={t("title")}>
        <AdministrationSurface>{t("businessOnly")}</AdministrationSurface>
      </ShopSection>
    );
  }
  // Covers the first load and a retry after a failure. With a status at hand, a refetch runs in
  // the background and the card stays in place.
  if (status.isFetching && !status.data) return <p role="status">{t("loading")}</p>;
  // A failed refetch does not remove the card, because data is checked and not the error. The
  // failure panel appears only when no status was ever received.
  return (
    <ShopSection title={t("title")}>
      {status.data ? (
        <Store status={status.data} />
      ) : (
        <LoadFailure panel message={t("errors.load")} onRetry={status.refetch} />
      )}
    </ShopSection>
  );
}

function Store({ status }: { status: ShopifyStatus }) {
  const t = useTranslations("settingsPage.shopifyIntegration");
  const locale = useLocale();
  const platform = useDashboardPlatform();
  const { configured, connected } = status;
  // The connection is read only when the status says connected. Everything below tests this one
  // value, so no details appear for a store that is not linked.
  const store = connected ? status.connection : null;
  const lastSync = store?.lastOrderSyncAt;

  function open(): void {
    // Without a store, or when no administration address can be made from its domain, the button
    // leads to the listing in the Shopify app store.
    const address = shopifyAdminUrl(store?.shopDomain) ?? SHOPIFY_LISTING_URL;
    // Opening goes through the platform and may be refused. The catch logs that and tells the
    // merchant, who would otherwise see a click without effect.
    platform.openExternal(new URL(address)).catch((error) => {
      console.error("Failed to open Shopify setup", error);
      toast.error(t("errors.open"));
    });
  }

  // A missing configuration outranks the connection in the badge: with configured false it reads
  // unavailable even if a store is linked. The name falls back from shop name to domain to a
  // general word, and || also passes over empty names.
  return (
    <>
      {!configured && <p className="rounded-xl bg-amber-bg px-4 py-3 text-amber-text">{t("configurationWarning")}</p>}
      <AdministrationSurface className="flex flex-col gap-4">
        <div className="flex items-start justify-between gap-4">
          <div>
            <h3 className="font-semibold text-lg">{store?.shopName || store?.shopDomain || t("store")}</h3>
            {!store && <p className="text-trovela-grey">{t("empty")}</p>}
          </div>
          <Badge variant={configured ? (store ? "success" : "outline") : "warning"}>
            {t(configured ? (store ? "status.connected" : "status.notConnected") : "status.unavailable")}
          </Badge>
        </div>
        {store && (
          <dl>
            <ShopFact label={t("connection.domain")}>{store.primaryDomain || store.shopDomain || "—"}</ShopFact>
            <ShopFact label={t("connection.checkoutDelivery")}>
              {t(store.carrierServiceActive ? "common.active" : "common.inactive")}
            </ShopFact>
            <ShopFact label={t("connection.lastOrderSync")}>
              {lastSync ? dateFormats(locale).moment(new Date(lastSync)) : t("common.never")}
            </ShopFact>
          </dl>
        )}
        <Button variant={store ? "outline" : "default"} size="chat" className="self-start" onClick={open}>
          {t(store ? "actions.open" : "actions.connect")}
        </Button>
      </AdministrationSurface>
    </>
  );
}
