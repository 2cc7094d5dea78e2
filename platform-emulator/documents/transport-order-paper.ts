/*
 * Writes the order that a subcontractor receives, as a German list paper. Names, price, pickup
 * time, places, cargo and the client's stored terms are gathered as plain lines, then wrapped to
 * the page width and handed on as one-column rows.
 */
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { orderPlaces } from "../orders/order-route";
import { plannedTime } from "../orders/planned-time";
import { amountText } from "./amount-text";
import { writeListPaper } from "./list-paper";
import { referenceOf } from "./order-paper";

/** A text in lines that fit the page. */
const LINES = /.{1,90}(?:\s|$)|\S+/g;

/** What a subcontractor has agreed to: who drives what for whom, at which price and on which terms. */
export function writeTransportOrder({ store, accounts }: Backend, order: Order): Promise<Uint8Array> {
  const { assignment, carrierEngagement, organizationId, shipmentDetails } = order;
  const outsider = assignment?.externalAssignee;
  // An external assignee takes precedence over an engaged carrier. Parts that are missing drop out
  // when the line is joined.
  const carrier = outsider
    ? [outsider.company, outsider.name, outsider.vehiclePlate]
    : [carrierEngagement?.carrierName];
  // The price comes from the same party as the name above, so the two cannot be mixed.
  const { amountCents, currency } = (outsider ?? carrierEngagement)?.agreedPrice ?? {};
  // Tests for undefined, because an agreed price of 0 is still a price and must be printed.
  const price = amountCents === undefined ? "nach Absprache" : amountText(amountCents, currency);
  // Without a start, the end of the window stands in. The end has to be unpacked first, since the
  // default refers to it.
  const { end, start: pickupAt = end } = plannedTime(order, { index: 0 });
  // The zone is fixed, so the printed hour does not depend on where the process runs.
  const time = { dateStyle: "medium", timeStyle: "short", timeZone: "Europe/Berlin" } as const;
  const terms = String(store.values.get(`subcontract-terms/${organizationId}`) ?? "");
  const lines = [
    `Auftraggeber: ${accounts.organization.find(({ id }) => id === organizationId)?.name}`,
    `Frachtführer: ${carrier.filter(Boolean).join(", ")}`,
    `Fracht: ${price}`,
    "",
    pickupAt ? `Abholung ab ${pickupAt.toLocaleString("de-DE", time)}` : "",
    ...orderPlaces(order).map(({ address }, index) => `${index + 1}. ${address}`),
    shipmentDetails?.cargoDescription ?? "",
    "",
    ...terms.split("\n"),
  ];
  // A row breaks at the last space that fits, and a single word of more than 90 characters stays
  // whole on its own row. An empty line matches nothing, and the fallback keeps it as a blank row.
  const rows = lines.flatMap((line) => line.match(LINES) ?? [""]).map((line) => [line.trimEnd()]);
  return writeListPaper(`Transportauftrag #${referenceOf(order)}`, rows);
}
