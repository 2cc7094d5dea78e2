/*
 * Says what the edited route would mean, taking the first state that applies: a spinner while the
 * price is being asked for, then the priced preview, then silence or a short hint. A preview goes
 * to PricedRoute, which compares stops and fares and names the consents still needed. The
 * explanation of the locked stops is a hook of its own, exported so that it can also be used
 * without a preview.
 */
import { isFleetInternalOrder } from "#app/orders";
import { formatMoneyValue, withSign } from "#app/runtime";
import type { Order, OrderRouteRevisionPreview } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { cn, Spinner } from "#ui/foundation";
import type { RouteRevision } from "../data/use-route-revision";
import { agreedPartner } from "../rules/partner-consent";

type RoutePriceNoticeProps = { order: Order; route: RouteRevision };

/** What a new route would mean: how many stops, which price, and who still has to agree. */
export function RoutePriceNotice({ order, route }: RoutePriceNoticeProps) {
  const t = useTranslations("fleetDispatch.routeRevision");
  const { preview } = route;
  // Comes before the preview, so that an earlier price is not shown while a new one is on its way.
  if (route.isPricing) {
    return (
      <p role="status" className="flex min-h-11 items-center gap-2 text-sm text-trovela-grey">
        <Spinner className="size-4" />
        {t("checkingFare")}
      </p>
    );
  }
  if (preview) return <PricedRoute order={order} preview={preview} />;
  // RouteFields already names a stop that is known only as an area, so no second hint is given for
  // it here.
  if (isFleetInternalOrder(order) || route.stops.some(({ locationPrecision }) => locationPrecision === "area")) {
    return null;
  }
  return (
    <p className="flex min-h-11 items-center text-sm text-trovela-grey">
      {t(route.isValid ? "marketplaceHint" : "completeRouteHint")}
    </p>
  );
}

function PricedRoute({ order, preview }: { order: Order; preview: OrderRouteRevisionPreview }) {
  const t = useTranslations("fleetDispatch.routeRevision");
  const tPartner = useTranslations("carrierEngagement");
  const locale = useLocale();
  // False when the route stays the same. A needed consent is then announced in the general
  // wording, without the partner's name.
  const partner = preview.routeChanged && agreedPartner(order);
  const { driverAckRequired, paymentAdjustmentRequired, fareDelta, currentFareTotal, revisedFareTotal } = preview;
  const isInternal = isFleetInternalOrder(order);
  // Cents are bigint, so they are compared with 0n. A missing delta counts as no change. From
  // 4500n to 5200n the delta is 700n and gets a plus sign; a delta of -700n is formatted with
  // nothing added.
  const delta = fareDelta?.amountCents ?? 0n;
  // The defaults stand in for totals that are missing. If both are 0n, the line about an unchanged
  // fare is left out, as there is no fare to speak of.
  const [current = 0n, revised = 0n] = [currentFareTotal?.amountCents, revisedFareTotal?.amountCents];
  const counts = { current: preview.currentTotalWaypoints, proposed: preview.proposedTotalWaypoints };
  const lockHint = useLockHint(order, preview);
  // Amber marks a change that needs the driver's consent or a payment adjustment, green one that
  // needs neither. The sentence about payment appears only when the fare rises.
  return (
    <div
      role="status"
      className={cn(
        "flex flex-col gap-1 rounded-lg border p-3 text-sm",
        driverAckRequired || paymentAdjustmentRequired
          ? "border-amber-border bg-amber-bg"
          : "border-green-border bg-green-bg",
      )}
    >
      <p>
        <span className="font-semibold">{t(preview.routeChanged ? "previewChanged" : "previewUnchanged")}</span>
        {" · "}
        {counts.current === counts.proposed ? t("previewSummarySameCount") : t("previewSummary", counts)}
      </p>
      {preview.routeChanged && delta !== 0n && (
        <p className="font-semibold tabular-nums">
          {t("fareDelta", {
            current: formatMoneyValue(currentFareTotal, locale),
            revised: formatMoneyValue(revisedFareTotal, locale),
            delta:
              delta > 0n ? withSign("+", formatMoneyValue(fareDelta, locale)) : formatMoneyValue(fareDelta, locale),
          })}
        </p>
      )}
      {preview.routeChanged && delta === 0n && !isInternal && (current > 0n || revised > 0n) && (
        <p className="tabular-nums">{t("fareUnchanged", { fare: formatMoneyValue(revisedFareTotal, locale) })}</p>
      )}
      {paymentAdjustmentRequired && delta > 0n && <p>{t("paymentAdjustmentRequired")}</p>}
      {driverAckRequired && <p>{partner ? tPartner("asksAgain", { name: partner }) : t("driverAckRequired")}</p>}
      {lockHint && <p className="text-trovela-grey">{lockHint}</p>}
    </div>
  );
}

/** Why some stops stay as they are. */
export function useLockHint(order: Order, preview: OrderRouteRevisionPreview | undefined): string | undefined {
  const t = useTranslations("fleetDispatch.routeRevision");
  // The index of the last locked stop, where 0 is the pickup. Without a preview it is -1, so no
  // stop counts as locked.
  const lockedThrough = preview?.lockedThroughWaypointIndex ?? -1;
  // Internal orders get a hint from index 0 on and none before that. Other orders get one in each
  // case: 2 gives the hint about completed stops, while 0 and -1 give the one about the pickup.
  if (isFleetInternalOrder(order)) return lockedThrough >= 0 ? t("reachedLockedHint") : undefined;
  return t(lockedThrough > 0 ? "completedLockedHint" : "pickupLockedHint");
}
