/*
 * Turns an order into the rows of its package labels, one for each goods line whose barcode is not
 * blank. Id, reference and route are the same on each row, and an order without shipment details
 * gives an empty list.
 */
import type { Order, ShipmentLine } from "#sdk/gen/orders/v1/order_pb";

/** What is printed for one line of goods. */
export type PackageLabelItem = {
  key: string;
  orderId: string;
  barcode: string;
  description: string;
  quantity: string;
  grossWeightKg: string;
  referenceNumber: string;
  routeLabel: string;
};

const quantityText = ({ quantity, unit }: ShipmentLine) => [quantity.trim(), unit.trim()].filter(Boolean).join(" ");

/** A label for every line of goods that has a barcode. */
export function packageLabelItems({ id, shipmentDetails, pickup, dropoff }: Order): PackageLabelItem[] {
  // A blank or absent address drops out before the join, so a single known place stands without an
  // arrow.
  const routeLabel = [pickup, dropoff]
    .map((place) => place?.address.trim())
    .filter(Boolean)
    .join(" -> ");
  return (shipmentDetails?.lines ?? []).flatMap((line, position) => {
    // The position also counts skipped lines, which keeps the key of equal barcodes apart.
    const barcode = line.marksOrBarcode.trim();
    if (!barcode) return [];
    return {
      key: `${barcode}-${position}`,
      orderId: id,
      barcode,
      description: line.description.trim(),
      quantity: quantityText(line),
      grossWeightKg: line.grossWeightKg.trim(),
      referenceNumber: shipmentDetails?.referenceNumber.trim() ?? "",
      routeLabel,
    };
  });
}
