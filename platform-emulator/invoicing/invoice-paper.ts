/*
 * Draws an invoice, a draft or a credit note as a PDF with German labels. The drawing runs from
 * top to bottom over two shared variables, the current page and the height y: write puts text at y
 * without moving it, and down moves it and opens a new page when room runs out. Sender and address
 * come first, then title and dates, the lines, the sums and the payment details. Amounts are
 * computed again from the draft's lines rather than read from the stored total.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { PDFDocument, type PDFFont, rgb, StandardFonts } from "pdf-lib";
import { isKnownCountryCode } from "#sdk/forms";
import type { FleetInvoice, FleetInvoiceLine, FleetInvoiceSettings } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import type { OrganizationDocumentIssuerProfile } from "#sdk/gen/payments/v1/invoicing_pb";
import { computeInvoiceTotals, type InvoiceTotals } from "#sdk/invoicing";
import { dayInGermany } from "../series/days";

/**
 * Measured in PDF points from the bottom left corner, so y gets smaller as the text goes down.
 */
const PAGE = { width: 595, height: 842, margin: 56 };
const GREY = rgb(0.4, 0.42, 0.46);

/**
 * Takes whole cents: 123456 becomes 1.234,56.
 */
const money = (cents: bigint) =>
  new Intl.NumberFormat("de-DE", { minimumFractionDigits: 2 }).format(Number(cents) / 100);
/**
 * Turns year-month-day into day.month.year; an empty text stays empty.
 */
const day = (text: string) => text.split("-").reverse().join(".");
const countries = new Intl.DisplayNames("de", { type: "region" });

/** A credit note names the invoice that it takes back, and why. */
export type CreditedInvoice = { documentNumber: string; reason: string };
type Sender = {
  issuer: OrganizationDocumentIssuerProfile;
  settings: FleetInvoiceSettings;
  /** What the customer has already paid. */
  prepaidCents?: bigint;
};

