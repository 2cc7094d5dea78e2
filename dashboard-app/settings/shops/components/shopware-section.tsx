/*
 * Lists the merchant's Shopware shops, each on a card with its state, pricing mode and revision.
 * The section fetches the connections and picks between waiting or failed, empty, and filled, and
 * each card works from its connection alone. Only a shop that is not disconnected gets the link to
 * its administration.
 */
import { useQuery } from "@tanstack/react-query";
import { useEffect } from "react";
import { NotRead } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { Badge, type BadgeProps } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import { fetchShopwareConnections } from "../data/shop-connections";
import type { ShopwareConnection } from "../rules/shopware";
import { ShopAdminLink } from "./shop-admin-link";
import { ShopFact, ShopSection } from "./shop-section";

/** The Shopware shops that offer the platform's delivery. */
export function ShopwareSection({ isBusinessAccount }: { isBusinessAccount: boolean }) {
  const t = useTranslations("settingsPage.shopware");
  // The query is off for other accounts. Nothing is kept after leaving the section, so a shop
  // linked in the meantime appears on the next visit.
  const connections = useQuery({
    queryKey: ["shopware-connections"],
    queryFn: ({ signal }) => fetchShopwareConnections(signal),
    enabled: isBusinessAccount,
    staleTime: 0,
    gcTime: 0,
    meta: { silent: true },
  });
  const { data, error } = connections;
  // Only logs. The visible message comes from NotRead, and being in an effect keeps the log from
  // repeating on each render.
  useEffect(() => {
    if (error) console.error("Failed to load Shopware connections", error);
  }, [error]);
  // Comes after the hooks so that their order stays the same, and before the section, so such an
  // account sees a single sentence without a heading.
  if (!isBusinessAccount) return <p className="text-sm">{t("businessOnly")}</p>;

  // Missing data is checked before the length, because an empty array is a real answer that means
  // no shops, while undefined means that none has arrived. NotRead gets the whole query, so it can
  // tell waiting from failure.
  return (
    <ShopSection title={t("title")} description={t("description")}>
      {!data ? (
        <NotRead of={connections} panel failed={t("loadError")} waiting={<p role="status">{t("loading")}</p>} />
      ) : data.length === 0 ? (
        <AdministrationSurface>
          <h3 className="font-semibold text-base">{t("emptyTitle")}</h3>
          <p className="text-trovela-grey">{t("emptyDescription")}</p>
        </AdministrationSurface>
      ) : (
        data.map((connection) => <Shop key={connection.id} connection={connection} />)
      )}
    </ShopSection>
  );
}

/**
 * Keyed by the connection's state type, so a state added there will not compile until it has a
 * tone. The same state also picks the translated text of the badge.
 */
const TONES = {
  "pending-link": "info",
  active: "success",
  "action-required": "warning",
  disconnected: "outline",
} as const satisfies Record<ShopwareConnection["state"], BadgeProps["variant"]>;

/**
 * The two-way choices have a default: a distribution other than "plugin" is called a cloud app,
 * and a capability other than "full-live-pricing" is shown as the merchant's price only. A new
 * value of either kind would fall under these texts without a compile error.
 */
function Shop({ connection }: { connection: ShopwareConnection }) {
  const t = useTranslations("settingsPage.shopware");
  // The host stands in for a missing label in the heading and is listed again as a fact, so the
  // shop can be recognised even if its label says little.
  const { shopLabel, shopHost, distribution, state, capability, currentRevision, adminUrl } = connection;
  return (
    <AdministrationSurface className="flex flex-col gap-4">
      <div className="flex items-start justify-between gap-4">
        <div>
          <h3 className="font-semibold text-lg">{shopLabel || shopHost}</h3>
          <p className="text-trovela-grey">{t(distribution === "plugin" ? "plugin" : "cloudApp")}</p>
        </div>
        <Badge variant={TONES[state]}>{t(`state.${state}`)}</Badge>
      </div>
      <dl>
        <ShopFact label={t("store")}>{shopHost}</ShopFact>
        <ShopFact label={t("pricing")}>
          {t(capability === "full-live-pricing" ? "fullLivePricing" : "merchantPriceOnly")}
        </ShopFact>
        <ShopFact label={t("revision")}>{currentRevision || "—"}</ShopFact>
      </dl>
      {state !== "disconnected" && (
        <div>
          <ShopAdminLink href={adminUrl} label={t("openAdmin")} />
        </div>
      )}
    </AdministrationSurface>
  );
}
