/**
 * Holds the fixed sentences, table heads and labels of the agent, once in German and once in
 * English. The German object sets the shape, and its type binds the English one to the same keys
 * and parameters. Plain strings are used as they stand, while functions put in counts, names and
 * references and choose between singular and plural. Many texts carry Markdown such as bold marks
 * and table rows, so changing a table head also means changing the rows that are built to go under
 * it.
 */
const de = {
  help: "Ich kenne Ihre Aufträge, Fahrer und Rechnungen. Fragen Sie zum Beispiel:\n\n- Welche Aufträge stehen heute an?\n- Welcher Fahrer passt zu den offenen Aufträgen?\n- Welche Rechnungen kann ich schreiben?",
  noDriver: "kein Fahrer",
  tableHead: "| Auftrag | Abholung | Strecke | Fahrer |",
  // Takes the number of today's orders and how many of them lack a driver. With 1 and 0 it gives
  // "Heute steht **1 Auftrag** an, alle haben einen Fahrer."; with 5 and 2 it gives "Heute stehen
  // **5 Aufträge** an, **2** davon ohne Fahrer."
  today: (count: number, open: number) =>
    `Heute ${count === 1 ? "steht **1 Auftrag**" : `stehen **${count} Aufträge**`} an, ${open === 0 ? "alle haben einen Fahrer" : `**${open}** davon ohne Fahrer`}.`,
  // The count is what the table leaves out, not the total.
  more: (count: number) => `Dazu kommen ${count} weitere.`,
  offerDrivers: "Soll ich Fahrer für die offenen Aufträge vorschlagen?",
  nothingToday: "Heute stehen keine Aufträge mehr an.",
  allAssigned: "Alle Aufträge haben einen Fahrer.",
  nobodyFree: "Gerade ist kein Fahrer frei.",
  free: "frei",
  // Serves as one of the reasons for a candidate, so it is a fragment without a full stop.
  kilometres: (km: number) => `${km} km bis zur Abholung`,
  // The count is the number of steps in the plan, which can be smaller than the number of open
  // orders.
  proposeDrivers: (count: number) =>
    count === 1
      ? "Dieser Fahrer ist frei und am nächsten dran:"
      : `Für die nächsten ${count} Aufträge schlage ich diese Fahrer vor:`,
  // Becomes the summary inside the input of the plan, so it is part of what the user approves and
  // of what is hashed.
  planSummary: (count: number) => (count === 1 ? "Auftrag zuweisen" : `${count} Aufträge zuweisen`),
  whichOrder: "Welchen Auftrag meinen Sie? Nennen Sie mir seine Nummer.",
  // The reference stands between bold marks, so it is passed in without any of its own.
  proposeCancellation: (reference: string) =>
    `Auftrag **${reference}** ist noch nicht unterwegs und kann storniert werden.`,
  tooLateToCancel: (reference: string) =>
    `Auftrag **${reference}** ist schon unterwegs und kann nicht mehr storniert werden.`,
  cancellationReason: "Vom Kunden abgesagt",
  noBilling: "Ihre Rolle lässt keine Rechnungen zu. Fragen Sie einen Administrator.",
  nothingToBill: "Es gibt gerade keine Aufträge, die noch abzurechnen sind.",
  // Two numbers that may differ: all customers with something to bill, and the drafts prepared in
  // this round. With 3 and 5 it says that 5 customers have such orders and that 3 drafts are
  // ready.
  proposeInvoices: (count: number, all: number) =>
    `${all} ${all === 1 ? "Kunde hat" : "Kunden haben"} abgeschlossene Aufträge ohne Rechnung. Ich habe ${count === 1 ? "einen Entwurf" : `${count} Entwürfe`} vorbereitet.`,
  nothingOverdue: "Keine Rechnung ist überfällig.",
  // The sum arrives as finished text with its currency, because the formatting depends on the
  // language and is done by the caller.
  overdue: (count: number, sum: string) =>
    `**${count} ${count === 1 ? "Rechnung ist" : "Rechnungen sind"}** überfällig, zusammen **${sum}**.`,
  overdueHead: "| Rechnung | Kunde | Offen | Tage überfällig |",
  proposeReminders: "Diese Mahnungen kann ich senden:",
  noneToRemind: "Mahnen kann ich davon gerade keine.",
  noMail: "In Ihrem Postfach ist nichts Neues.",
  mailboxMissing: "Dafür brauche ich Zugriff auf Ihr Postfach.",
  exportHead: ["Auftrag", "Abholung", "Von", "Nach"],
  exportName: "offene-auftraege.csv",
  // Counts the orders and leaves out the head row of the file.
  exported: (count: number) => `Die Datei enthält Ihre ${count} offenen Aufträge.`,
  opened: (reference: string) => `Auftrag **${reference}** ist geöffnet.`,
  // The rows are counted without the heads, so a file of one head row and one order has 1 row.
  readTable: (name: string, rows: number, heads: readonly string[]) =>
    `**${name}** hat ${rows} Zeilen mit den Spalten ${heads.join(", ")}.`,
  readFile: (name: string) => `Ich habe **${name}** gelesen. Was soll ich damit tun?`,
  noOrderIn: (name: string) =>
    `In **${name}** finde ich keinen Auftrag. Ich brauche mindestens eine Adresse für die Abholung.`,
  // The count decides two places, the noun and the pronoun: "einen Auftrag" goes with "ihn", "2
  // Aufträge" with "sie".
  draftsRead: (count: number) =>
    `Ich habe ${count === 1 ? "einen Auftrag" : `${count} Aufträge`} gefunden. Prüfen Sie die Angaben, dann können Sie ${count === 1 ? "ihn" : "sie"} anlegen.`,
  done: "Erledigt.",
  stopped: "Ich habe den Plan angehalten, damit nichts auf dem fehlgeschlagenen Schritt aufbaut.",
  failed: "Das hat nicht geklappt. Sehen Sie sich den Auftrag an und fragen Sie mich dann noch einmal.",
  denied: "In Ordnung, ich habe nichts geändert.",
};

