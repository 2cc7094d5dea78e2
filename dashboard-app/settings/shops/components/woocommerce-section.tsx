/*
 * Shows the state of the merchant's WooCommerce store, how its deliveries are paid, and the
 * settings for it. One status query feeds all three parts, so they describe the same answer. Once
 * data has arrived it stays on screen through later failures, with a failure panel added between
 * billing and settings. The settings are told separately whether that data is current.
 */
import { cardBrandName } from "#app/plans-payments/cards";
import { DashboardLink, dateFormats, hasFailedToLoad } from "#app/runtime";
import {
  readShopActivity,
  type WooCommerceBilling,
  type WooCommerceConnection,
  type WooCommerceStatus,
} from "#sdk/shops";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, buttonVariants, Skeleton } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { useWooCommerceStatus } from "../data/use-woocommerce";
import { ShopFact, ShopSection } from "./shop-section";
import { WooCommerceSettings } from "./woocommerce-settings";

/** The WooCommerce store that offers the platform's delivery, and what its customers pay for it. */
export function WooCommerceSection({ isBusinessAccount }: { isBusinessAccount: boolean }) {
  const t = useTranslations("settingsPage.woocommerce");
  const status = useWooCommerceStatus(isBusinessAccount);
  const { data } = status;
  // Data is tested before failure, so a failed refetch adds a panel and does not replace the page.
  // isLoaded is false during any fetch and after an error, even though the old connection is still
  // passed on.
  return (
    <ShopSection title={t("title")} description={t("description")}>
      {!isBusinessAccount ? (
        <AdministrationSurface>{t("businessOnly")}</AdministrationSurface>
      ) : data ? (
        <>
          <Connection status={data} />
          <Billing billing={data.billing} />
          {status.isError && <LoadFailure panel message={t("errors.load")} onRetry={status.refetch} />}
          <WooCommerceSettings connection={data.connection} isLoaded={!status.isFetching && !status.isError} />
        </>
      ) : hasFailedToLoad(status) ? (
        <LoadFailure message={t("errors.load")} onRetry={status.refetch} />
      ) : (
        <Skeleton className="h-96 w-full rounded-2xl" />
      )}
    </ShopSection>
  );
}

/**
 * The warning about configuration stands apart from the card, since it can apply with or without a
 * store. The heading shows only the host, and new URL throws on a relative address, so storeUrl
 * must be absolute.
 */
function Connection({ status: { configured, connection, message } }: { status: WooCommerceStatus }) {
  const t = useTranslations("settingsPage.woocommerce");
  // False when there is no connection at all. The badge text then uses the key "none", which is
  // not a status of a connection but the name for its absence.
  const isConnected = connection?.status === "connected";
  return (
    <>
      {!configured && <p className="rounded-xl bg-amber-bg px-4 py-3 text-amber-text">{t("notConfigured")}</p>}
      <AdministrationSurface className="flex flex-col gap-3">
        <div className="flex items-start justify-between gap-4">
          <h3 className="font-semibold text-lg">{connection ? new URL(connection.storeUrl).host : t("noStore")}</h3>
          <Badge variant={isConnected ? "success" : "outline"}>{t(`status.${connection?.status ?? "none"}`)}</Badge>
        </div>
        {message && <p className="text-amber-text">{message}</p>}
        {connection && <ConnectionDetails connection={connection} />}
      </AdministrationSurface>
    </>
  );
}

/**
 * Lists what is known about the connection. Most facts are left out when their value is missing,
 * but the last sync is always there and says never, because its absence tells the merchant
 * something.
 */
function ConnectionDetails({ connection }: { connection: WooCommerceConnection }) {
  const t = useTranslations("settingsPage.woocommerce");
  const locale = useLocale();
  const { status, callbackUrl, callbackTokenLast4, installedAt, lastOrderSyncAt } = connection;
  // Picks the last delivery status and quote failure out of the metadata. Both become part of a
  // translation key, so a value new to the reader needs a text of its own.
  const { delivery, failure } = readShopActivity(connection.metadata);
  // Callers test the time first, because a Date made from null would be shown as the start of
  // 1970.
  const timeText = (time: string) => dateFormats(locale).moment(new Date(time));
  // The install hint is for a store that is not connected yet but already has a callback address,
  // so it goes away once the status becomes "connected".
  return (
    <>
      {status !== "connected" && callbackUrl && <p className="text-trovela-grey">{t("installHint")}</p>}
      <dl>
        {callbackUrl && <ShopFact label={t("callback")}>{callbackUrl}</ShopFact>}
        {callbackTokenLast4 && <ShopFact label={t("token")}>{t("tokenValue", { last4: callbackTokenLast4 })}</ShopFact>}
        {installedAt && <ShopFact label={t("installed")}>{timeText(installedAt)}</ShopFact>}
        <ShopFact label={t("lastSync")}>{lastOrderSyncAt ? timeText(lastOrderSyncAt) : t("never")}</ShopFact>
        {delivery && <ShopFact label={t("lastDelivery")}>{t(`deliveryStatus.${delivery}`)}</ShopFact>}
        {failure && <ShopFact label={t("lastFailure")}>{t(`quoteFailure.${failure}`)}</ShopFact>}
      </dl>
    </>
  );
}

/** How the deliveries of the store are paid, in one sentence. */
function wooCommerceBillingSummary(
  billing: WooCommerceBilling | null,
  t: ReturnType<typeof useTranslations<"settingsPage.woocommerce">>,
): string {
  // The check also narrows the type: paymentMethod can be read here because the status is "ready".
  if (billing?.status === "ready") {
    const { brand, last4, expMonth, expYear } = billing.paymentMethod;
    // Pads the month as it is printed on cards: 3 becomes "03", and 11 stays "11". The year is
    // made a string so that no number format can put a separator into it.
    const month = String(expMonth).padStart(2, "0");
    return t("billing.cardSummary", { brand: cardBrandName(brand), last4, month, year: String(expYear) });
  }
  if (billing?.status === "missing") return t("billing.missing");
  // The last line catches the rest: a null billing or any other status reads as unavailable, and
  // only "action_required" gets its own sentence.
  return t(billing?.status === "action_required" ? "billing.actionRequiredDescription" : "billing.unavailable");
}

/**
 * Accepts null, for which the summary has a sentence, so the card and its link to the billing page
 * are there whatever the billing status is.
 */
function Billing({ billing }: { billing: WooCommerceBilling | null }) {
  const t = useTranslations("settingsPage.woocommerce");
  return (
    <AdministrationSurface className="flex flex-wrap items-center justify-between gap-4">
      <div className="min-w-60 flex-1">
        <h3 className="font-semibold text-lg">{t("billing.title")}</h3>
        <p className="text-trovela-grey">{wooCommerceBillingSummary(billing, t)}</p>
      </div>
      <DashboardLink href="/business/billing" className={buttonVariants({ variant: "outline", size: "chat" })}>
        {t("billing.open")}
      </DashboardLink>
    </AdministrationSurface>
  );
}
