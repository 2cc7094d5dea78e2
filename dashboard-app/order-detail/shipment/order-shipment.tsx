/*
 * Connects an order's shipment details to the summary component of the drawer, supplying the
 * labels and the locale so that a card needs to pass just the order.
 */
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale } from "#ui/environment";
import { ShipmentSummary } from "../components/drawer/shipment-summary";
import { useShipmentSummaryLabels } from "../components/drawer/use-shipment-summary-labels";

/**
 * Asks for one field, so a partial order will do.
 */
export type OrderShipmentProps = { order: Pick<Order, "shipmentDetails">; className?: string };

/** An order's goods on a card, in the words of its drawer. */
export function OrderShipment({ order, className }: OrderShipmentProps) {
  const labels = useShipmentSummaryLabels();
  return (
    <ShipmentSummary shipment={order.shipmentDetails} labels={labels} locale={useLocale()} className={className} />
  );
}
