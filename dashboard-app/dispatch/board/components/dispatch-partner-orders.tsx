/*
 * Lists the partner offers that this fleet can answer, each as a card with route, shipment,
 * vehicle and price. The offers come in as a query result from the parent; they are narrowed to
 * the answerable ones here. One answer object is created for the section and shared by the cards,
 * and its callback fetches the offers again. A failed read shows a message, while waiting and an
 * empty selection show nothing.
 */
import { useMemo } from "react";
import { vehicleTypeIconSrc } from "#app/fleet/vehicle-types";
import { PartnerOfferAnswer, useAnswerPartnerOffer, useVehicleTypeCard } from "#app/order-detail/components";
import type { OrderShipmentProps } from "#app/order-detail/shipment";
import { exactCents, formatOrderReference } from "#app/orders";
import { carrierEngagementActions } from "#app/orders/carriers";
import { OrgAvatar, orderRouteStops, RouteVisualization } from "#app/orders/route";
import { createLazyClientComponent, DISPLAY_TIME_ZONE, formatMoney } from "#app/runtime";
import { NotRead, useOrNone } from "#app/runtime/reading";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { VehicleIcon } from "#ui/logistics";
import { nextFocusRef } from "#ui/overlays";
import type { usePrivateCapturedMarketplaceOrders } from "../data/use-partner-offers";
import { selectAnswerableOffers } from "../rules/answerable-offers";

const OrderShipment = createLazyClientComponent<OrderShipmentProps>(() =>
  import("#app/order-detail/shipment").then((shipment) => shipment.OrderShipment),
);

type DispatchPartnerOrdersProps = {
  /**
   * The whole result of the hook, since its reading state and refetch are needed besides the
   * orders.
   */
  offers: ReturnType<typeof usePrivateCapturedMarketplaceOrders>;
  organizationId: string;
};

/** Orders that partners offer to this fleet alone, with the answer that they wait for. */
export function DispatchPartnerOrders({ offers, organizationId }: DispatchPartnerOrdersProps) {
  const t = useTranslations("carrierEngagement");
  // Fetching again is how an answered offer can leave the list, as nothing is removed locally.
  const answer = useAnswerPartnerOffer(() => offers.refetch());
  const reading = useOrNone(offers, null);
  const orders = useMemo(() => selectAnswerableOffers(offers.orders, organizationId), [offers.orders, organizationId]);
  // Tests for missing data, not for an empty list, so a failed read is not mistaken for no offers.
  // The hooks stand above this return because they have to run on each render.
  if (reading.data === undefined) {
    return <NotRead of={reading} inline className="pb-3" failed={t("offersFailed")} waiting={null} />;
  }
  // Counts what is left after the selection, so the heading goes even if other offers were read.
  if (orders.length === 0) return null;
  return (
    <section ref={nextFocusRef} aria-label={t("offersTitle")} className="flex flex-col gap-2 pb-3">
      <h3 className="flex items-center gap-2 px-1 font-semibold text-sm">
        {t("offersTitle")}
        <span className="font-medium text-trovela-grey text-xs tabular-nums">{orders.length}</span>
      </h3>
      {orders.map((order) => (
        <PartnerOrder key={order.id} order={order} organizationId={organizationId} answer={answer} />
      ))}
    </section>
  );
}

type PartnerOrderProps = {
  order: Order;
  organizationId: string;
  answer: ReturnType<typeof useAnswerPartnerOffer>;
};

function PartnerOrder({ order, organizationId, answer }: PartnerOrderProps) {
  const t = useTranslations("carrierEngagement");
  const locale = useLocale();
  const vehicleType = useVehicleTypeCard(order.vehicleTypeId);
  const { carrierEngagement: engagement, privateCarrierPrice } = order;
  const name = engagement?.contractorName ?? "";
  // The agreed price steps in only when there is no private price at all. A private price of 0
  // cents still wins.
  const price = privateCarrierPrice ?? engagement?.agreedPrice;
  // A missing amount becomes 0, and 0 is shown as no price, not as a free trip.
  const cents = exactCents(price?.amountCents) ?? 0;
  // Text that is no date gives an invalid Date without throwing. The NaN check below then leaves
  // out the pickup, which formatPickup could not format.
  const pickupAt = new Date(order.scheduledTime);
  // Where requiresVehicle is set, the card only informs and offers no answer. A vehicle type
  // without a card falls back to its raw id, and an empty id to a dash.
  return (
    <article className="flex flex-col gap-3 rounded-lg border border-indigo-border bg-white p-3 text-sm">
      <header className="flex items-center gap-3">
        <OrgAvatar name={name} logoUrl={engagement?.contractorLogoUrl} />
        <div className="min-w-0 flex-1">
          <p className="truncate font-semibold">{t("from", { name })}</p>
          <p className="truncate text-trovela-grey text-xs">
            <span title={order.id}>{formatOrderReference(order.id)}</span>
            {!Number.isNaN(pickupAt.getTime()) && ` · ${formatPickup(pickupAt, locale)}`}
          </p>
        </div>
      </header>
      <RouteVisualization stops={orderRouteStops(order)} />
      <OrderShipment order={order} className="gap-2 pt-3" />
      <div className="flex items-center gap-2 text-xs">
        {vehicleType && <VehicleIcon src={vehicleTypeIconSrc(vehicleType)} />}
        <span className="min-w-0 flex-1 truncate text-trovela-grey">
          {vehicleType?.name ?? (order.vehicleTypeId || "—")}
        </span>
        <span className="font-semibold text-sm tabular-nums">
          {cents > 0 ? formatMoney(cents, price?.currency ?? "EUR", locale) : t("noPrice")}
        </span>
      </div>
      {!carrierEngagementActions(order, organizationId).requiresVehicle && (
        <PartnerOfferAnswer order={order} change={answer} />
      )}
    </article>
  );
}

/**
 * The fixed time zone shows the same pickup time in any browser; the locale changes only how it is
 * written. Needs a valid date, since format throws a RangeError on an invalid one.
 */
const formatPickup = (moment: Date, locale: string) =>
  new Intl.DateTimeFormat(locale, {
    timeZone: DISPLAY_TIME_ZONE,
    weekday: "short",
    month: "short",
    day: "numeric",
    hour: "2-digit",
    minute: "2-digit",
  }).format(moment);
