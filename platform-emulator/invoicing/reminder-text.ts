/*
 * Composes the text of the next reminder for an invoice without sending or storing anything. The
 * country of the customer picks the language and the reminders already sent pick the level;
 * together they select the fleet's own template or, where it has none, the built-in wording.
 * Amount and due date are then written in the style of that language.
 */
import { create } from "@bufbuild/protobuf";
import {
  type FleetInvoice,
  type FleetInvoiceReminderText,
  FleetInvoiceReminderTextSchema,
  type FleetInvoiceSettings,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { outstandingOf } from "./invoice-records";

/**
 * Ordered by level, starting at 1. OPENINGS needs as many entries per language, because one index,
 * limited by the length of these lists, reads both.
 */
const TITLES = {
  de: ["Zahlungserinnerung", "1. Mahnung", "Letzte Mahnung"],
  en: ["Payment reminder", "Second reminder", "Final reminder"],
};

const OPENINGS = {
  de: [
    "sicher ist es nur untergegangen: Unsere Rechnung ist noch offen.",
    "unsere Rechnung ist weiterhin offen. Bitte überweisen Sie den Betrag in den nächsten Tagen.",
    "trotz zweier Erinnerungen ist unsere Rechnung noch offen. Bitte überweisen Sie den Betrag innerhalb von sieben Tagen.",
  ],
  en: [
    "this has surely only slipped your attention: our invoice is still open.",
    "our invoice is still open. Please transfer the amount within the next few days.",
    "despite two reminders our invoice is still open. Please transfer the amount within seven days.",
  ],
};

type Sender = { settings: FleetInvoiceSettings; legalName: string };

/** The e-mail of an invoice's next reminder. Customers at home are written to in German, others in English. */
export function reminderText(invoice: FleetInvoice, note: string, sender: Sender): FleetInvoiceReminderText {
  const { settings, legalName } = sender;
  const customer = invoice.draft?.customer;
  const language = ["", "DE", "AT", "CH"].includes(customer?.address?.countryCode ?? "") ? "de" : "en";
  const isGerman = language === "de";
  // The invoice counts the reminders already sent, so this text is for the one after. The count
  // itself stays as it is.
  const level = invoice.reminderLevel + 1;
  const own = settings.reminders?.templates.find((text) => text.level === level && text.language === language);
  // Levels beyond the third reuse the last wording: level 5 gives min(5, 3) - 1 = 2, the final
  // reminder. The fleet's own templates are looked up by the real level.
  const stage = Math.min(level, TITLES[language].length) - 1;
  // An unset protobuf string is empty, not undefined, so || is needed where ?? would keep the
  // blank. Title and body fall back separately.
  const title = own?.title || TITLES[language][stage] || "";
  // Expects euros, so the cents are divided by 100 after the change from bigint: 10115n becomes
  // 101.15, in German "101,15 €".
  const amount = new Intl.NumberFormat(isGerman ? "de-DE" : "en-GB", { style: "currency", currency: "EUR" });
  const dueDate = invoice.draft?.dueDate ?? "";
  // In German the due date is turned round, 2026-03-05 to 05.03.2026; in English it stays as
  // stored. A note gets its own paragraph after the opening.
  return create(FleetInvoiceReminderTextSchema, {
    subject: `${title}: ${isGerman ? "Rechnung" : "invoice"} ${invoice.documentNumber}`,
    heading: title,
    paragraphs: [
      `${isGerman ? "Guten Tag" : "Dear"} ${customer?.legalName ?? ""},`,
      own?.body || OPENINGS[language][stage] || "",
      ...(note ? [note] : []),
    ],
    details: [
      { label: isGerman ? "Rechnung" : "Invoice", value: invoice.documentNumber },
      {
        label: isGerman ? "Fällig seit" : "Due since",
        value: isGerman ? dueDate.split("-").reverse().join(".") : dueDate,
      },
      {
        label: isGerman ? "Offener Betrag" : "Open amount",
        value: amount.format(Number(outstandingOf(invoice)) / 100),
      },
      { label: "IBAN", value: settings.payeeIban },
    ],
    closing: [
      isGerman
        ? "Haben Sie schon überwiesen? Dann ist nichts mehr zu tun."
        : "Already paid? Then there is nothing left to do.",
      isGerman ? `Freundliche Grüße\n${legalName}` : `Kind regards\n${legalName}`,
    ],
  });
}
