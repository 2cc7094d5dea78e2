/*
 * Fills the store with the invoices, reminders and sender details of one fleet. It walks through
 * past fortnights from the oldest on, groups the orders of each by customer and makes one invoice
 * per group. Whether an invoice is a draft, paid, late or reminded follows from its running number
 * and the age of its fortnight, so equal orders in equal sequence give equal results.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  FleetInvoiceDeliveryState,
  FleetInvoiceReminderSchema,
  FleetInvoiceSchema,
  FleetInvoiceSettingsSchema,
  FleetInvoiceState,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { OrganizationDocumentIssuerProfileSchema } from "#sdk/gen/payments/v1/invoicing_pb";
import { computeInvoiceTotals } from "#sdk/invoicing";
import { groupBy } from "../group-by";
import { dateText, dayAt } from "../seed/days";
import type { SeedWorld } from "../seed/order-builder";
import type { SeedSize } from "../seed/seed-store";
import { billableOrders, draftOfOrders, serviceDay } from "./billable-orders";

const FLEET = "org-rheinland";
/**
 * Used for the seeded due dates and for the stored settings, so the two agree.
 */
const TERM_DAYS = 14;
/** Orders of the last days are still to be billed. */
const FORTNIGHTS = [
  { from: -70, to: -57 },
  { from: -56, to: -43 },
  { from: -42, to: -29 },
  { from: -28, to: -15 },
  { from: -14, to: -9 },
];

/** The large fleet bills once a month, so most of its orders still wait for it. */
const BILLED_FORTNIGHTS = { usual: FORTNIGHTS.length, large: 2 } satisfies Record<SeedSize, number>;

/** A fleet that bills its customers every two weeks: most have paid, some pay late. */
export function seedFleetInvoices(world: SeedWorld, size: SeedSize): void {
  const { store, now } = world;
  seedSender(world);
  const orders = billableOrders(store, FLEET);
  // Counts drafts too, and makes the IDs and the mix of states. It is not the document number,
  // which comes from numberOf.
  let number = 0;
  // The oldest fortnights come first, so the large fleet stops at day -43, has only invoices past
  // their due date and gets no drafts.
  for (const { from, to } of FORTNIGHTS.slice(0, BILLED_FORTNIGHTS[size])) {
    const [first, last] = [dateText(now, from), dateText(now, to)];
    // Both ends belong to the fortnight. The ranges don't overlap, so no order lands on two
    // invoices.
    const billed = orders.filter((order) => serviceDay(store, order) >= first && serviceDay(store, order) <= last);
    for (const [accountId, group] of groupBy(billed, ({ crmContext }) => crmContext?.crmAccountId ?? "")) {
      const account = store.crmAccounts.get(accountId);
      // Skipping comes before the count, so a group without a stored account uses up no number.
      if (!account) continue;
      number += 1;
      const id = `invoice-${number}`;
      const issueDay = dateText(now, to + 2);
      const draft = draftOfOrders(store, account, group, { issueDay, termDays: TERM_DAYS });
      const { gross } = computeInvoiceTotals(draft.lines);
      if (number % 4 === 1) draft.purchaseOrderReference = `PO ${4500 + number * 7}`;
      // The invoice is issued two days after its fortnight and due 14 days later. For -29 that is
      // day -13, already past; for -15 it is day 1, still to come.
      const isDue = to + 2 + TERM_DAYS < 0;
      const isLate = isDue && number % 9 === 0;
      // Drafts occur in the newest fortnight alone, whose invoices are not due yet, so none is
      // both draft and late.
      const isDraft = to === -9 && number % 5 === 0;
      // Late invoices of the fortnights ending on -57 and -43 have had a reminder; those of -29
      // have not.
      const reminderLevel = isLate && to < -29 ? 1 : 0;
      // The first match decides: drafts and late ones have nothing paid, due ones and every third
      // are paid in full, and every seventh of the rest by half. Halving bigints drops the odd
      // cent: 10115n gives 5057n.
      const paidCents = isDraft || isLate ? 0n : isDue || number % 3 === 0 ? gross : number % 7 === 0 ? gross / 2n : 0n;
      const invoice = create(FleetInvoiceSchema, {
        id,
        version: 1n,
        state: isDraft ? FleetInvoiceState.DRAFT : FleetInvoiceState.ISSUED,
        documentNumber: isDraft ? "" : numberOf(issueDay, store.fleetInvoices.list(FLEET)),
        issuedAt: isDraft ? undefined : timestampFromDate(dayAt(now, to + 2, 9, number % 60)),
        grossTotalCents: gross,
        paidCents,
        deliveryState: isDraft
          ? FleetInvoiceDeliveryState.NOT_SENT
          : number % 23 === 0
            ? FleetInvoiceDeliveryState.FAILED
            : FleetInvoiceDeliveryState.SENT,
        reminderLevel,
        draft,
        orderIds: group.map((order) => order.id),
      });
      // Must happen before the next invoice is built, because numberOf counts what is in the
      // store.
      store.fleetInvoices.put(id, invoice, FLEET);
      if (reminderLevel === 0) continue;
      // Sent three days after the due date: for -43 the invoice is due on day -27 and the reminder
      // goes out on -24.
      const reminder = create(FleetInvoiceReminderSchema, {
        id: `${id}-reminder`,
        level: 1,
        recipient: draft.customer?.email,
        sentAt: timestampFromDate(dayAt(now, to + TERM_DAYS + 5, 8)),
        deliveryState: FleetInvoiceDeliveryState.SENT,
      });
      // Filed under the invoice and not the fleet, since reminders are listed by invoice ID.
      store.fleetInvoiceReminders.put(reminder.id, reminder, id);
    }
  }
}

/** Numbers run through a year without a gap. */
function numberOf(issueDay: string, issued: readonly { documentNumber: string }[]): string {
  // The year is that of the issue day, not of today, so fortnights on both sides of New Year count
  // separately. Drafts have no number and are not counted; after seven issued invoices the next is
  // 0008.
  const prefix = `RE-${issueDay.slice(0, 4)}-`;
  const count = issued.filter(({ documentNumber }) => documentNumber.startsWith(prefix)).length;
  return prefix + String(count + 1).padStart(4, "0");
}

function seedSender({ store }: SeedWorld): void {
  const settings = create(FleetInvoiceSettingsSchema, {
    version: 1n,
    payeeIban: "DE02120300000000202051",
    payeeName: "Rheinland Transporte GmbH",
    paymentTermDays: TERM_DAYS,
    reminders: { levels: 3, intervalDays: 7 },
  });
  // Stored under the organization's ID, the key by which settingsOf looks it up.
  store.fleetInvoiceSettings.put(FLEET, settings, FLEET);
  const issuer = create(OrganizationDocumentIssuerProfileSchema, {
    organizationId: FLEET,
    legalName: "Rheinland Transporte GmbH",
    legalForm: "gmbh",
    registeredAddress: { line1: "Robert-Perthel-Straße 24", postalCode: "50739", city: "Köln", countryCode: "DE" },
    registerCourt: "Amtsgericht Köln",
    registerNumber: "HRB 104418",
    managingDirectors: ["Sabine Kessler"],
    contactEmail: "buchhaltung@rheinland-transporte.example",
    vatId: "DE811223345",
  });
  store.documentIssuers.put(FLEET, issuer, FLEET);
}