/**
 * Derived from the German texts, so a new key there does not compile until the English object has
 * it too.
 */
export type AgentTexts = typeof de;

/**
 * Parameter types come from the annotation, which is why the functions below name their parameters
 * without types.
 */
const en: AgentTexts = {
  help: "I know your orders, drivers and invoices. For example, ask:\n\n- Which orders are due today?\n- Which driver suits the open orders?\n- Which invoices can I write?",
  noDriver: "no driver",
  tableHead: "| Order | Pickup | Route | Driver |",
  // With 1 and 1 it gives "**1 order** due today, **1** without a driver."
  today: (count, open) =>
    `**${count} ${count === 1 ? "order" : "orders"}** due today, ${open === 0 ? "all with a driver" : `**${open}** without a driver`}.`,
  more: (count) => `There are ${count} more.`,
  offerDrivers: "Shall I suggest drivers for the open orders?",
  nothingToday: "No more orders are due today.",
  allAssigned: "Every order has a driver.",
  nobodyFree: "No driver is free right now.",
  free: "free",
  kilometres: (km) => `${km} km to the pickup`,
  proposeDrivers: (count) =>
    count === 1 ? "This driver is free and closest:" : `For the next ${count} orders I suggest these drivers:`,
  planSummary: (count) => (count === 1 ? "Assign the order" : `Assign ${count} orders`),
  whichOrder: "Which order do you mean? Tell me its number.",
  proposeCancellation: (reference) => `Order **${reference}** is not under way yet and can be cancelled.`,
  tooLateToCancel: (reference) => `Order **${reference}** is already under way. It is too late to cancel it.`,
  cancellationReason: "Called off by the customer",
  noBilling: "Your role does not include invoices. Ask an administrator.",
  nothingToBill: "There are no orders left to invoice.",
  // Same order of arguments as in German: first the drafts, then all customers. Both are numbers,
  // so the compiler would not notice a swap.
  proposeInvoices: (count, all) =>
    `${all} ${all === 1 ? "customer has" : "customers have"} completed orders without an invoice. I have prepared ${count} ${count === 1 ? "draft" : "drafts"}.`,
  nothingOverdue: "No invoice is overdue.",
  // Noun and verb change together, from "invoice is" to "invoices are".
  overdue: (count, sum) => `**${count} ${count === 1 ? "invoice is" : "invoices are"}** overdue, **${sum}** in total.`,
  overdueHead: "| Invoice | Customer | Open | Days overdue |",
  proposeReminders: "I can send these reminders:",
  noneToRemind: "None of them can be reminded of right now.",
  noMail: "There is nothing new in your mailbox.",
  mailboxMissing: "For that I need access to your mailbox.",
  exportHead: ["Order", "Pickup", "From", "To"],
  exportName: "open-orders.csv",
  exported: (count) => `The file holds your ${count} open orders.`,
  opened: (reference) => `Order **${reference}** is open.`,
  readTable: (name, rows, heads) => `**${name}** has ${rows} rows with the columns ${heads.join(", ")}.`,
  readFile: (name) => `I have read **${name}**. What shall I do with it?`,
  noOrderIn: (name) => `I can't find an order in **${name}**. I need at least an address for the pickup.`,
  // Zero takes the plural branch, "0 orders" and "them".
  draftsRead: (count) =>
    `I have found ${count === 1 ? "one order" : `${count} orders`}. Check the details, then create ${count === 1 ? "it" : "them"}.`,
  done: "Done.",
  stopped: "I have stopped the plan, so that nothing builds on the step that failed.",
  failed: "That did not work. Have a look at the order, then ask me again.",
  denied: "All right, I have changed nothing.",
};

/** What the agent says, in the reader's language. */
export const AGENT_TEXTS = { de, en };
