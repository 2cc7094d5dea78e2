/*
 * Collects what the dispatch agent can tell about one fleet: its open orders, drivers, billable
 * work and overdue invoices. agentKnowledge binds a backend and a caller, and its functions read
 * the store anew on every call, so results follow changes and the clock. They turn stored records
 * into plain objects, with cents as numbers and null for what is unknown. The ranking builds on
 * the same driver list as the snapshot, so both know the same people.
 */
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { CrmAccount } from "#sdk/gen/crm/v1/crm_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type FleetInvoice, FleetInvoiceReminderBlock } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { rankDrivers } from "../dispatch/rank-drivers";
import { billableOrders, billedTo, draftOfOrders } from "../invoicing/billable-orders";
import { issueProblems, totalsOf } from "../invoicing/invoice-checks";
import { outstandingOf, termDaysOf, withReminderBlock } from "../invoicing/invoice-records";
import { isOfFleet, isWithPartner } from "../orders/order-access";
import { dateText } from "../seed/days";

/**
 * An empty internal reference counts as none, hence || and not ??. An ID that ends in 00ab12cd
 * then reads #AB12CD.
 */
export const referenceOf = ({ id, internalReference }: Pick<Order, "id" | "internalReference">): string =>
  internalReference || `#${id.slice(-6).toUpperCase()}`;

/**
 * Orders in these states no longer appear in the agent's list.
 */
const OVER = [OrderStatus.COMPLETED, OrderStatus.CANCELLED];

