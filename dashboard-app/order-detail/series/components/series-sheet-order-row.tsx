/*
 * Sums up the order template of a series in one row: route and time first, then the driver and the
 * agreed prices. Whatever the template lacks is left out, except for the driver, whose absence is
 * pointed out.
 */
import type { FleetDriver } from "#app/fleet/drivers";
import { OrderSheetRow } from "#app/order-detail/components";
import { formatMoney, formatZonedTime } from "#app/runtime";
import { findDriverByMemberId } from "#app/tours";
import { orderRouteSummary, seriesTemplatePrices } from "#app/tours/series/rules";
import type { CreateInternalOrderRequest } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";

type SeriesSheetOrderRowProps = {
  order: CreateInternalOrderRequest;
  drivers: readonly FleetDriver[];
  timeZone: string;
  first?: boolean;
};

/** The order that a series creates on each of its days. */
export function SeriesSheetOrderRow({ order, drivers, timeZone, first = false }: SeriesSheetOrderRowProps) {
  const t = useTranslations("series.order");
  const locale = useLocale();
  // A missing time becomes NaN and thus an invalid date, just like text that cannot be parsed.
  // Both end as an empty time instead of an error from the formatter.
  const scheduled = new Date(order.scheduledTime || Number.NaN);
  const time = Number.isNaN(scheduled.getTime()) ? "" : formatZonedTime(scheduled, timeZone);
  const { assignment } = order;
  // A driver of the fleet goes before an external one. `||` also passes over an empty name, so the
  // next source gets its turn.
  const driver = findDriverByMemberId(drivers, assignment?.memberId ?? "")?.name || assignment?.externalAssignee?.name;
  const { customerCents, driverCents } = seriesTemplatePrices(order);
  const priceOf = (cents: number) => formatMoney(cents, order.currency || "EUR", locale);
  // Compares with null because zero is a price too: 0 cents for the customer and null for the
  // driver give one entry, not none.
  const prices = [
    customerCents !== null && t("customerPrice", { price: priceOf(customerCents) }),
    driverCents !== null && t("driverPrice", { price: priceOf(driverCents) }),
  ];
  return (
    <OrderSheetRow label={t("row")} first={first}>
      <p className="font-medium">{joinFacts([orderRouteSummary(order), time])}</p>
      <p className="text-trovela-grey">
        {driver || <span className="text-amber-text">{t("unassigned")}</span>}
        {prices.filter(Boolean).map((price) => ` · ${price}`)}
      </p>
    </OrderSheetRow>
  );
}