/** An invoice as the customer gets it; a draft says that it is one. */
export async function writeInvoicePaper(
  invoice: FleetInvoice,
  { issuer, settings, prepaidCents = 0n }: Sender,
  credited?: CreditedInvoice,
): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  const plain = await pdf.embedFont(StandardFonts.Helvetica);
  const bold = await pdf.embedFont(StandardFonts.HelveticaBold);
  let page = pdf.addPage([PAGE.width, PAGE.height]);
  let y = PAGE.height - PAGE.margin;

  // Leaves y alone, so that several texts can share a row; the caller moves on with down.
  const write = (text: string, x: number, font: PDFFont = plain, size = 10, color = rgb(0, 0, 0)) =>
    page.drawText(printable(text), { x, y, size, font, color });
  // Measures at size 10, the default of write, so both must change together. It measures the
  // replaced text because that is what gets drawn, and because the font cannot encode every
  // character of the raw one.
  const writeRight = (text: string, right: number, font: PDFFont = plain) =>
    write(text, right - font.widthOfTextAtSize(printable(text), 10), font);
  const down = (points: number) => {
    y -= points;
    // Breaks once y reaches 96 (56 + 40) or less. Since this happens after moving, the next text
    // already lands at the top of the new page.
    if (y > PAGE.margin + 40) return;
    page = pdf.addPage([PAGE.width, PAGE.height]);
    y = PAGE.height - PAGE.margin;
  };

  const { draft } = invoice;
  const { address, legalName = "" } = draft?.customer ?? {};
  const { registeredAddress: office } = issuer;
  const { countryCode = "" } = address ?? {};
  // The country is printed only if it differs from the issuer's, which counts as DE when absent.
  // The check for a known code also keeps malformed codes away from the name lookup, which would
  // throw on them.
  const isAbroad = isKnownCountryCode(countryCode) && countryCode !== (office?.countryCode || "DE");
  write(issuer.legalName, PAGE.margin, bold, 14);
  down(16);
  write(`${office?.line1 ?? ""} · ${office?.postalCode ?? ""} ${office?.city ?? ""}`, PAGE.margin, plain, 9, GREY);
  down(48);
  for (const line of [
    legalName,
    address?.line1,
    address?.line2,
    `${address?.postalCode ?? ""} ${address?.city ?? ""}`,
    isAbroad ? countries.of(countryCode) : "",
  ]) {
    // A blank part takes no row, so an address without a second line closes up.
    if (!line?.trim()) continue;
    write(line, PAGE.margin);
    down(14);
  }
  down(32);
  const title = invoice.creditedInvoiceId ? "Gutschrift" : "Rechnung";
  // A credit note carries the positive lines of its invoice, and the minus appears only here:
  // 11900 prints as -119,00.
  const signed = (cents: bigint) => money(invoice.creditedInvoiceId ? -cents : cents);
  write(
    invoice.documentNumber ? `${title} ${invoice.documentNumber}` : "Entwurf einer Rechnung",
    PAGE.margin,
    bold,
    16,
  );
  down(20);
  if (invoice.issuedAt) {
    write(`Datum ${day(dayInGermany(timestampDate(invoice.issuedAt)))}`, PAGE.margin);
    down(14);
  }
  const period = `${day(draft?.servicePeriodStart ?? "")} bis ${day(draft?.servicePeriodEnd ?? "")}`;
  const due = invoice.creditedInvoiceId ? "" : `   Fällig am ${day(draft?.dueDate ?? "")}`;
  write(`Leistungszeitraum ${period}${due}`, PAGE.margin, plain, 10, GREY);
  // Filled only when a credit note is created; no other drawing has these two rows.
  for (const line of credited ? [`Zu Rechnung ${credited.documentNumber}`, `Grund: ${credited.reason}`] : []) {
    down(14);
    write(shorten(line, 90), PAGE.margin);
  }
  if (draft?.purchaseOrderReference) {
    down(14);
    write(`Ihre Bestellnummer ${draft.purchaseOrderReference}`, PAGE.margin, plain, 10, GREY);
  }
  down(32);

  const right = PAGE.width - PAGE.margin;
  const lines = draft?.lines ?? [];
  const totals = computeInvoiceTotals(lines);
  for (const [index, line] of lines.entries()) {
    write(shorten(line.description, 56), PAGE.margin);
    // The quantity is a decimal text, so 1.5 is shown as 1,5. On a credit note the unit price
    // stays positive, and only the net amount beside it turns negative.
    writeRight(`${line.quantity.replace(".", ",")} × ${money(line.unitNetCents)}`, right - 110);
    writeRight(`${line.taxRateBps / 100} %`, right - 70);
    writeRight(signed(totals.lines[index]?.net ?? 0n), right);
    down(18);
  }
  down(12);
  // One tax row for each rate, between the net and the gross sum.
  const sums: [string, bigint, PDFFont][] = [
    ["Netto", totals.net, plain],
    ...taxesOf(lines, totals).map(({ rateBps, net, tax }): [string, bigint, PDFFont] => [
      `Umsatzsteuer ${rateBps / 100} % auf ${signed(net)}`,
      tax,
      plain,
    ]),
    ["Gesamt EUR", totals.gross, bold],
  ];
  // With a gross of 11900 and 5000 paid before, the rows read -50,00 and 69,00. Without a
  // prepayment the gross stays the last sum.
  if (prepaidCents > 0n) {
    const openCents = totals.gross - prepaidCents;
    sums.push(["Bereits bezahlt", -prepaidCents, plain], ["Noch zu zahlen EUR", openCents, bold]);
  }
  for (const [label, cents, font] of sums) {
    write(label, right - 260, font);
    writeRight(signed(cents), right, font);
    down(16);
  }
  const exempt = lines.filter(({ vatCategoryCode }) => vatCategoryCode === "E");
  // The set prints a reason once, however many lines share it.
  for (const reason of new Set(exempt.map(({ vatExemptionReason }) => vatExemptionReason))) {
    write(shorten(`Ohne Umsatzsteuer: ${reason}`, 90), PAGE.margin);
    down(14);
  }
  down(24);
  write(`${settings.payeeName}   IBAN ${settings.payeeIban}`, PAGE.margin, plain, 9, GREY);
  down(13);
  // Missing parts are dropped before joining, so no separator is left standing alone.
  write(
    [issuer.vatId && `USt-IdNr. ${issuer.vatId}`, issuer.registerCourt, issuer.registerNumber]
      .filter(Boolean)
      .join(" · "),
    PAGE.margin,
    plain,
    9,
    GREY,
  );
  return pdf.save();
}

/** The tax of each rate, and what it is reckoned on. */
function taxesOf(lines: readonly FleetInvoiceLine[], totals: InvoiceTotals) {
  // Each rate appears once, the highest first: 1900 (19 %) comes before 700 (7 %).
  const rates = [...new Set(lines.map(({ taxRateBps }) => taxRateBps))].sort((one, other) => other - one);
  return rates.map((rateBps) => {
    // Matches by position, so totals must have been computed from these same lines in the same
    // order.
    const amounts = totals.lines.filter((_, index) => lines[index]?.taxRateBps === rateBps);
    const sumOf = (key: "net" | "tax") => amounts.reduce((sum, amount) => sum + amount[key], 0n);
    return { rateBps, net: sumOf("net"), tax: sumOf("tax") };
  });
}

/**
 * The ellipsis counts towards the length: a text of 60 characters cut to 56 keeps 55 and the mark.
 */
const shorten = (text: string, length: number) => (text.length > length ? `${text.slice(0, length - 1)}…` : text);

/** The built-in fonts know only the characters of western Europe. */
const printable = (text: string) => text.normalize("NFC").replace(/[^\u0020-\u00ff…€–•]/g, "?");