/** What the agent can find out about the caller's fleet. */
export function agentKnowledge(backend: Backend, caller: Caller) {
  const { store, clock, accounts } = backend;
  // A function rather than a value, so an object that lives past midnight still gets the right
  // day.
  const today = () => dateText(clock.now(), 0);

  // Orders without a scheduled time are left out, as they could be neither sorted nor matched to a
  // day. Times are compared as text, which is chronological as long as they share one ISO format.
  // The filters yield a new array, so sorting doesn't disturb what the store returned.
  const orders = (): Order[] =>
    store.orders
      .list(caller.organizationId)
      .filter((order) => isOfFleet(order) && !OVER.includes(order.status))
      .filter(({ scheduledTime }) => scheduledTime !== "")
      .sort((a, b) => a.scheduledTime.localeCompare(b.scheduledTime));

  // Empty strings for the reference and the driver become null through ||, while a missing address
  // becomes an empty string.
  const describeOrder = (order: Order) => ({
    id: order.id,
    reference: order.internalReference || null,
    pickupAddress: order.pickup?.address ?? "",
    dropoffAddress: order.dropoff?.address ?? "",
    origin: "internal",
    scheduledTime: order.scheduledTime,
    assignedDriverId: order.assignment?.driverUserId || null,
    assignedDriverName: order.assignment?.snapshotName || null,
  });

  const drivers = () =>
    store.driverStates.list(caller.organizationId).flatMap((state) => {
      const user = accounts.user.find(({ id }) => id === state.driverId);
      const member = accounts.member.find(
        (row) => row.userId === state.driverId && row.organizationId === caller.organizationId,
      );
      // A driver needs a state, a user account and a membership in this very organization. Where
      // one is missing the entry is dropped, so callers can rely on a name and a member ID.
      return user && member
        ? { id: state.driverId, memberId: String(member.id), name: String(user.name), status: state.status }
        : [];
    });

  const invoiceOf = (invoice: FleetInvoice) => {
    const due = invoice.draft?.dueDate ?? "";
    // Takes the last reminder in the store's order; with none, last is undefined and
    // lastReminderOn becomes null.
    const [last] = store.fleetInvoiceReminders.list(invoice.id).slice(-1);
    // daysOverdue is the distance between two days, 10 for an invoice due on the 1st when today is
    // the 11th, and 0 rather than negative before the due day. The seconds of a protobuf timestamp
    // are a bigint and need converting before they can be multiplied into milliseconds.
    return {
      invoiceId: invoice.id,
      number: invoice.documentNumber || null,
      customerName: invoice.draft?.customer?.legalName ?? null,
      openCents: Number(outstandingOf(invoice)),
      currency: "EUR",
      dueOn: due || null,
      daysOverdue: Math.max(0, Math.round((Date.parse(today()) - Date.parse(due)) / 86_400_000)),
      nextReminderLevel: invoice.reminderLevel + 1,
      lastReminderOn: last?.sentAt ? dateText(new Date(Number(last.sentAt.seconds) * 1000), 0) : null,
      recipient: invoice.draft?.customer?.email || null,
    };
  };

  return {
    today,
    orders,
    describeOrder,
    drivers,
    /** Whether nobody is to drive it yet. The tour that it is planned on gets its driver as a whole. */
    isOpen: (order: Order) => !order.assignment && !order.tourId && !isWithPartner(order),
    // Both sides go through dateText, so they share the same notion of where a day begins.
    isToday: ({ scheduledTime }: Order) => dateText(new Date(scheduledTime), 0) === today(),
    // Sixty orders at most, the earliest ones since the list is sorted by time. The drivers aren't
    // capped.
    snapshot: () => ({
      orders: orders().slice(0, 60).map(describeOrder),
      drivers: drivers().map(({ id, memberId, name, status }) => ({ id, memberId, name, status })),
    }),

    /** Free drivers, who suits the order best first. */
    rank(order: Order) {
      // Read once, outside the loop over the ranking.
      const people = drivers();
      return rankDrivers(backend, caller.organizationId, order).flatMap(({ driver, isFit, meters }) => {
        // The order of rankDrivers is kept, and drivers missing from the list above are skipped.
        // Distances are rounded to kilometres and capped: 12,400 metres give 12, and 1,500,000
        // give 999.
        const known = people.find(({ id }) => id === driver.driverId);
        return known ? { ...known, isFit, distanceKm: Math.min(999, Math.round(meters / 1000)) } : [];
      });
    },

    /** What could be billed now, a preview for each customer. */
    billable() {
      const byAccount = new Map<string, { account: CrmAccount; orders: Order[] }>();
      for (const order of billableOrders(store, caller.organizationId)) {
        const account = billedTo(backend, caller.organizationId, order);
        // An order with no account to bill is passed over, so it shows up in no preview.
        if (!account) continue;
        const entry = byAccount.get(account.id) ?? { account, orders: [] };
        entry.orders.push(order);
        // For a known account this stores the same entry again, which changes nothing. The map
        // keeps insertion order, so customers appear in the order of their first billable order.
        byAccount.set(account.id, entry);
      }
      return [...byAccount.values()].map(({ account, orders: found }) => {
        // Drafted as if issued today, with the payment term of this customer, so due date and
        // problems hold for the present day.
        const draft = draftOfOrders(backend.store, account, found, {
          issueDay: today(),
          termDays: termDaysOf(backend, caller.organizationId, account.id),
        });
        const { gross, net, tax } = totalsOf(draft);
        // The ID depends on the account alone and stays the same when further orders join. Problem
        // numbers are translated through PROBLEMS, and a number without an entry there is dropped.
        const preview = {
          previewId: `preview-${account.id}`,
          customerName: account.displayName,
          orderCount: found.length,
          orderIds: found.map(({ id }) => id),
          grossCents: Number(gross),
          netCents: Number(net),
          taxCents: Number(tax),
          currency: "EUR",
          servicePeriod: { from: draft.servicePeriodStart, to: draft.servicePeriodEnd },
          recipient: draft.customer?.email || null,
          dueOn: draft.dueDate,
          problems: issueProblems(backend, caller, draft, today()).flatMap((problem) => PROBLEMS[problem] ?? []),
        };
        return { customerName: account.displayName, preview, problems: [], unpricedOrderRefs: [], unavailable: false };
      });
    },

    // withReminderBlock has to come first, since the filter and canBeReminded read the block it
    // sets. An overdue invoice that is blocked for another reason stays in the list, with
    // canBeReminded false.
    overdue: () =>
      store.fleetInvoices
        .list(caller.organizationId)
        .map((invoice) => withReminderBlock(backend, invoice))
        .filter(({ reminderBlock }) => reminderBlock !== FleetInvoiceReminderBlock.NOT_OVERDUE)
        .map((invoice) => ({
          ...invoiceOf(invoice),
          canBeReminded: invoice.reminderBlock === FleetInvoiceReminderBlock.NONE,
        })),
  };
}

export type AgentKnowledge = ReturnType<typeof agentKnowledge>;

/** In the order of the schema. */
const PROBLEMS: Readonly<Record<number, string>> = {
  1: "setup_incomplete",
  2: "customer_address_incomplete",
  3: "customer_email_missing",
  4: "xrechnung_details_missing",
  5: "service_date_in_future",
  6: "due_date_passed",
  7: "standards_failed",
};
