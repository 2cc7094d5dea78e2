import { timestampDate } from "@bufbuild/protobuf/wkt";
import { PDFDocument, StandardFonts } from "pdf-lib";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { orderPlaces } from "../orders/order-route";
import { amountText } from "./amount-text";

/** What people call an order by. */
export const referenceOf = ({ id }: Order) => id.slice(-6).toUpperCase();

/** The papers that name a price. */
const PRICED = ["Auftragsbeleg", "Rechnung"];

/** A page that says what was driven, and on a receipt or invoice what it cost. */
export async function writeOrderPaper(
  title: string,
  order: Order,
  footer: readonly string[] = [],
): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  const page = pdf.addPage([595, 842]);
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  const { amountCents = 0n, currency = "EUR" } = order.fareTotal ?? {};
  const lines = [
    `${title} #${referenceOf(order)}`,
    order.updatedAt ? timestampDate(order.updatedAt).toLocaleDateString("de-DE", { timeZone: "Europe/Berlin" }) : "",
    ...orderPlaces(order).map(({ address }, index) => `${index + 1}. ${address}`),
    !PRICED.includes(title) ? "" : `Gesamt ${amountText(amountCents, currency)}`,
  ];
  lines.forEach((line, index) => {
    page.drawText(line, { x: 56, y: 770 - index * 22, size: index === 0 ? 18 : 11, font });
  });
  footer.forEach((line, index) => {
    page.drawText(line, { x: 56, y: 70 - index * 14, size: 8, font });
  });
  return pdf.save();
}
